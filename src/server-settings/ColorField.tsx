import { useId } from "react";
import { useFittedText } from "../ui/forms/useFittedText";
import { wholeColor } from "./wholeColor";

const NO_COLOR = "#9CA3AF";

interface Props {
  label: string;
  name: string;
  /** As it is typed: it may be half a colour. */
  value: string;
  /** What the picker shows while that is none. */
  fallback?: string | null;
  maxLength?: number;
  disabled?: boolean;
  /** Brings what is typed into form. */
  fit?: (text: string) => string;
  onPick: (color: string) => void;
  onText: (text: string) => void;
}

/** A colour to pick or to type. */
export function ColorField({
  label,
  name,
  value,
  fallback = NO_COLOR,
  maxLength,
  disabled,
  fit,
  onPick,
  onText,
}: Props) {
  const id = useId();
  return (
    <div className="field">
      <label htmlFor={id}>{label}</label>
      <div className="server-color">
        <input
          type="color"
          aria-label={`${label}: палитра`}
          value={wholeColor(value) ?? wholeColor(fallback) ?? NO_COLOR}
          disabled={disabled}
          onChange={({ target }) => onPick(target.value)}
        />
        <input
          id={id}
          name={name}
          placeholder={NO_COLOR}
          autoComplete="off"
          spellCheck={false}
          maxLength={maxLength}
          disabled={disabled}
          {...useFittedText({ value, fit, onText })}
        />
      </div>
    </div>
  );
}
