/*
 * Stands in for the connection in tests: `receive` plays the service's part, and `sent` records
 * what the client emits. Connecting and disconnecting are told to the listeners as events, too.
 */
import type { CatchAllListener, GatewayListener } from "./listenTo";

/** For tests: a gateway that sends what the test says and remembers what it was sent while connected. */
export function aGateway() {
  const listeners = new Map<string, Set<GatewayListener>>();
  const catchAll = new Set<CatchAllListener>();
  const sent: unknown[][] = [];
  const gateway = {
    connected: false,
    on(event: string, listener: GatewayListener) {
      listeners.set(event, (listeners.get(event) ?? new Set()).add(listener));
    },
    off(event: string, listener: GatewayListener) {
      listeners.get(event)?.delete(listener);
    },
    onAny(listener: CatchAllListener) {
      catchAll.add(listener);
    },
    offAny(listener: CatchAllListener) {
      catchAll.delete(listener);
    },
    emit(...event: unknown[]) {
      // The mark moves the event's name to second place, so a send while disconnected can't pass
      // for a real one.
      sent.push(gateway.connected ? event : ["kept for later", ...event]);
    },
  };
  const receive = (event: string, payload?: unknown) => {
    catchAll.forEach((listener) => listener(event, payload));
    listeners.get(event)?.forEach((listener) => listener(payload));
  };
  return {
    gateway,
    sent,
    receive,
    connect: () => {
      // Set before the event goes out, because listeners to "connect" look at `connected` before
      // they send.
      gateway.connected = true;
      receive("connect");
    },
    disconnect: () => {
      gateway.connected = false;
      receive("disconnect", "transport close");
    },
    // Counting starts from the catch-all listeners, so 0 means that both kinds are gone.
    listenerCount: () =>
      [...listeners.values()].reduce((sum, { size }) => sum + size, catchAll.size),
  };
}
