import { memo, useState } from "react";
import type { KeyboardEvent } from "react";
import "./EmojiGrid.css";

interface Props {
  emojis: readonly string[];
  /** What the grid is for, to assistive technology. */
  label: string;
  /** Marked as the one chosen. */
  value?: string | null;
  onPick: (emoji: string) => void;
}

/** Emojis to pick from. The grid is one stop of the Tab key; the arrow keys walk through it. */
export const EmojiGrid = memo(function EmojiGrid({ emojis, label, value, onPick }: Props) {
  const [stop, setStop] = useState(0);

  function handleKey(event: KeyboardEvent<HTMLElement>): void {
    const buttons = [...event.currentTarget.querySelectorAll("button")];
    const current = buttons.indexOf(event.target as HTMLButtonElement);
    const next = nextIndex(event.key, current, buttons.length, columnsOf(event.currentTarget));
    if (next !== null) {
      event.preventDefault();
      buttons[next]?.focus();
    }
  }

  return (
    <div
      className="emoji-grid"
      role="toolbar"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={handleKey}
    >
      {emojis.map((emoji, index) => (
        <button
          key={emoji}
          type="button"
          className={emoji === value ? "emoji is-active" : "emoji"}
          title={emoji}
          aria-pressed={value === undefined ? undefined : emoji === value}
          tabIndex={index === Math.min(stop, emojis.length - 1) ? 0 : -1}
          onFocus={() => setStop(index)}
          onClick={() => onPick(emoji)}
        >
          {emoji}
        </button>
      ))}
    </div>
  );
});

function columnsOf(grid: HTMLElement): number {
  return getComputedStyle(grid).gridTemplateColumns.split(" ").length;
}

/** Null when the key doesn't move, or would leave the grid. */
function nextIndex(key: string, index: number, count: number, columns: number): number | null {
  const steps: Partial<Record<string, number>> = {
    ArrowLeft: -1,
    ArrowRight: 1,
    ArrowUp: -columns,
    ArrowDown: columns,
    Home: -index,
    End: count - 1 - index,
  };
  const next = index + (steps[key] ?? NaN);
  return next >= 0 && next < count ? next : null;
}
