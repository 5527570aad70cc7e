import type { Socket } from "socket.io-client";
import type { Gateway, GatewayListener } from "./listenTo";

export interface LazySocket extends Gateway {
  readonly id: string | undefined;
  /** Connected, or about to be. */
  readonly active: boolean;
  /** Loads the code of the connection. `connect` works only after it. */
  load(): Promise<void>;
  /** As `emit`, but drops the event when it has not been answered within the time, or before `load`. */
  timeout(ms: number): { emit(event: string, ...payload: unknown[]): void };
  connect(): void;
  /** Also drops the events that wait to be sent. */
  disconnect(): void;
}

/**
 * A connection whose code is loaded on demand: it is larger than all the screens before sign-in, which
 * don't need it. Until it is loaded, listeners and events are kept here and handed over afterwards.
 */
export function lazySocket(create: () => Promise<Socket>): LazySocket {
  let socket: Socket | null = null;
  let loading: Promise<void> | null = null;
  let hasConnected = false;
  const listeners: ((created: Socket) => void)[] = [];
  let unsent: [string, ...unknown[]][] = [];

  function listen(change: (target: Socket) => void): void {
    if (socket) {
      change(socket);
    } else {
      listeners.push(change);
    }
  }

  async function createNow(): Promise<void> {
    try {
      const created = await create();
      created.on("connect", () => (hasConnected = true));
      listeners.forEach((change) => change(created));
      unsent.forEach((event) => created.emit(...event));
      unsent = [];
      socket = created;
    } catch (error) {
      loading = null;
      throw error;
    }
  }

  /**
   * After a sleep the library notices a dead line only when something is written: it would keep that, and send it by
   * itself later, when its author may have sent it anew.
   */
  function isUp(): boolean {
    return Boolean(socket?.connected && !socket.io.engine._hasPingExpired());
  }

  return {
    get id() {
      return socket?.id;
    },
    get connected() {
      return isUp();
    },
    get active() {
      return socket?.active ?? false;
    },
    get isCut() {
      return hasConnected && !isUp();
    },
    on: (event: string, listener: GatewayListener) => listen((to) => to.on(event, listener)),
    off: (event: string, listener: GatewayListener) => listen((to) => to.off(event, listener)),
    onAny: (listener) => listen((to) => to.onAny(listener)),
    offAny: (listener) => listen((to) => to.offAny(listener)),
    emit(event, ...payload) {
      if (socket) {
        socket.emit(event, ...payload);
      } else {
        unsent.push([event, ...payload]);
      }
    },
    load: () => (loading ??= createNow()),
    timeout: (ms) => ({
      emit: (event, ...payload) => void socket?.timeout(ms).emit(event, ...payload),
    }),
    connect: () => void socket?.connect(),
    disconnect() {
      hasConnected = false;
      unsent = [];
      if (socket) {
        socket.disconnect();
        socket.sendBuffer = [];
      }
    },
  };
}
