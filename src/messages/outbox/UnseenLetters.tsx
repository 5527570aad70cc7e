/*
 * Gathers the letters and corrections of one place from the outbox and shows those that were
 * refused, each in a row with its own buttons, and those that wait, together in one line. Rows
 * change nothing themselves: each button calls the outbox or a callback of the parent, and the
 * list follows the store. The helpers at the end decide what a letter is called and whether a
 * field can hold it.
 */
import { useStore } from "zustand";
import type { Id } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { pressOnce } from "../../ui/pressOnce";
import { leaveFocusToField } from "../leaveFocusToField";
import { textLine } from "../textLine";
import type { Outgoing } from "./destination";
import type { Letter } from "./letters";
import { hasRoomFor } from "./draft";
import { useOutbox } from "./OutboxProvider";
import "./UnseenLetters.css";

interface Props {
  /** The key of the place. */
  to: string;
  /** In one message. */
  maxFiles?: number;
  /** Puts what the letter holds back into the field; missing where there is none. */
  onTakeBack?: (letter: Letter) => void;
  /** For recordings, which no field has room for. */
  onSendAgain?: (letter: Letter) => void;
  /** New words of a message go back to where it stands. */
  onCorrect?: (messageId: Id) => void;
}

/** Stands above a field: what waits to be sent, and what was refused. */
export function UnseenLetters(props: Props) {
  // Without `maxFiles` the number of files sets no limit on taking a letter back.
  const { to, maxFiles = Infinity, onTakeBack, onSendAgain, onCorrect } = props;
  const outbox = useOutbox();
  // Read through the store's hook, so that the button for taking back is enabled or disabled as
  // the draft changes.
  const draft = useStore(outbox, ({ draftOf }) => draftOf(to));
  // A correction that is open stands in the editor already and would be shown twice.
  const corrections = useSlice(outbox, (state) =>
    state.corrections.filter((one) => one.place === to && one.state !== "open"),
  );
  const letters = useSlice(outbox, (state) => state.letters.filter((one) => one.to.key === to));
  // Letters and corrections in one shape, letters first, so that the waiting line can count and
  // name them together.
  const sent = [
    ...letters.map((letter) => ({ state: letter.state, label: labelOf(letter.message) })),
    ...corrections.map(({ state, content }) => ({ state, label: textLine(content) })),
  ];
  const waiting = sent.filter(({ state }) => state === "waiting");
  // True for an empty list as well. One fresh letter alone shows nothing; beside a waiting one it
  // is still left out, since only "waiting" and "refused" are drawn below.
  if (sent.every(({ state }) => state === "fresh")) return null;
  return (
    <div className="unseen-letters">
      {letters
        .filter(({ state }) => state === "refused")
        .map((letter) => (
          <Refused
            key={letter.number}
            label={labelOf(letter.message)}
            onTakeBack={
              onTakeBack && isForField(letter.message) ? () => onTakeBack(letter) : undefined
            }
            onSendAgain={
              onSendAgain && letter.message.recording ? () => onSendAgain(letter) : undefined
            }
            hasRoom={hasRoomFor(letter, draft, maxFiles)}
            onDrop={() => outbox.getState().drop(letter)}
          />
        ))}
      {corrections
        .filter(({ state }) => state === "refused")
        .map((correction) => (
          <Refused
            key={`${correction.room} ${correction.messageId}`}
            label={textLine(correction.content)}
            onTakeBack={() => {
              // What he writes next belongs there. The editor takes the keyboard from no other text.
              (document.activeElement as HTMLElement | null)?.blur();
              // The outbox has the correction open before the parent is told which message to go
              // to.
              outbox.getState().openCorrection(correction);
              onCorrect?.(correction.messageId);
            }}
            onDrop={() => outbox.getState().dropCorrection(correction)}
          />
        ))}
      {waiting.length > 0 && (
        <output className="unseen-letter muted">
          <span>
            {waiting.length === 1 ? "Ждёт отправки:" : `Ждут отправки (${waiting.length}):`}
          </span>
          <span className="truncate">{waiting.map(({ label }) => label).join(" · ")}</span>
        </output>
      )}
    </div>
  );
}

/**
 * A callback that is missing takes its button away, while `hasRoom` only disables the one for
 * taking back.
 */
interface RefusedProps {
  label: string;
  onTakeBack?: () => void;
  hasRoom?: boolean;
  onSendAgain?: () => void;
  onDrop: () => void;
}

/**
 * One refused letter or correction, announced by its `alert` role. The ref's cleanup runs when the
 * row goes: if the focus was inside, as after a press on one of its buttons, it hands the keyboard
 * to the field. Corrections pass no `hasRoom` and so can be taken back at any time, apart from
 * what the draft holds.
 */
function Refused({ label, onTakeBack, hasRoom = true, onSendAgain, onDrop }: RefusedProps) {
  return (
    <div ref={leaveFocusToField} className="unseen-letter" role="alert">
      <span className="error-text">Не отправлено:</span>
      <span className="truncate">{label}</span>
      {onTakeBack && (
        <button
          type="button"
          className="btn-link"
          title={hasRoom ? "Вернуть в поле" : "Сначала отправьте или уберите файл из поля"}
          disabled={!hasRoom}
          {...pressOnce(onTakeBack)}
        >
          Вернуть
        </button>
      )}
      {onSendAgain && (
        <button
          type="button"
          className="btn-link"
          title="Отправить ещё раз"
          {...pressOnce(onSendAgain)}
        >
          Повторить
        </button>
      )}
      <button type="button" className="btn-link" {...pressOnce(onDrop)}>
        Убрать
      </button>
    </div>
  );
}

/** A sticker or a recording alone would only vanish there. */
function isForField({ content, files }: Outgoing): boolean {
  // Files without words are enough: an empty text with one picture can go back.
  return content !== "" || files.length > 0;
}

/**
 * Names a letter by the first thing it has: recording, words, file names, sticker. Two files
 * without a text give "a.png, b.png"; a sticker alone gives "Стикер".
 */
function labelOf({ content, files, stickerId, recording }: Outgoing): string {
  if (recording) return "Голосовое сообщение";
  const words = content || files.map(({ name }) => name).join(", ");
  // The general word is left for a letter with no words, file names or sticker to show.
  return textLine(words) || (stickerId ? "Стикер" : "Сообщение");
}
