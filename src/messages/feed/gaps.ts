import type { Clock } from "../../core/clock";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import type { Id, Message } from "../../core/records";
import type { ChatKind } from "../chatKind";

/** The room's own event has long come by then. */
const PATIENCE_MS = 1000;

interface Dependencies {
  placeId: Id;
  kind: Pick<ChatKind, "room">;
  gateway: Gateway;
  clock: Clock;
  get: () => { messages: readonly Message[] };
}

/**
 * The service tells of each message twice: in its room and to all who may read it. A notice without its
 * message means that the room was joined a moment too late, or not at all.
 */
export function watchForGaps(
  { placeId, kind, gateway, clock, get }: Dependencies,
  onGap: () => void,
): () => void {
  const { notice } = kind.room;
  let cancelLook = (): void => {};
  let waiting: unknown[] = [];

  function look(): void {
    const { messages } = get();
    const isGapless = waiting.every((one) => notice.isShown(one, messages));
    waiting = [];
    if (!isGapless) onGap();
  }

  const endListening = listenTo(gateway, {
    [notice.event](one) {
      if (notice.id(one) !== placeId) return;
      if (waiting.length === 0) cancelLook = clock.after(PATIENCE_MS, look);
      waiting.push(one);
    },
  });
  return () => {
    endListening();
    cancelLook();
  };
}
