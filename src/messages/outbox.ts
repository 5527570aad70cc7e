import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../core/clock";
import type { Clock } from "../core/clock";
import { listenTo } from "../core/gateway/listenTo";
import type { Gateway } from "../core/gateway/listenTo";
import { authorOf, toId } from "../core/recordFields";
import type { AuthUser, Id, Message } from "../core/records";
import type { ChatKind, PendingFile } from "./chatKind";

/** By then a dead connection has been noticed, and what has not come back was refused. */
const UNNOTICED_MS = 60_000;

interface SentMessage {
  placeId: Id;
  content: string;
  replyTo: Message | null;
  files: readonly PendingFile[];
}

/**
 * What the user has sent and not yet seen in its place. It belongs to the sign-in and not to a page:
 * whoever makes a chat hands one in.
 */
export interface Outbox {
  readonly add: (message: SentMessage) => void;
  /** The connection has ended. */
  readonly lose: () => void;
  /** Gives what was lost on the way to a place, once. */
  readonly takeBack: (placeId: Id) => SentMessage[];
}

interface Dependencies {
  kind: Pick<ChatKind, "room">;
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

/**
 * The service acknowledges no message, but shows each one in its room. What it has not shown when the
 * connection ends was perhaps written into a dead one, and goes back to the user.
 */
export function createOutbox(dependencies: Dependencies): StoreApi<Outbox> {
  const { kind, gateway, session, clock = pageClock } = dependencies;
  const onTheirWay = new Map<SentMessage, () => void>();
  let lost: SentMessage[] = [];

  return createStore<Outbox>(() => ({
    add(message) {
      const { placeId, content } = message;
      const forget = (): void => {
        endListening();
        cancelExpiry();
        onTheirWay.delete(message);
      };
      const endListening = listenTo(gateway, {
        [`${kind.room.prefix}:${placeId}:message`](shown?: Message) {
          const authorId = shown && toId(authorOf(shown)?.id);
          const isOwn = authorId === toId(session.getState().user?.id);
          if (isOwn && shown?.content === content) forget();
        },
      });
      const cancelExpiry = clock.after(UNNOTICED_MS, forget);
      onTheirWay.set(message, forget);
    },
    lose() {
      for (const [message, forget] of onTheirWay) {
        lost.push(message);
        forget();
      }
    },
    takeBack(placeId) {
      const own = lost.filter((message) => message.placeId === placeId);
      lost = lost.filter((message) => message.placeId !== placeId);
      return own;
    },
  }));
}
