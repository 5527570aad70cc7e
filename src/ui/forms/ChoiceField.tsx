import { useId, useLayoutEffect, useRef } from "react";
import type { ReactNode } from "react";
import { ErrorText } from "../states/ErrorText";

export interface Choice<Key extends string> {
  readonly key: Key;
  readonly label: string;
}

interface Props<Key extends string> {
  label: string;
  options: readonly Choice<Key>[];
  value: Key;
  onChoose: (key: Key) => void;
  /** What the choice means; stands below it. */
  hint?: ReactNode;
  /** Why the last choice was refused. */
  error?: string | null;
  /** The last choice is on its way: the next one waits. */
  busy?: boolean;
  disabled?: boolean;
}

/** One of a few, by name. */
export function ChoiceField<Key extends string>({
  label,
  options,
  value,
  onChoose,
  hint,
  error,
  busy = false,
  disabled = false,
}: Props<Key>) {
  const id = useId();
  const noteId = `${id}-note`;
  const selectRef = useRef<HTMLSelectElement>(null);
  const chosenHere = useRef(false);

  // Whoever chose by keyboard goes on from here: a field that can't be used loses the focus.
  useLayoutEffect(() => {
    if (busy || !chosenHere.current) return;
    chosenHere.current = false;
    if (document.activeElement === document.body) selectRef.current?.focus({ preventScroll: true });
  }, [busy]);

  return (
    <div className="field">
      <label htmlFor={id}>{label}</label>
      <select
        id={id}
        ref={selectRef}
        value={value}
        disabled={busy || disabled}
        aria-describedby={hint || error ? noteId : undefined}
        onChange={({ target }) => {
          chosenHere.current = true;
          onChoose(target.value as Key);
        }}
      >
        {options.map(({ key, label: name }) => (
          <option key={key} value={key}>
            {name}
          </option>
        ))}
      </select>
      {(hint || error) && (
        <div id={noteId}>
          {hint && <p className="caption">{hint}</p>}
          <ErrorText>{error}</ErrorText>
        </div>
      )}
    </div>
  );
}
