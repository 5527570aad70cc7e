import { useStore } from "zustand";
import { authorOf } from "../../core/recordFields";
import { useChat } from "../chatContext";

/** The message that the next one answers. */
export function ComposerReply() {
  const { kind, composer } = useChat();
  const replyTo = useStore(composer, (state) => state.replyTo);
  if (!replyTo) return null;
  const { PlainName } = kind.looks;
  return (
    <div className="composer-reply">
      <span className="truncate">
        Ответ на{" "}
        <b>
          <PlainName user={authorOf(replyTo)} />
        </b>
      </span>
      <span className="truncate muted">{replyTo.content || "(без текста)"}</span>
      <button type="button" className="btn-link" onClick={composer.getState().clearReply}>
        Отменить
      </button>
    </div>
  );
}
