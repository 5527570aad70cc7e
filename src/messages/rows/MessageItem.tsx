/*
 * Lays out one row of the message list: a header or the small marks of a later message, then the
 * words or their editor, the sticker, the files, the edit note and the reactions. The row learns
 * from the composer's store whether it is the one being edited, and hands the editor down to
 * MessageWords, which places it. It also remembers whether it was mounted in the middle of an
 * edit, so that the editor does not pull the focus away from another field.
 */
import { memo, useState } from "react";
import { Pin } from "lucide-react";
import { useStore } from "zustand";
import { formatFullDate, formatShortDateTime, formatTime } from "../../core/dates";
import { authorOf, userImageOf } from "../../core/recordFields";
import type { Message } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { useChat } from "../chatContext";
import { MessageFiles } from "./MessageFiles";
import { MessageEditor } from "./MessageEditor";
import { MessageReactions } from "./MessageReactions";
import { MessageSticker } from "./MessageSticker";
import { MessageWords } from "./MessageWords";
import { useMessageMenu } from "./useMessageMenu";
import "./MessageItem.css";

interface Props {
  /**
   * Has to be a new object when anything in it changes: memo compares props by identity and would
   * otherwise keep the old row.
   */
  message: Message;
  /** Shows who writes, for itself and the messages below it. */
  isFirst: boolean;
}

/** A message with everything it carries. */
export const MessageItem = memo(function MessageItem({ message, isFirst }: Props) {
  const { composer } = useChat();
  // The selector gives a boolean, so starting an edit renders again the rows whose answer changed
  // and not the whole list.
  const isUnderEdit = useStore(composer, ({ editingMessageId }) => editingMessageId === message.id);
  // True from the start only if the row is mounted while its message is already under edit, as
  // when it is scrolled back into view.
  const [hasReturned, setHasReturned] = useState(isUnderEdit);
  // Cleared during render, once the edit is over, so that a later edit begun in this same row
  // takes the focus as usual. The condition is false on the next pass, which keeps this from
  // looping.
  if (hasReturned && !isUnderEdit) setHasReturned(false);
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
      <MessageWords
        message={message}
        editor={isUnderEdit && <MessageEditor hasReturned={hasReturned} />}
      />
      {message.sticker && <MessageSticker sticker={message.sticker} />}
      <MessageFiles message={message} />
      {message.editedAt && (
        <p className="message-edited" title={formatFullDate(message.editedAt)}>
          Отредактировано {formatShortDateTime(message.editedAt)}
        </p>
      )}
      <MessageReactions message={message} />
    </article>
  );
});

function MessageHeader({ message }: Pick<Props, "message">) {
  const { Author, Marks } = useChat().kind.looks;
  const { createdAt, pinnedAt } = message;
  // May be missing; the avatar then falls back to its letter and Author is given no user.
  const author = authorOf(message);
  return (
    <header className="message-header">
      <Avatar image={author && userImageOf(author)} name={author?.username} fallback="U" />
      <Author user={author} />
      <time dateTime={createdAt} title={formatFullDate(createdAt)}>
        {formatShortDateTime(createdAt)}
      </time>
      {Marks && <Marks message={message} />}
      {pinnedAt && <PinBadge />}
    </header>
  );
}

/**
 * A message further down a run has no header, so the pin gets a line of its own and the time is
 * shown without its date, which the title still tells in full.
 */
function LaterMarks({ message }: Pick<Props, "message">) {
  const { Marks } = useChat().kind.looks;
  const { createdAt, pinnedAt } = message;
  return (
    <>
      {pinnedAt && (
        <div className="message-header">
          <PinBadge />
        </div>
      )}
      <span className="message-time">
        {Marks && <Marks message={message} />}
        <time dateTime={createdAt} title={formatFullDate(createdAt)}>
          {formatTime(createdAt)}
        </time>
      </span>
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
