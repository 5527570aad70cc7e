import { useId } from "react";
import type { ReactNode } from "react";
import { isSecondPress } from "./pressGuard";
import "./Switch.css";

interface SwitchProps {
  isOn: boolean;
  onSwitch: (isOn: boolean) => void;
  disabled?: boolean;
  /** The change is on its way: further presses wait. */
  busy?: boolean;
  id?: string;
  "aria-label"?: string;
  "aria-describedby"?: string;
}

/**
 * Switches something on or off at once, and a double press does it once. It needs a label; `SwitchRow` brings one.
 */
export function Switch({ isOn, onSwitch, busy = false, ...button }: SwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      className="switch"
      aria-checked={isOn}
      aria-busy={busy}
      // Not disabled, which would take the keyboard away from it for a moment.
      aria-disabled={busy || undefined}
      {...button}
      onClick={() => busy || isSecondPress() || onSwitch(!isOn)}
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
