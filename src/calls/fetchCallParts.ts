import { pageClock } from "../core/clock";
import { importSession } from "./callPageDependencies";

/** By then a page has what it needs itself. */
const QUIET_MS = 10_000;

/**
 * Fetches what a call needs before there is one. A page may stand open for days, and after a deployment it
 * can't find its parts any more: nobody could reach its user, nor he anybody.
 */
export function fetchCallParts(): () => void {
  const parts = [importSession, () => import("./view/OpenCall"), () => import("mediasoup-client")];
  return pageClock.after(QUIET_MS, () => {
    for (const load of parts) {
      load().catch(() => {
        // Tried again, and told, by the call.
      });
    }
  });
}
