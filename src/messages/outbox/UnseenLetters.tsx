import { useSlice } from "../../core/useSlice";
import { textLine } from "../textLine";
import type { Outgoing } from "./destination";
import type { Letter } from "./letters";
import { useOutbox } from "./OutboxProvider";
import "./UnseenLetters.css";

interface Props {
  /** The key of the place. */
  to: string;
  /** Puts what the letter holds back into the field. */
  onTakeBack: (letter: Letter) => void;
}

/** Stands above a field: what waits to be sent, and what was refused. */
export function UnseenLetters({ to, onTakeBack }: Props) {
  const outbox = useOutbox();
  const letters = useSlice(outbox, (state) => state.letters.filter((one) => one.to.key === to));
  const waiting = letters.filter(({ state }) => state === "waiting");
  if (letters.every(({ state }) => state === "fresh")) return null;
  return (
    <div className="unseen-letters">
      {letters
        .filter(({ state }) => state === "refused")
        .map((letter) => (
          <div key={letter.number} className="unseen-letter" role="alert">
            <span className="error-text">Не отправлено:</span>
            <span className="truncate">{labelOf(letter.message)}</span>
            {!isStickerAlone(letter.message) && (
              <button
                type="button"
                className="btn-link"
                title="Вернуть в поле"
                onClick={() => onTakeBack(letter)}
              >
                Вернуть
              </button>
            )}
            <button
              type="button"
              className="btn-link"
              onClick={() => outbox.getState().drop(letter)}
            >
              Убрать
            </button>
          </div>
        ))}
      {waiting.length > 0 && (
        <output className="unseen-letter muted">
          <span>
            {waiting.length === 1 ? "Ждёт отправки:" : `Ждут отправки (${waiting.length}):`}
          </span>
          <span className="truncate">
            {waiting.map(({ message }) => labelOf(message)).join(" · ")}
          </span>
        </output>
      )}
    </div>
  );
}

/** No field has room for it: taken back it would only vanish. */
function isStickerAlone({ content, files, stickerId }: Outgoing): boolean {
  return stickerId !== undefined && !content && files.length === 0;
}

function labelOf({ content, files, stickerId }: Outgoing): string {
  const words = content || files.map(({ name }) => name).join(", ");
  return textLine(words) || (stickerId ? "Стикер" : "Сообщение");
}
