import type { Clock } from "../clock";
import { listenTo } from "./listenTo";
import type { Gateway } from "./listenTo";

/** Whoever waits any longer does without the line. */
const PATIENCE_MS = 3000;

/**
 * For what is too large to be read again with the first connection: of what happens before it nobody tells.
 */
export function untilConnected(gateway: Gateway, { after }: Pick<Clock, "after">): Promise<void> {
  if (gateway.connected) return Promise.resolve();
  return new Promise((resolve) => {
    const endListening = listenTo(gateway, { connect: goOn });
    const endWaiting = after(PATIENCE_MS, goOn);
    function goOn(): void {
      endListening();
      endWaiting();
      resolve();
    }
  });
}
