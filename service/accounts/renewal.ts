import type { Connection, Gateway } from "../kernel/gateway";
import { MINUTE_MS } from "../kernel/time";
import { sessionCookieEnd } from "./sessions";

const MARGIN_MS = MINUTE_MS;

/** The gateway outlives the short cookie, so it reminds its clients to renew the session in time. */
export const renewal = {
  events(gateway: Gateway): void {
    const timers = new WeakMap<Connection, () => void>();
    const watch = (connection: Connection): void => {
      const { service, session, socket } = connection;
      const left = sessionCookieEnd(session) - service.now() - MARGIN_MS;
      if (left <= 0) socket.emit("auth.refreshRequired");
      timers.set(
        connection,
        service.after(left > 0 ? left : MARGIN_MS, () => watch(connection)),
      );
    };
    gateway.onConnected(watch);
    gateway.onDisconnected((connection) => timers.get(connection)?.());
  },
};
