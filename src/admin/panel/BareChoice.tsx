import type { Choice } from "../../ui/forms/ChoiceField";

interface Props<Key extends string> {
  label: string;
  options: readonly Choice<Key>[];
  chosen: Key;
  onChoose: (key: Key) => void;
  /** The last choice is on its way: the next one waits. */
  busy?: boolean;
}

/** A `ChoiceField` for bars and cards: its label is for assistive technology only. */
export function BareChoice<Key extends string>(props: Props<Key>) {
  const { label, options, chosen, onChoose, busy = false } = props;
  return (
    <select
      className="admin-choice"
      aria-label={label}
      value={chosen}
      // Not disabled, which would take the keyboard away from it.
      aria-disabled={busy || undefined}
      onChange={({ target }) => busy || onChoose(target.value as Key)}
    >
      {options.map(({ key, label: text }) => (
        <option key={key} value={key}>
          {text}
        </option>
      ))}
    </select>
  );
}
