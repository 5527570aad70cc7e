/*
 * Turns a list of menu entries into elements, for the first menu and the second alike. It tells
 * the kinds apart by a field that only one kind has, and takes what is left for an action. It
 * keeps no state: a pressed action is handed whole to the caller, who decides whether the menu
 * closes, and a branch reports its label and is drawn open once that label comes back.
 */
import { Check, ChevronRight } from "lucide-react";
import { RangeField } from "../RangeField";
import type { MenuAction, MenuBranch, MenuEntry } from "./menuEntry";

interface Props {
  entries: readonly (MenuEntry | null)[];
  onPress: (entry: MenuAction) => void;
  /** The label of the entry whose own menu is open. */
  openBranch?: string;
  /**
   * The second menu leaves this out, since its entries can't be branches.
   */
  onEnter?: (label: string) => void;
}

export function MenuEntries({ entries, onPress, openBranch, onEnter }: Props) {
  return entries.map((entry, place) => {
    // The place counts these gaps too, so an entry that comes or goes with a right leaves the
    // later keys as they were.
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
    // A change goes straight to the entry's own handler, past the press that would close the menu.
    if ("onChange" in entry) return <RangeField key={entry.label} {...entry} />;
    // Branches are known by label alone, so within one list each needs its own.
    if ("entries" in entry) {
      return (
        <Branch
          key={entry.label}
          branch={entry}
          isOpen={openBranch === entry.label}
          onEnter={() => onEnter?.(entry.label)}
        />
      );
    }
    // Two roles or channels may bear one name.
    return <Action key={`${place} ${entry.label}`} action={entry} onPress={onPress} />;
  });
}

function Action({ action, onPress }: { action: MenuAction; onPress: Props["onPress"] }) {
  // An undefined isChecked makes a plain entry, while false makes an unticked choice.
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
  onEnter: () => void;
}

/** An entry with a menu of its own, which opens under a mouse, by a press and with the right arrow. */
function Branch({ branch: { label, icon: Icon }, isOpen, onEnter }: BranchProps) {
  return (
    <button
      type="button"
      className="menu-item"
      role="menuitem"
      aria-haspopup="menu"
      aria-expanded={isOpen}
      data-submenu={label}
      onClick={onEnter}
      onKeyDown={(event) => {
        // Other keys rise to the handler of the whole menu, which walks with them.
        if (event.key !== "ArrowRight") return;
        event.preventDefault();
        event.stopPropagation();
        onEnter();
      }}
    >
      {Icon && <Icon aria-hidden strokeWidth={1.75} />}
      {label}
      <ChevronRight aria-hidden strokeWidth={1.75} className="menu-item-end" />
    </button>
  );
}
