import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";

const PATIENCE_MS = 10_000;

interface Errand {
  event: string;
  payload: { readonly dialogId: Id };
  /** What the service tells when it has done it. */
  result: string;
}

/**
 * For events without an answer of their own: sends one, and resolves once the service tells the result. It says
 * nothing of what it refuses, so that after a while nobody knows, and this fails.
 */
export function untilTold(
  gateway: Gateway,
  { event, payload, result }: Errand,
  { after }: Pick<Clock, "after"> = pageClock,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const cancel = after(PATIENCE_MS, () => {
      endListening();
      reject(new Error(`No answer to ${event}`));
    });
    const endListening = listenTo(gateway, {
      [result](told?: { dialogId?: Id | null }) {
        if (toId(told?.dialogId) !== payload.dialogId) return;
        cancel();
        endListening();
        resolve();
      },
    });
    gateway.emit(event, payload);
  });
}
