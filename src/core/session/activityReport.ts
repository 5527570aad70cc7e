import type { Gateway } from "../gateway/listenTo";
import { atMostEvery } from "./atMostEvery";

const INPUTS = ["mousemove", "mousedown", "keydown", "touchstart", "scroll"];

/**
 * Tells the service that somebody sits at the page. The socket keeps what is sent while it is down
 * and sends it later, when it may no longer be true; so a report goes out at once or not at all.
 */
export function createActivityReport(gateway: Gateway): () => () => void {
  const isDue = atMostEvery(15_000);
  const report = () => {
    if (isDue() && gateway.connected) {
      gateway.emit("presence.activity");
    }
  };
  return () => {
    report();
    gateway.on("connect", report);
    for (const input of INPUTS) {
      window.addEventListener(input, report, { passive: true });
    }
    return () => {
      gateway.off("connect", report);
      for (const input of INPUTS) {
        window.removeEventListener(input, report);
      }
    };
  };
}
