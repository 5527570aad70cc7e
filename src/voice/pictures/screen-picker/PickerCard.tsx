/*
 * Draws one choice as a toggle button with a preview, a name and a note. The caller decides what
 * is chosen and what a press does; the card itself reads from the picker's state whether a start
 * is under way.
 */
import type { ReactNode } from "react";
import { useSlice } from "../../../core/useSlice";
import type { ScreenPicker } from "./screenPicker";

interface Props {
  picker: ScreenPicker;
  isChosen: boolean;
  onChoose: () => void;
  /** Width to height. */
  aspectRatio?: string;
  preview: ReactNode;
  name: string;
  note: string;
}

/** Something that can be shown to the others. */
export function PickerCard({
  picker,
  isChosen,
  onChoose,
  aspectRatio = "16 / 9",
  preview,
  name,
  note,
}: Props) {
  // Disables the card during a start, so the choice can't move away from what was already
  // requested.
  const isStarting = useSlice(picker.state, (now) => now.screenShareStartPending);
  return (
    <button
      type="button"
      className={`screen-share-source-card ${isChosen ? "is-active" : ""}`}
      aria-pressed={isChosen}
      disabled={isStarting}
      onClick={onChoose}
    >
      <span className="screen-share-source-preview" style={{ aspectRatio }}>
        {preview}
      </span>
      <span className="screen-share-source-name truncate">{name}</span>
      <span className="screen-share-source-meta truncate">{note}</span>
    </button>
  );
}
