import { onCountedPress } from "../../../core/countedPress";
import { inOneTab } from "../../../core/inOneTab";
import { untilTabSeen } from "../../../core/seenTab";
import { getAudioInstance } from "../../../core/soundPlayers";

export interface Ringtone {
  readonly stop: () => void;
}

/** The other tabs hear that a call is answered only once the user is in its room, and would ring until then. */
const TOLD_MS = 5000;
/** Gives the others their turn, which this tab keeps after its last ringing. */
let endTurn = (): void => {};

/** Rings until it is stopped, in one tab of the browser; null where the platform plays no sound. */
export function createRingtone(): Ringtone | null {
  const player = getAudioInstance("ringtone");
  if (!player) return null;
  player.loop = true;
  player.volume = 0.45;
  const ending = new AbortController();
  const { signal } = ending;
  const stopped = new Promise<void>((resolve) => {
    signal.addEventListener("abort", () => resolve());
  });

  const play = async (): Promise<void> => {
    const silence = stopped.then(() => {
      player.pause();
      player.currentTime = 0;
    });
    await Promise.race([player.play(), silence]);
    await silence;
    await new Promise<void>((resolve) => {
      endTurn = resolve;
      setTimeout(resolve, TOLD_MS);
    });
  };

  function ring(): void {
    inOneTab("ringtone", play, signal).catch(() => {
      if (signal.aborted) return;
      // A page that the user has not touched yet may make no sound: the next tab rings, or this one after a press.
      const endWaiting = onCountedPress(() => {
        endWaiting();
        ring();
      });
      signal.addEventListener("abort", endWaiting);
    });
  }

  endTurn();
  void untilTabSeen.then(() => signal.aborted || ring());
  return { stop: () => ending.abort() };
}
