import type { KeyboardEvent } from "react";
import type { LucideIcon } from "lucide-react";
import { wheelSideways } from "./wheelSideways";

interface Tab<Key extends string> {
  readonly key: Key;
  readonly label: string;
  readonly icon?: LucideIcon;
}

interface Props<Key extends string> {
  /** What the views have in common. */
  label: string;
  tabs: readonly Tab<Key>[];
  active: Key;
  onChoose: (key: Key) => void;
  /** Of the element that shows the chosen view; it has the role "tabpanel". */
  panelId?: string;
  disabled?: boolean;
  className?: string;
  tabClassName?: string;
}

/** A row of views of which one shows. The keyboard reaches the row once, and the arrows lead through it. */
export function Tabs<Key extends string>(props: Props<Key>) {
  const { label, tabs, active, onChoose, panelId, disabled, className = "", tabClassName } = props;
  const chosen = tabs.findIndex(({ key }) => key === active);

  function handleKey(event: KeyboardEvent<HTMLElement>): void {
    const next = {
      ArrowRight: (chosen + 1) % tabs.length,
      ArrowLeft: (Math.max(chosen, 0) + tabs.length - 1) % tabs.length,
      Home: 0,
      End: tabs.length - 1,
    }[event.key];
    if (next === undefined || disabled) return;
    event.preventDefault();
    onChoose(tabs[next]!.key);
    event.currentTarget.querySelectorAll("button")[next]?.focus();
  }

  return (
    // oxlint-disable-next-line jsx-a11y/interactive-supports-focus
    <div
      ref={wheelSideways}
      className={`tabs ${className}`}
      role="tablist"
      aria-label={label}
      onKeyDown={handleKey}
    >
      {tabs.map(({ key, label: text, icon: Icon }, index) => (
        <button
          key={key}
          type="button"
          role="tab"
          className={`tab ${tabClassName ?? ""} ${key === active ? "is-active" : ""}`}
          aria-selected={key === active}
          aria-controls={panelId}
          tabIndex={index === Math.max(chosen, 0) ? 0 : -1}
          disabled={disabled}
          onClick={() => onChoose(key)}
        >
          {Icon && <Icon aria-hidden size={18} strokeWidth={1.75} />}
          {text}
        </button>
      ))}
    </div>
  );
}
