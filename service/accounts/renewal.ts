import type { Gateway } from "../kernel/gateway";
import { MINUTE_MS } from "../kernel/time";
import { sessionCookieEnd } from "./sessions";

const MARGIN_MS = MINUTE_MS;

/** The gateway outlives the short cookie, so it reminds its clients to renew the session in time. */
export const renewal = {
  events(gateway: Gateway): void {
    gateway.onConnected(({ service, session, socket }) => {
      let stop = (): void => {};
      const watch = (): void => {
        const left = sessionCookieEnd(session) - service.now() - MARGIN_MS;
        if (left <= 0) socket.emit("auth.refreshRequired");
        stop = service.after(left > 0 ? left : MARGIN_MS, watch);
      };
      watch();
      socket.on("disconnect", () => stop());
    });
  },
};
