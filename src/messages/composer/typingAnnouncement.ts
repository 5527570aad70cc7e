import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";
import type { ChatKind } from "../chatKind";

const IDLE_MS = 1200;
/** Others stop showing it two seconds after the last sign. */
const REPEAT_MS = 1500;

interface Dependencies {
  kind: Pick<ChatKind, "room">;
  gateway: Pick<Gateway, "connected">;
  clock: Clock;
}

interface TypingAnnouncement {
  /** The text has changed. */
  renew: (placeId: Id) => void;
  stop: () => void;
}

/**
 * Tells the others in a place that the user types there: when it begins, again and again while it goes
 * on, and when it ends. Nothing of it is worth sending after a cut, and an unconnected gateway would.
 */
export function typingAnnouncement({ kind, gateway, clock }: Dependencies): TypingAnnouncement {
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
