import type { Gateway } from "../gateway/listenTo";
import { atMostEvery } from "./atMostEvery";

const INPUTS = ["mousemove", "mousedown", "keydown", "touchstart", "scroll"];

/**
 * Tells the service that the user is active. Nothing is sent while the gateway is disconnected: it would keep
 * the report and send it later, when it may no longer be true.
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
