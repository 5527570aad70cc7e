import type { Socket } from "socket.io-client";
import type { EventSource } from "../../../core/gateway/listenTo";
import { newConnection } from "../../../core/gateway/newConnection";
import { errorText } from "../../../core/toText";
import { normalizeSocketBaseUrl } from "../joining/voiceNodeAddress";

const SOCKET_CONNECT_TIMEOUT_MS = 8000;

/** What a connection has to offer to be waited for; the gateway's own socket does as well. */
interface ConnectingSocket extends EventSource {
  readonly connected: boolean;
  connect(): unknown;
}

/** The gateway's connection or a voice server's own. */
export interface VoiceSocket extends ConnectingSocket {
  disconnect(): unknown;
  emit(event: string, ...payload: unknown[]): unknown;
  /** What is not answered in time is not sent any more either. */
  timeout(ms: number): {
    emit(
      event: string,
      payload: unknown,
      answered: (failure: unknown, reply?: unknown) => void,
    ): unknown;
  };
}

/** A voice server's own socket, not yet connected. */
export async function createDedicatedVoiceSocket(socketUrl: string): Promise<Socket> {
  const base = normalizeSocketBaseUrl(socketUrl);
  if (!base) {
    throw new Error("Voice socket URL is empty");
  }
  // Two sessions may use the same server one after the other: never an older one's connection.
  return newConnection(base, { forceNew: true });
}

/** A failure leaves the socket as it is, still trying: the caller decides whether to drop it. */
export async function ensureSocketConnected<S extends ConnectingSocket>(
  socket: S | null | undefined,
  timeoutMs = SOCKET_CONNECT_TIMEOUT_MS,
): Promise<S> {
  if (!socket) {
    throw new Error("Socket client is undefined");
  }
  if (socket.connected) {
    return socket;
  }
  let settle = (): void => {};
  try {
    await new Promise<void>((resolve, reject) => {
      const fail = (reason: unknown): void =>
        reject(reason instanceof Error ? reason : new Error(errorText(reason) || "connect error"));
      const timer = setTimeout(
        () => reject(new Error("Voice socket connection timeout")),
        timeoutMs,
      );
      settle = () => {
        clearTimeout(timer);
        socket.off("connect", resolve);
        socket.off("connect_error", fail);
      };
      socket.on("connect", resolve);
      socket.on("connect_error", fail);
      socket.connect();
    });
  } finally {
    settle();
  }
  return socket;
}
