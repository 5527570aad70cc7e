import type { GatewayListener } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";
import type { Clock } from "../../core/clock";
import type { VoiceSocket } from "./line/voiceSocket";

type Payload = Record<string, unknown> & { channelId: Id };
type Answer = (payload: Payload, socket: AVoiceSocket) => unknown;

interface AVoiceSocket extends VoiceSocket {
  readonly url: string;
  /** Where the service has the member through this socket; a lost one keeps his place. */
  room: Id | null;
  receive(event: string, payload?: unknown): void;
  listenerCount(): number;
}

/**
 * For tests: the voice side of the service, for one member. It takes him in and lets him go as agreed,
 * answers each socket in order and a moment late, and remembers what it was sent.
 */
export function aVoiceService(clock: Clock) {
  const sockets: AVoiceSocket[] = [];
  const sent: { event: string; payload: Payload; url: string }[] = [];
  const unreachable = new Set<string>();
  let delay: (() => Promise<void>) | null = null;
  let lastId = 0;
  const named = (name: unknown): { id: string } => ({ id: `${String(name)}-${(lastId += 1)}` });

  const answers: Record<string, Answer> = {
    "voice.join"({ channelId }, socket) {
      for (const other of sockets) other.room = null;
      socket.room = channelId;
      return { voiceSessionId: named("session").id, userIds: [1, 2], producers: [] };
    },
    "voice.leave"({ channelId }, socket) {
      if (socket.room === channelId) socket.room = null;
    },
    "voice.createTransport": ({ direction }) => named(direction),
    "voice.produce": () => named("producer"),
    "voice.consume": ({ producerId }) => ({
      ...named("consumer"),
      producerId,
      kind: /audio/.test(String(producerId)) ? "audio" : "video",
    }),
  };

  function open(url: string): AVoiceSocket {
    const listeners = new Map<string, Set<GatewayListener>>();
    const unsent = new Set<() => void>();
    let isConnected = false;
    let lostConnections = 0;
    let work = Promise.resolve();

    /** Like the real one it keeps what is said without a connection, until nobody waits for it. */
    function send(event: string, payload: unknown, reply?: (answer: unknown) => void): () => void {
      const deliver = (): void => {
        unsent.delete(deliver);
        sent.push({ event, payload: payload as Payload, url });
        const connection = lostConnections;
        work = work.then(async () => {
          await delay?.();
          const answer = await answers[event]?.(payload as Payload, socket);
          if (connection === lostConnections) reply?.(answer);
        });
      };
      if (isConnected) deliver();
      else unsent.add(deliver);
      return () => unsent.delete(deliver);
    }

    const socket: AVoiceSocket = {
      url,
      room: null,
      get connected() {
        return isConnected;
      },
      on(event: string, listener: GatewayListener) {
        listeners.set(event, (listeners.get(event) ?? new Set()).add(listener));
      },
      off(event: string, listener: GatewayListener) {
        listeners.get(event)?.delete(listener);
      },
      connect() {
        if (isConnected) return;
        if (unreachable.has(url)) {
          socket.receive("connect_error", new Error("xhr poll error"));
          return;
        }
        const open = (): void => {
          isConnected = true;
          for (const deliver of unsent) deliver();
          socket.receive("connect");
        };
        if (delay) void delay().then(open);
        else open();
      },
      disconnect() {
        if (!isConnected) return;
        isConnected = false;
        lostConnections += 1;
        work = Promise.resolve();
        socket.receive("disconnect");
      },
      emit: (event, payload) => send(event, payload),
      timeout: (ms) => ({
        emit(event, payload, answered) {
          const forget = send(event, payload, (answer) => answered(null, answer));
          clock.after(ms, forget);
        },
      }),
      receive(event, payload) {
        for (const listener of listeners.get(event) ?? []) listener(payload);
      },
      listenerCount: () => [...listeners.values()].reduce((sum, { size }) => sum + size, 0),
    };
    sockets.push(socket);
    return socket;
  }

  return {
    answers,
    sockets,
    unreachable,
    open,
    /** Makes every request and connection wait on its way. */
    slowDown: (wait: () => Promise<void>) => void (delay = wait),
    /** The rooms that the service has the member in. */
    rooms: () => sockets.flatMap(({ room }) => (room === null ? [] : [room])),
    /** What was sent under this name, or under any, since the last look: event, payload and address. */
    sentSince(...events: string[]) {
      const wanted = ({ event }: { event: string }): boolean =>
        events.length === 0 || events.includes(event);
      return sent.splice(0).filter(wanted);
    },
  };
}
