import { useId } from "react";
import type { ReactNode } from "react";
import { pressOnce } from "./pressOnce";
import "./Switch.css";

interface SwitchProps {
  isOn: boolean;
  onSwitch: (isOn: boolean) => void;
  disabled?: boolean;
  /** The change is on its way: further presses wait. Missing where it needs none, and may be taken back at once. */
  busy?: boolean;
  id?: string;
  "aria-label"?: string;
  "aria-describedby"?: string;
}

/** Switches something on or off at once. It needs a label; `SwitchRow` brings one. */
export function Switch({ isOn, onSwitch, busy, ...button }: SwitchProps) {
  const switchOver = (): void => onSwitch(!isOn);
  return (
    <button
      type="button"
      role="switch"
      className="switch"
      aria-checked={isOn}
      {...button}
      {...(busy === undefined ? { onClick: switchOver } : pressOnce(switchOver, busy))}
    />
  );
}

interface RowProps extends Omit<SwitchProps, "id" | "aria-label" | "aria-describedby"> {
  label: ReactNode;
  /** What it does, in a sentence. */
  note?: ReactNode;
  /** An icon or an emoji in front. */
  mark?: ReactNode;
}

/** A setting in a line: its name and what it does, the switch at the end. A press on the words counts. */
export function SwitchRow({ label, note, mark, ...control }: RowProps) {
  const id = useId();
  const noteId = `${id}-note`;
  return (
    <div className="switch-row">
      {mark && (
        <span className="tile switch-row-mark" aria-hidden>
          {mark}
        </span>
      )}
      <div className="grow">
        <label htmlFor={id}>{label}</label>
        {note && (
          <p id={noteId} className="caption">
            {note}
          </p>
        )}
      </div>
      <Switch id={id} aria-describedby={note ? noteId : undefined} {...control} />
    </div>
  );
}
