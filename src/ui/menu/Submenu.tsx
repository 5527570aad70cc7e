import { useEffect } from "react";
import type { KeyboardEvent, RefObject } from "react";
import { ChevronLeft } from "lucide-react";
import { MenuEntries } from "./MenuEntries";
import type { MenuAction, MenuBranch } from "./menuEntry";
import { entriesOf } from "./menuKeys";
import { placeSubmenu, SUBMENU_WIDTH } from "./menuPlace";
import type { MenuPlace, SubmenuPlace } from "./menuPlace";
import { useMenuPlace } from "./useMenuPlace";

/** The entry whose menu is open. */
export interface OpenBranch {
  readonly label: string;
  /** A key or a press goes on inside; a pointer that passes leaves the keyboard where it is. */
  readonly isEntered: boolean;
}

interface Props {
  boxRef: RefObject<HTMLDivElement | null>;
  /** The first menu, and the side of it on which this one stands. */
  menuRef: RefObject<HTMLElement | null>;
  side: MenuPlace["side"];
  branch: MenuBranch;
  open: OpenBranch;
  onPress: (entry: MenuAction) => void;
  /** Back to the first menu. */
  onLeave: () => void;
}

/**
 * The menu of an entry, beside the first one, which it neither moves nor covers. Where the window has no room
 * there, it takes the first one's place: the entry stays under the finger and leads back.
 */
export function Submenu({ boxRef, menuRef, side, branch, open, onPress, onLeave }: Props) {
  const start: SubmenuPlace = { left: 0, top: 0, width: SUBMENU_WIDTH, isAbove: false };
  const { isAbove, ...place } = useMenuPlace(boxRef, start, (box) => {
    const menu = menuRef.current!;
    const { offsetLeft: left, offsetWidth: width } = menu;
    const { offsetTop, offsetHeight: entryHeight } = entryIn(menu);
    const entryTop = menu.offsetTop + offsetTop - menu.scrollTop;
    return placeSubmenu({ left, side, width, entryTop, entryHeight }, box.scrollHeight);
  });

  useEffect(() => {
    if (open.isEntered) entriesOf(boxRef.current!)[0]?.focus({ preventScroll: true });
  }, [boxRef, open]);
  useEffect(() => {
    const entry = entryIn(menuRef.current!);
    return () => {
      // The keyboard was in here.
      if (document.activeElement === document.body) entry.focus({ preventScroll: true });
    };
  }, [menuRef]);

  function handleKey(event: KeyboardEvent): void {
    if (event.key !== "ArrowLeft") return;
    event.preventDefault();
    event.stopPropagation();
    onLeave();
  }

  const { label, entries } = branch;
  return (
    <div
      ref={boxRef}
      className={`menu is-floating ${isAbove ? "is-above" : ""}`}
      style={place}
      role="menu"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={handleKey}
    >
      {side === "over" && (
        <button type="button" className="menu-item menu-back" role="menuitem" onClick={onLeave}>
          <ChevronLeft aria-hidden strokeWidth={1.75} />
          {label}
        </button>
      )}
      <MenuEntries entries={entries} onPress={onPress} />
    </div>
  );
}

function entryIn(menu: HTMLElement): HTMLElement {
  return menu.querySelector<HTMLElement>('[aria-haspopup][aria-expanded="true"]')!;
}
