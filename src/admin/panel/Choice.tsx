/**
 * A controlled select over pairs of value and label. It keeps no state: a pick goes to `onChoose`,
 * and the select shows it once the caller passes it back as `chosen`, which should be among the
 * options.
 */
interface Props<Value extends string> {
  label: string;
  options: readonly (readonly [value: Value, label: string])[];
  chosen: Value;
  onChoose: (value: Value) => void;
  disabled?: boolean;
}

/** One of a few values; its label is for assistive technology only. */
export function Choice<Value extends string>(props: Props<Value>) {
  const { label, options, chosen, onChoose, disabled } = props;
  return (
    <select
      className="admin-choice"
      aria-label={label}
      value={chosen}
      disabled={disabled}
      onChange={({ target }) => onChoose(target.value as Value)}
    >
      {options.map(([value, text]) => (
        <option key={value} value={value}>
          {text}
        </option>
      ))}
    </select>
  );
}
