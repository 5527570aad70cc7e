import { useRef } from "react";
import type { CSSProperties, KeyboardEvent, PointerEvent } from "react";
import { Check, ChevronRight } from "lucide-react";
import { RangeField } from "../RangeField";
import type { MenuAction, MenuBranch, MenuEntry } from "./menuEntry";
import { SUBMENU_WIDTH } from "./menuPlace";

const SUBMENU_STYLE = { "--submenu-width": `${SUBMENU_WIDTH}px` } as CSSProperties;

interface Props {
  entries: readonly (MenuEntry | null)[];
  onPress: (entry: MenuAction) => void;
  /** The label of the entry whose entries are shown too. */
  openBranch?: string | null;
  onBranch?: (label: string | null) => void;
}

export function MenuEntries({ entries, onPress, openBranch, onBranch }: Props) {
  return entries.map((entry, place) => {
    if (!entry) return null;
    if ("note" in entry) {
      return (
        <p key={entry.note} className="menu-note">
          {entry.note}
        </p>
      );
    }
    if ("row" in entry) {
      return (
        <div key="row" className="menu-row">
          {entry.row.map((action) => (
            <Action key={action.label} action={action} onPress={onPress} />
          ))}
        </div>
      );
    }
    if ("onChange" in entry) return <RangeField key={entry.label} {...entry} />;
    if ("entries" in entry) {
      return (
        <Branch
          key={entry.label}
          branch={entry}
          isOpen={openBranch === entry.label}
          onToggle={(isOpen) => onBranch?.(isOpen ? entry.label : null)}
          onPress={onPress}
        />
      );
    }
    // Two roles or channels may bear one name.
    return <Action key={`${place} ${entry.label}`} action={entry} onPress={onPress} />;
  });
}

function Action({ action, onPress }: { action: MenuAction; onPress: Props["onPress"] }) {
  const { label, icon: Icon, color, isDanger, isDisabled, isChecked } = action;
  return (
    <button
      type="button"
      className={`menu-item ${isDanger ? "is-danger" : ""}`}
      role={isChecked === undefined ? "menuitem" : "menuitemradio"}
      aria-checked={isChecked}
      disabled={isDisabled}
      onClick={() => onPress(action)}
    >
      {Icon && <Icon aria-hidden strokeWidth={1.75} />}
      {color && <span aria-hidden className="menu-item-color" style={{ background: color }} />}
      {label}
      {isChecked && <Check aria-hidden strokeWidth={1.75} className="menu-item-end" />}
    </button>
  );
}

interface BranchProps {
  branch: MenuBranch;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
  onPress: Props["onPress"];
}

/** An entry with a menu of its own, which opens under a mouse, by a press and with the right arrow. */
function Branch({ branch, isOpen, onToggle, onPress }: BranchProps) {
  const { label, icon: Icon, entries } = branch;
  const buttonRef = useRef<HTMLButtonElement>(null);
  const toggle = (opens: boolean): void => {
    // What has the focus goes with the second menu.
    const focused = document.activeElement;
    if (!opens && buttonRef.current?.parentElement?.contains(focused)) buttonRef.current.focus();
    onToggle(opens);
  };
  const handleKey = (event: KeyboardEvent): void => {
    if (event.key !== "ArrowRight" && event.key !== "ArrowLeft") return;
    event.preventDefault();
    event.stopPropagation();
    toggle(event.key === "ArrowRight");
  };
  // Fingers don't hover: they only press. Inside the menu it would move the entries under the pointer away.
  const hover = (isOver: boolean) => (event: PointerEvent) => {
    const isInside = event.currentTarget.closest(".opens-inside") !== null;
    if (event.pointerType === "mouse" && !isInside) toggle(isOver);
  };
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      className="menu-branch"
      onKeyDown={handleKey}
      onPointerEnter={hover(true)}
      onPointerLeave={hover(false)}
    >
      <button
        ref={buttonRef}
        type="button"
        className="menu-item"
        role="menuitem"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => toggle(!isOpen)}
      >
        {Icon && <Icon aria-hidden strokeWidth={1.75} />}
        {label}
        <ChevronRight aria-hidden strokeWidth={1.75} className="menu-item-end" />
      </button>
      {isOpen && (
        <div className="menu-submenu" style={SUBMENU_STYLE}>
          <div className="menu" role="menu" aria-label={label}>
            <MenuEntries entries={entries} onPress={onPress} />
          </div>
        </div>
      )}
    </div>
  );
}
