import type { Id } from "../../core/records";
import type { PartDependencies } from "./composerStore";

const IDLE_MS = 1200;
/** Others stop showing it two seconds after the last sign. */
const REPEAT_MS = 1500;

interface TypingAnnouncement {
  /** The text has changed. */
  renew: (placeId: Id) => void;
  stop: () => void;
}

/**
 * Tells the others in a place that the user types there: when it begins, again and again while it goes
 * on, and when it ends. Nothing of it is worth sending after a cut, and an unconnected gateway would.
 */
export function typingAnnouncement({
  kind,
  gateway,
  clock,
}: Pick<PartDependencies, "kind" | "gateway" | "clock">): TypingAnnouncement {
  let announcedIn: Id | null = null;
  let cancelIdle = (): void => {};
  let endRepeating = (): void => {};

  function tell(placeId: Id, isTyping: boolean): void {
    if (gateway.connected) kind.room.type(placeId, isTyping);
  }

  function stop(): void {
    cancelIdle();
    endRepeating();
    if (announcedIn !== null) tell(announcedIn, false);
    announcedIn = null;
  }

  return {
    renew(placeId) {
      if (announcedIn === null && gateway.connected) {
        announcedIn = placeId;
        tell(placeId, true);
        endRepeating = clock.every(REPEAT_MS, () => tell(placeId, true));
      }
      cancelIdle();
      cancelIdle = clock.after(IDLE_MS, stop);
    },
    stop,
  };
}
