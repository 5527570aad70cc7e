import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { KeyboardEvent, RefObject, SyntheticEvent } from "react";
import { createPortal } from "react-dom";
import { isTextField } from "../isTextField";
import { focusedAsNow, useEscape, usePressOutside } from "../overlay";
import { dropPress } from "../pressGuard";
import { MenuEntries } from "./MenuEntries";
import type { MenuAction, MenuBranch, MenuEntry } from "./menuEntry";
import { entriesOf, walk } from "./menuKeys";
import { placeAtButton, placeAtPointer } from "./menuPlace";
import type { MenuOrigin, MenuPlace } from "./menuPlace";
import { Submenu } from "./Submenu";
import type { OpenBranch } from "./Submenu";
import { useMenuPlace } from "./useMenuPlace";
import { useSubmenuHover } from "./useSubmenuHover";

interface Props {
  /** A menu at a button follows it; one at the pointer stays. `useMenu` and `menuPointOf` know where. */
  at: MenuOrigin;
  label: string;
  /** Draws the label above the entries. */
  hasTitle?: boolean;
  entries: readonly (MenuEntry | null)[];
  /** Else as wide as the entries need. */
  width?: number;
  /** Height to keep free for it, whatever it holds just now. */
  reserve?: number;
  className?: string;
  onClose: () => void;
}

/**
 * Every menu of the client. It floats above everything and inside the window, is walked by the arrow
 * keys, and closes on Escape, on a press outside, and when the reader scrolls away from it or leaves the
 * window. The focus then goes back to where it was.
 */
export function FloatingMenu(props: Props) {
  const { at, label, hasTitle, entries, width, reserve = 0, className = "", onClose } = props;
  const areaRef = useRef<HTMLDivElement>(null);
  const menuRef = useRef<HTMLDivElement>(null);
  const start: MenuPlace = { left: 0, top: 0, side: "over" };
  const { side, ...place } = useMenuPlace(menuRef, start, (menu) => {
    const size = { width: menu.offsetWidth, height: Math.max(menu.scrollHeight, reserve) };
    if (!(at instanceof HTMLElement)) return placeAtPointer(at, size);
    // A button that has gone leaves the menu where it is.
    return at.isConnected ? placeAtButton(at.getBoundingClientRect(), size) : null;
  });

  const [open, setOpen] = useState<OpenBranch | null>(null);
  const branch = entries.find(
    (entry): entry is MenuBranch =>
      entry !== null && "entries" in entry && entry.label === open?.label,
  );
  const submenuRef = useRef<HTMLDivElement>(null);
  const hover = useSubmenuHover({
    openKey: open?.label ?? null,
    submenuIn: () => submenuRef.current,
    onOpen: (key) => setOpen(key === null ? null : { label: key, isEntered: false }),
  });

  const giveFocusBack = useMenuFocus(areaRef, at);
  useEscape(true, onClose, menuRef);
  usePressOutside(areaRef, true, (pressed, { pointerType }) => {
    // The button closes its menu itself.
    if (at instanceof HTMLElement && at.contains(pressed)) return;
    onClose();
    // A menu may leave a phone hardly anything to tap on that does nothing.
    if (pointerType === "touch") dropPress();
  });
  useLeaving(areaRef, at, onClose);

  function press({ staysOpen, onPress }: MenuAction): void {
    if (!staysOpen) {
      // Ahead of the action: a dialog that it opens gives the focus back to where it finds it.
      giveFocusBack();
      onClose();
    }
    onPress();
  }

  function handleKey(event: KeyboardEvent<HTMLElement>): void {
    if (event.key === "Tab") onClose();
    else if (!walk(event)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  return createPortal(
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      ref={areaRef}
      className="menu-area"
      onKeyDown={handleKey}
      // Whatever the menu was opened from is its parent for these events, but not on the screen.
      onClick={keepFromOpener}
      onContextMenu={keepFromOpener}
      // What takes the first menu's place waits for a press.
      {...(side !== "over" && hover)}
    >
      <div
        ref={menuRef}
        className={`menu is-floating ${branch && side === "over" ? "is-covered" : ""} ${className}`}
        style={{ ...place, width }}
        role="menu"
        aria-label={label}
        tabIndex={-1}
      >
        {hasTitle && <b className="menu-heading truncate">{label}</b>}
        <MenuEntries
          entries={entries}
          onPress={press}
          openBranch={branch?.label}
          onEnter={(entered) => setOpen({ label: entered, isEntered: true })}
        />
      </div>
      {branch && open && (
        <Submenu
          key={branch.label}
          boxRef={submenuRef}
          {...{ menuRef, side, branch, open }}
          onPress={press}
          onLeave={() => setOpen(null)}
        />
      )}
    </div>,
    document.body,
  );
}

function keepFromOpener(event: SyntheticEvent): void {
  event.stopPropagation();
}

/** Takes the focus; the result gives it back, and so does the end of the menu. */
function useMenuFocus(areaRef: RefObject<HTMLElement | null>, at: MenuOrigin): () => void {
  const opener = useRef<Element | null>(null);
  const asBefore = useRef<FocusOptions>(undefined);
  const giveBack = (): void => {
    if (opener.current instanceof HTMLElement) opener.current.focus(asBefore.current);
  };
  const takeFocus = useEffectEvent((area: HTMLElement) => {
    const isAtButton = at instanceof HTMLElement;
    // Safari leaves it nowhere when a button is pressed.
    const { activeElement } = document;
    opener.current = isAtButton && !isTextField(activeElement) ? at : activeElement;
    asBefore.current = focusedAsNow();
    const first = isAtButton ? entriesOf(area)[0] : undefined;
    (first ?? area.querySelector<HTMLElement>(".menu")!).focus({ preventScroll: true });
  });
  const leaveFocus = useEffectEvent((area: HTMLElement) => {
    const { activeElement } = document;
    if (activeElement === document.body || area.contains(activeElement)) giveBack();
  });
  useEffect(() => {
    const area = areaRef.current!;
    takeFocus(area);
    return () => leaveFocus(area);
  }, [areaRef]);
  return giveBack;
}

/**
 * A list that grows scrolls by itself; only the reader's own hand leaves a menu at the pointer behind. His
 * finger has to press beside the menu first, which closes it already, and his keys stay in the menu.
 */
function useLeaving(
  menuRef: RefObject<HTMLElement | null>,
  at: MenuOrigin,
  onClose: () => void,
): void {
  const close = useEffectEvent(onClose);
  const isAtButton = at instanceof HTMLElement;
  useEffect(() => {
    const closeNow = (): void => close();
    const closeOutside = ({ target }: Event): void => {
      if (!isAtButton && !menuRef.current?.contains(target as Node)) close();
    };
    window.addEventListener("blur", closeNow);
    document.addEventListener("wheel", closeOutside, { capture: true, passive: true });
    return () => {
      window.removeEventListener("blur", closeNow);
      document.removeEventListener("wheel", closeOutside, { capture: true });
    };
  }, [menuRef, isAtButton]);
}
