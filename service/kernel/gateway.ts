import type { Server as HttpServer } from "node:http";
import type { Duplex } from "node:stream";
import { Server, type Socket } from "socket.io";
import { z } from "zod";
import type { Id } from "../../src/core/records";
import { sessionOfHandshake, type Session } from "../accounts/sessions";
import { users, type User } from "../accounts/users";
import { isMostlyText } from "./json";
import { measure } from "./metrics";
import { Refusal } from "./refusal";
import type { GatewaySender, Service } from "./service";

export interface Connection {
  service: Service;
  socket: Socket;
  user: User;
  session: Session;
}

type Shape = z.ZodRawShape;
/** What a handler returns goes into the acknowledgement, for the few events that ask for one. */
type EventHandler<Body> = (connection: Connection, body: Body) => unknown;

export interface Gateway extends GatewaySender {
  on(event: string, handler: EventHandler<undefined>): void;
  on<S extends Shape>(
    event: string,
    shape: S,
    handler: EventHandler<z.infer<z.ZodObject<S>>>,
  ): void;
  onConnected(listener: (connection: Connection) => void): void;
  attach(service: Service, http: HttpServer): void;
  /** A gateway for the same people at another address: open to the same pages, ended with their sessions. */
  branch(): Gateway;
  close(): Promise<void>;
}

interface Declared {
  shape: z.ZodType | null;
  handler: EventHandler<unknown>;
}

/** A message text of a million characters, in whatever script; more would end the connection. */
const LARGEST_EVENT = 5_000_000;
/** A few of the largest. Whoever reads nothing, on a dead line or on purpose, would fill the memory with his news. */
const LONGEST_BACKLOG = 20_000_000;

export function createGateway(pages = new Set<string>(), closed = () => {}): Gateway {
  const io = new Server({ transports: ["websocket"], maxHttpBufferSize: LARGEST_EVENT });
  const events = new Map<string, Declared>();
  const connected: ((connection: Connection) => void)[] = [];
  const branches = new Set<Gateway>();
  const lines = new Set<Duplex>();

  const listen = (service: Service): void => {
    io.use((socket, next) => {
      const found = sessionOfHandshake(service, socket.request, pages);
      if (!found) return next(new Error("Unauthorized"));
      socket.data = { userId: found.user.id, sessionId: found.session.id };
      next();
      return undefined;
    });
    io.on("connection", (socket) => {
      const { userId } = socket.data as { userId: Id };
      const found = sessionOfHandshake(service, socket.request, pages);
      if (!found) return void socket.disconnect(true);
      if (socket.request.headers.origin) pages.add(socket.request.headers.origin);
      endWhenBehind(socket);
      void socket.join(userRoom(userId));
      const connection: Connection = {
        service,
        socket,
        session: found.session,
        /** Read anew each time: the row may have changed or gone. */
        get user() {
          return users(service).get(userId) ?? found.user;
        },
      };
      for (const [event, declared] of events) {
        socket.on(event, (...sent: unknown[]) => void handle(declared, connection, event, sent));
      }
      for (const listener of connected) listener(connection);
      return undefined;
    });
  };

  const socketsIn = (room: string): Socket[] =>
    [...(io.sockets.adapter.rooms.get(room) ?? [])]
      .map((id) => io.sockets.sockets.get(id))
      .filter((socket) => socket !== undefined);

  return {
    on(event: string, ...rest: unknown[]) {
      const handler = rest.pop() as EventHandler<unknown>;
      const shape = rest.pop() as Shape | undefined;
      events.set(event, { shape: shape ? z.object(shape) : null, handler });
    },
    onConnected: (listener) => void connected.push(listener),
    attach(service, http) {
      listen(service);
      io.attach(http, { destroyUpgrade: false });
      io.engine.on("connection", endWhenTangled);
      // Of these the server itself would close only those that come first on their connection.
      http.on("upgrade", ({ url }, socket) => {
        if (!url?.startsWith(`${io.path()}/`)) socket.destroy();
      });
      http.on("connection", (line) => {
        lines.add(line);
        line.once("close", () => lines.delete(line));
      });
    },
    branch() {
      const gateway = createGateway(pages, () => branches.delete(gateway));
      branches.add(gateway);
      return gateway;
    },
    close() {
      closed();
      // The server would wait for browsers that have asked for nothing yet, and for computers that have fallen asleep.
      setImmediate(() => {
        for (const line of lines) line.destroy();
      });
      return io.close();
    },
    get connectionCount() {
      return io.sockets.sockets.size;
    },
    toUser: (userId, event, payload) => void io.to(userRoom(userId)).emit(event, payload),
    toUsers(userIds, event, payload) {
      // Most people are not here, and each round of sending costs as much for nobody.
      const { rooms } = io.sockets.adapter;
      const here = [...new Set(userIds)].map(userRoom).filter((room) => rooms.has(room));
      if (here.length > 0) io.to(here).emit(event, payload);
    },
    toRoom: (room, event, payload) => void io.to(room).emit(event, payload),
    toRoomEach(room, event, payloadFor) {
      for (const socket of socketsIn(room)) {
        socket.emit(event, payloadFor((socket.data as { userId: Id }).userId));
      }
    },
    connectedUserIds: () =>
      new Set(
        [...io.sockets.sockets.values()].map((socket) => (socket.data as { userId: Id }).userId),
      ),
    leaveRoom: (userId, room) => io.in(userRoom(userId)).socketsLeave(room),
    disconnect(userId, sessionId) {
      for (const socket of socketsIn(userRoom(userId))) {
        const data = socket.data as { sessionId: Id };
        if (sessionId === undefined || data.sessionId === sessionId) socket.disconnect(true);
      }
      for (const branch of branches) branch.disconnect(userId, sessionId);
    },
  };
}

