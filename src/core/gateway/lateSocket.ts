import type { Socket } from "socket.io-client";
import type { Gateway, GatewayListener } from "./listenTo";

export interface LateSocket extends Gateway {
  readonly id: string | undefined;
  /** Connected, or about to be. */
  readonly active: boolean;
  /** Has to have ended before `connect`. */
  load(): Promise<void>;
  /** What is not answered in time is not sent any more either. Before `load` nothing is sent. */
  timeout(ms: number): { emit(event: string, ...payload: unknown[]): void };
  connect(): void;
  /** Forgets what waits to be sent. */
  disconnect(): void;
}

/**
 * A connection whose code comes when it is first needed: it weighs more than all the screens before
 * sign-in, which do without it. Until then this remembers who listens and what is to be sent.
 */
export function lateSocket(create: () => Promise<Socket>): LateSocket {
  let socket: Socket | null = null;
  let loading: Promise<void> | null = null;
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
      listeners.forEach((change) => change(created));
      unsent.forEach((event) => created.emit(...event));
      unsent = [];
      socket = created;
    } catch (error) {
      loading = null;
      throw error;
    }
  }

  return {
    get id() {
      return socket?.id;
    },
    get connected() {
      return socket?.connected ?? false;
    },
    get active() {
      return socket?.active ?? false;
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
      unsent = [];
      if (socket) {
        socket.disconnect();
        socket.sendBuffer = [];
      }
    },
  };
}
