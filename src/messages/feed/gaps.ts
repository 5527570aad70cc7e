import type { Clock } from "../../core/clock";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";

/** The room's own event has long come by then. */
const PATIENCE_MS = 1000;

interface Notice {
  channelId?: Id | null;
  messageId?: Id | null;
}

/**
 * The service tells of each message twice: in the channel's room and to all who see the channel. A
 * notice without its message means that the room was joined a moment too late, or not at all.
 */
export function watchForGaps(
  channelId: Id,
  { gateway, clock }: { gateway: Gateway; clock: Clock },
  hasMessage: (messageId: Id) => boolean,
  onGap: () => void,
): () => void {
  let cancelLook = (): void => {};
  let noticedIds: Id[] = [];

  function look(): void {
    const isGapless = noticedIds.every(hasMessage);
    noticedIds = [];
    if (!isGapless) onGap();
  }

  const endListening = listenTo(gateway, {
    "channel.notify"(notice?: Notice) {
      const messageId = toId(notice?.messageId);
      if (toId(notice?.channelId) !== channelId || messageId === null) return;
      if (noticedIds.length === 0) cancelLook = clock.after(PATIENCE_MS, look);
      noticedIds.push(messageId);
    },
  });
  return () => {
    endListening();
    cancelLook();
  };
}