/** These change nothing that is kept, so that a talk goes on when nothing can be. */
const PASSING = /^(dm\.)?voice\.|^(channel|dm)\.(join|leave|typing)$/;
/** Nobody would miss what these leave behind, so that they go on when nothing can be kept. */
const UNMISSED = /^presence\.|^(channel|dm)\.read$/;
const REMOVING = /^(message|dm|dm\.dialog)\.(delete|clear|leave)$/;

/** No client sends such events, and to take one apart would hold everybody. */
function endWhenTangled(conn: Socket["conn"]): void {
  conn.on("packet", ({ data }: { data?: string | Buffer }) => {
    if (typeof data === "string" && !isMostlyText(data)) conn.close(true);
  });
}

function endWhenBehind({ conn }: Socket): void {
  let waiting = 0;
  conn.on("packetCreate", ({ data }: { data?: string | Buffer }) => {
    waiting += data?.length ?? 0;
    if (waiting > LONGEST_BACKLOG) conn.close(true);
  });
  conn.on("flush", () => void (waiting = 0));
}

function userRoom(userId: Id): string {
  return `user:${userId}`;
}

/** A refused event changes nothing and gets no answer, but for the acknowledgement that was asked for. */
async function handle(
  { shape, handler }: Declared,
  connection: Connection,
  event: string,
  sent: unknown[],
): Promise<void> {
  const last = sent.at(-1);
  const acknowledge = typeof last === "function" ? (last as (reply: unknown) => void) : null;
  const isPassing = PASSING.test(event);
  let size = 0;
  try {
    const reply = await measure(connection.service, "event", event, () => {
      if (!isPassing && !UNMISSED.test(event)) {
        if (!REMOVING.test(event)) size = Buffer.byteLength(JSON.stringify(sent[0] ?? {}));
        connection.service.storage.requireRoom(size);
      }
      return handler(connection, shape ? shape.parse(sent[0] ?? {}) : undefined);
    });
    if (!isPassing) connection.service.changed(size);
    acknowledge?.(reply ?? {});
  } catch (error) {
    if (error instanceof Refusal) return acknowledge?.({ error: error.message });
    if (error instanceof z.ZodError) return acknowledge?.({ error: error.issues[0]?.message });
    console.error(`Event ${event} failed:`, error);
    return acknowledge?.({ error: "Внутренняя ошибка сервера." });
  }
  return undefined;
}
