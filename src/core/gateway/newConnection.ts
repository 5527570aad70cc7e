import { io } from "socket.io-client";
import type { Socket } from "socket.io-client";

export const RETRY_MIN_MS = 1000;
export const RETRY_MAX_MS = 5000;
/** Nothing else ends an attempt whose line is lost on the way. */
const CONNECT_TIMEOUT_MS = 8000;

/** A connection to the service, not yet begun. It goes by the cookies, and comes back by itself once lost. */
export function newConnection(address: string, options: Parameters<typeof io>[1]): Socket {
  const connection = io(address, {
    autoConnect: false,
    transports: ["websocket"],
    withCredentials: true,
    reconnection: true,
    reconnectionAttempts: Infinity,
    reconnectionDelay: RETRY_MIN_MS,
    reconnectionDelayMax: RETRY_MAX_MS,
    timeout: CONNECT_TIMEOUT_MS,
    ...options,
  });
  // Without a line the library ends only every other connection of a page: the rest would seem to stand.
  const end = (): void => void connection.io.engine.close();
  connection.on("connect", () => window.addEventListener("offline", end));
  connection.on("disconnect", () => window.removeEventListener("offline", end));
  return new Proxy(connection, { get: read });
}

/**
 * After a sleep the library notices a dead line only when something is written: it would keep that, and send it by
 * itself later, when its author may have sent it anew. So the line is looked at whenever somebody asks for it.
 */
function read(connection: Socket, name: keyof Socket): unknown {
  if (name === "connected") return connection.connected && !connection.io.engine._hasPingExpired();
  const member: unknown = connection[name];
  return typeof member === "function" ? member.bind(connection) : member;
}
