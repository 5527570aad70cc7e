import { attempt } from "../api/attempt";
import { CHANGE_UNKNOWN, SERVICE_SILENT } from "../api/refusal";
import { pageClock } from "../clock";
import type { Clock } from "../clock";
import { listenTo } from "./listenTo";
import type { Gateway } from "./listenTo";

const PATIENCE_MS = 10_000;

interface Errand<Told> {
  send: () => void;
  /** What the service tells when it has done it. */
  result: string;
  /** Whether that is said of this errand. */
  isMeant: (told: Told) => boolean;
}

type Work = Pick<Parameters<typeof attempt<void>>[1], "show" | "take" | "isCurrent">;

/**
 * As `attempt`, for events without an answer of their own: sends one, and it is done once the service tells the result.
 * Of what it refuses the service says nothing, so that after a while nobody knows.
 */
export async function attemptEvent<Told extends object>(
  gateway: Gateway,
  errand: Errand<Told>,
  work: Work,
  clock: Pick<Clock, "after"> = pageClock,
): Promise<boolean> {
  // Kept for the next connection, it would be done when its user has long given it up.
  if (!gateway.connected) {
    work.show({ busy: false, error: SERVICE_SILENT });
    return false;
  }
  return attempt(() => untilTold(gateway, errand, clock), { ...work, failure: CHANGE_UNKNOWN });
}

function untilTold<Told extends object>(
  gateway: Gateway,
  { send, result, isMeant }: Errand<Told>,
  { after }: Pick<Clock, "after">,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const cancel = after(PATIENCE_MS, () => {
      endListening();
      reject(new Error(`Nothing was told of ${result}`));
    });
    const endListening = listenTo(gateway, {
      [result](told?: Told) {
        if (!told || !isMeant(told)) return;
        cancel();
        endListening();
        resolve();
      },
    });
    send();
  });
}
