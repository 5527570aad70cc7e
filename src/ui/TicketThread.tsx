import type { KeyboardEvent, ReactNode } from "react";
import { toId } from "../core/recordFields";
import type { Id, SupportTicket } from "../core/records";
import { useUserId } from "../core/session/AuthProvider";
import { GrowingField } from "./GrowingField";
import { composesWord } from "./composesWord";
import { LongText } from "./text/LongText";
import { ToLatestButton } from "./ToLatestButton";
import { useThreadScroll } from "./useThreadScroll";
import "./TicketThread.css";

export type TicketMessage = NonNullable<SupportTicket["messages"]>[number];

interface Props {
  ticketId: Id;
  /** The newest last. */
  messages: readonly TicketMessage[];
  authorName: (message: TicketMessage) => string;
  /** Stands on the viewer's side. */
  isOwn: (message: TicketMessage) => boolean;
  /** The answer as far as it is written. */
  reply: string;
  onReply: (text: string) => void;
  onSend: () => void;
  placeholder: string;
  /** False for a ticket that takes no answers. */
  canReply: boolean;
  busy?: boolean;
  /** Beside the answer: the ticket's state, for who may change it. */
  children?: ReactNode;
}

/** What was written in a ticket, and the field for the answer. */
export function TicketThread(props: Props) {
  const { reply, onReply, onSend, placeholder, canReply, busy = false } = props;
  const canSend = canReply && !busy && reply.trim() !== "";

  function handleKey(event: KeyboardEvent): void {
    if (event.key !== "Enter" || event.shiftKey || composesWord(event.nativeEvent)) return;
    event.preventDefault();
    if (canSend) onSend();
  }

  return (
    <div className="ticket-thread">
      {/* Another ticket begins at its own end. */}
      <Messages key={props.ticketId} {...props} />
      <div className="ticket-answer">
        {props.children}
        <GrowingField
          placeholder={placeholder}
          aria-label={placeholder}
          disabled={!canReply}
          value={reply}
          onChange={({ target }) => onReply(target.value)}
          onKeyDown={handleKey}
        />
        <button type="button" className="btn" disabled={!canSend} aria-busy={busy} onClick={onSend}>
          Отправить
        </button>
      </div>
    </div>
  );
}

function Messages({ messages, authorName, isOwn }: Props) {
  const userId = useUserId();
  const { scrollerRef, isAtEnd, unreadCount, handleScroll, goToEnd } = useThreadScroll(
    messages.length,
    // Not what a colleague has answered, on the same side.
    toId(messages.at(-1)?.user?.id) === userId,
  );
  return (
    <div className="ticket-messages" tabIndex={-1}>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard scrolls it */}
      <ul ref={scrollerRef} tabIndex={0} aria-label="Сообщения" onScroll={handleScroll}>
        {messages.map((message) => (
          <li key={message.id} className={`ticket-message ${isOwn(message) ? "is-own" : ""}`}>
            <b className="truncate">{authorName(message)}</b>
            <p>
              <LongText text={message.content} />
            </p>
          </li>
        ))}
      </ul>
      {!isAtEnd && <ToLatestButton unreadCount={unreadCount} onPress={goToEnd} />}
    </div>
  );
}
