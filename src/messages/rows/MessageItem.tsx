import { memo } from "react";
import { Pin } from "lucide-react";
import { useStore } from "zustand";
import { userImageOf } from "../../core/recordFields";
import type { GuildMessage } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { formatDateTime, formatMessageTime } from "../messageTimes";
import { useGuildPage } from "../../guild/page/guildPageContext";
import { AuthorName } from "../../guild/channel/AuthorName";
import { MessageAttachment } from "./MessageFiles";
import { MessageEditor } from "./MessageEditor";
import { MessageReactions } from "./MessageReactions";
import { MessageSticker } from "./MessageSticker";
import { MessageWords } from "./MessageWords";
import { useMessageMenu } from "./useMessageMenu";
import "./MessageItem.css";

interface Props {
  message: GuildMessage;
  /** Shows who writes, for itself and the messages below it. */
  isFirst: boolean;
}

/** A message with everything it carries. */
export const MessageItem = memo(function MessageItem({ message, isFirst }: Props) {
  const { composer } = useGuildPage();
  const isUnderEdit = useStore(composer, ({ editingMessageId }) => editingMessageId === message.id);
  const menu = useMessageMenu(message);
  return (
    <article
      ref={leaveFocusAround}
      id={`message-${message.id}`}
      className={`message ${isFirst ? "is-first" : ""} ${message.pinnedAt ? "is-pinned" : ""}`}
      tabIndex={-1}
      {...menu}
    >
      {isFirst ? <MessageHeader message={message} /> : <LaterMarks message={message} />}
      {isUnderEdit ? <MessageEditor /> : <MessageWords message={message} />}
      {message.sticker && <MessageSticker sticker={message.sticker} />}
      {message.fileUrl && <MessageAttachment message={message} />}
      {message.editedAt && (
        <p className="message-edited">Отредактировано {formatDateTime(message.editedAt)}</p>
      )}
      <MessageReactions message={message} />
    </article>
  );
});

function MessageHeader({ message }: Pick<Props, "message">) {
  const { author, createdAt, pinnedAt } = message;
  return (
    <header className="message-header">
      <Avatar image={userImageOf(author)} name={author?.username} fallback="U" />
      <AuthorName user={author} />
      <time dateTime={createdAt}>{formatDateTime(createdAt)}</time>
      {pinnedAt && <PinBadge />}
    </header>
  );
}

function LaterMarks({ message: { createdAt, pinnedAt } }: Pick<Props, "message">) {
  return (
    <>
      {pinnedAt && (
        <div className="message-header">
          <PinBadge />
        </div>
      )}
      <time className="message-time" dateTime={createdAt}>
        {formatMessageTime(createdAt)}
      </time>
    </>
  );
}

function PinBadge() {
  return (
    <span className="message-pin">
      <Pin aria-hidden size={12} strokeWidth={1.75} />
      Закреплено
    </span>
  );
}
