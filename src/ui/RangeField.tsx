interface Props {
  label: string;
  value: number;
  min: number;
  max: number;
  step: number;
  format: (value: number) => string;
  onChange: (value: number) => void;
  disabled?: boolean;
}

/** A slider under its name and its value. */
export function RangeField({ label, value, format, onChange, ...range }: Props) {
  return (
    <label className="range-field">
      <span>{label}</span>
      <output className="tabular">{format(value)}</output>
      <input
        type="range"
        aria-label={label}
        aria-valuetext={format(value)}
        value={value}
        onChange={({ target }) => onChange(target.valueAsNumber)}
        {...range}
      />
    </label>
  );
}
