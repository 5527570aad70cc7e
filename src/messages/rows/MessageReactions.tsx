/*
 * Draws the reactions of a message as toggle buttons. Count and own mark are read from the message
 * itself; a press merely passes the message id and the emoji to the composer's react.
 */
import type { Message } from "../../core/records";
import { pressOnce } from "../../ui/pressOnce";
import { useChat } from "../chatContext";

/** Pressing a reaction joins in, or takes the own one back. */
export function MessageReactions({ message: { id, reactions } }: { message: Message }) {
  const { composer } = useChat();
  // Covers both a missing and an empty list, so no bare list element is left in the row.
  if (!reactions?.length) return null;
  return (
    <ul className="message-reactions">
      {reactions.map(({ emoji, count, me }) => (
        <li key={emoji}>
          <button
            type="button"
            className={`message-reaction ${me ? "is-active" : ""}`}
            aria-pressed={me}
            {...pressOnce(() => composer.getState().react(id, emoji))}
          >
            {emoji} {count}
          </button>
        </li>
      ))}
    </ul>
  );
}
