import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";

const IDLE_MS = 1200;

interface TypingAnnouncement {
  /** The text has changed. */
  renew: (channelId: Id) => void;
  stop: () => void;
}

/**
 * Tells the others in a channel that the user types there: once when it begins and once when it ends.
 * Nothing of it is worth sending after a cut, and an unconnected gateway would.
 */
export function typingAnnouncement(gateway: Gateway, clock: Clock): TypingAnnouncement {
  let announcedIn: Id | null = null;
  let cancelIdle = (): void => {};

  function tell(channelId: Id, isTyping: boolean): void {
    if (gateway.connected) gateway.emit("channel.typing", { channelId, isTyping });
  }

  function stop(): void {
    cancelIdle();
    if (announcedIn !== null) tell(announcedIn, false);
    announcedIn = null;
  }

  return {
    renew(channelId) {
      if (announcedIn === null && gateway.connected) {
        announcedIn = channelId;
        tell(channelId, true);
      }
      cancelIdle();
      cancelIdle = clock.after(IDLE_MS, stop);
    },
    stop,
  };
}
