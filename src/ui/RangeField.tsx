/*
 * Puts a name, a formatted value and a slider into one label, with a minus and a plus button
 * around the slider when `buttonStep` is set. The parent holds the value: slider and buttons only
 * report a new number through `onChange`. `format` supplies both the visible text and the one that
 * the slider gives to assistive technology.
 */
import { Minus, Plus } from "lucide-react";
import type { LucideIcon } from "lucide-react";
import { clamp } from "../core/clamp";
import { IconButton } from "./IconButton";
import { Slider } from "./Slider";

interface Props {
  label: string;
  value: number;
  min: number;
  max: number;
  step: number;
  format: (value: number) => string;
  onChange: (value: number) => void;
  /** Puts a button on each side of the slider, which changes the value by this much. */
  buttonStep?: number;
  disabled?: boolean;
}

/** A slider under its name and its value. */
export function RangeField({ label, value, format, onChange, buttonStep, ...range }: Props) {
  const slider = (
    <Slider
      aria-label={label}
      aria-valuetext={format(value)}
      value={value}
      onSlide={onChange}
      {...range}
    />
  );
  // `change` carries the sign, and the sum is clamped to the range: at 95 with a maximum of 100, a
  // step of 10 reports 100, not 105.
  const button = (Icon: LucideIcon, name: string, change: number) => (
    <IconButton
      icon={Icon}
      label={name}
      aria-label={`${label}: ${name.toLowerCase()}`}
      disabled={range.disabled}
      onClick={() => onChange(clamp(value + change, range.min, range.max))}
    />
  );
  return (
    <label className="range-field">
      <span>{label}</span>
      <output className="tabular">{format(value)}</output>
      {buttonStep ? (
        <span className="range-field-steps">
          {button(Minus, "Меньше", -buttonStep)}
          {slider}
          {button(Plus, "Больше", buttonStep)}
        </span>
      ) : (
        slider
      )}
    </label>
  );
}
