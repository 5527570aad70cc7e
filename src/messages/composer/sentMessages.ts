import { listenTo } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { GuildMessage, Id } from "../../core/records";
import type { PartDependencies, ComposerState } from "./composerStore";

/** By then a dead connection has been noticed, and what has not come back was refused. */
const UNNOTICED_MS = 60_000;

interface SentMessage extends Pick<ComposerState, "replyTo" | "pendingAttachment"> {
  channelId: Id;
  content: string;
}

interface SentMessages {
  add: (message: SentMessage) => void;
  /** The connection has ended. */
  lose: () => void;
  /** Gives what was lost on the way to a channel, once. */
  takeBack: (channelId: Id) => SentMessage[];
}

/**
 * The service acknowledges no message, but shows each one in its channel's room. What it has not shown
 * when the connection ends was perhaps written into a dead one, and goes back to the user.
 */
export function sentMessages({
  gateway,
  clock,
  session,
}: Pick<PartDependencies, "gateway" | "clock" | "session">): SentMessages {
  const onTheirWay = new Map<SentMessage, () => void>();
  let lost: SentMessage[] = [];

  return {
    add(message) {
      const { channelId, content } = message;
      const forget = (): void => {
        endListening();
        cancelExpiry();
        onTheirWay.delete(message);
      };
      const endListening = listenTo(gateway, {
        [`channel:${channelId}:message`](shown?: GuildMessage) {
          const isOwn = toId(shown?.author?.id) === toId(session.getState().user?.id);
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
    takeBack(channelId) {
      const own = lost.filter((message) => message.channelId === channelId);
      lost = lost.filter((message) => message.channelId !== channelId);
      return own;
    },
  };
}
