/*
 * Shows whom and what the next message answers, with a button that drops the answer. It renders
 * nothing while replyTo is null, and puts a placeholder where the answered message gives no line
 * of text, as one with just a file may.
 */
import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { authorOf } from "../../core/recordFields";
import { useChat } from "../chatContext";
import { leaveFocusToField } from "../leaveFocusToField";
import { textLine } from "../textLine";

/** The message that the next one answers. */
export function ComposerReply() {
  const { composer } = useChat();
  const replyTo = useStore(composer, (state) => state.replyTo);
  if (!replyTo) return null;
  return (
    <div ref={leaveFocusToField} className="composer-reply">
      <span className="composer-answered">
        Ответ на{" "}
        <b className="truncate" dir="auto">
          {formatDisplayName(authorOf(replyTo))}
        </b>
      </span>
      <span className="truncate muted">{textLine(replyTo.content) || "(без текста)"}</span>
      <button type="button" className="btn-link" onClick={composer.getState().clearReply}>
        Отменить
      </button>
    </div>
  );
}
