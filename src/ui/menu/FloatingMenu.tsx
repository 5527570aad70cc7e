import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import type { KeyboardEvent, RefObject, SyntheticEvent } from "react";
import { createPortal } from "react-dom";
import { useEscape, usePressOutside } from "../overlay";
import { dropTap } from "../pressOnce";
import { useSinglePress } from "../useSinglePress";
import { MenuEntries } from "./MenuEntries";
import type { MenuAction, MenuEntry } from "./menuEntry";
import { placeAtButton, placeAtPointer } from "./menuPlace";
import type { MenuOrigin, MenuPlace } from "./menuPlace";

interface Props {
  /** A menu at a button follows it; one at the pointer stays. `useMenu` and `menuPointOf` know where. */
  at: MenuOrigin;
  label: string;
  /** Draws the label above the entries. */
  hasTitle?: boolean;
  entries: readonly (MenuEntry | null)[];
  /** Else as wide as the entries need. */
  width?: number;
  /** Height to keep free for it, alone and with a second menu, whatever it holds just now. */
  reserve?: { readonly alone: number; readonly withSubmenu: number };
  className?: string;
  onClose: () => void;
}

/**
 * Every menu of the client. It floats above everything and inside the window, is walked by the arrow
 * keys, and closes on Escape, on a press outside, and when the reader scrolls away from it or leaves the
 * window. The focus then goes back to where it was.
 */
export function FloatingMenu(props: Props) {
  const { at, label, hasTitle, entries, width, className = "", onClose } = props;
  const menuRef = useRef<HTMLDivElement>(null);
  const [openBranch, setOpenBranch] = useState<string | null>(null);
  const { side, ...place } = useMenuPlace(menuRef, props);
  const giveFocusBack = useMenuFocus(menuRef, at);
  useEscape(true, onClose);
  usePressOutside(menuRef, true, (pressed, { pointerType }) => {
    // The button closes its menu itself.
    if (at instanceof HTMLElement && at.contains(pressed)) return;
    onClose();
    // A menu may leave a phone hardly anything to tap on that does nothing.
    if (pointerType === "touch") dropTap();
  });
  useLeaving(menuRef, at, onClose);
  useSinglePress();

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
    <div
      ref={menuRef}
      className={`menu is-floating opens-${side} ${className}`}
      style={{ ...place, width }}
      role="menu"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={handleKey}
      // Whatever the menu was opened from is its parent for these events, but not on the screen.
      onClick={keepFromOpener}
      onContextMenu={keepFromOpener}
    >
      {hasTitle && <b className="menu-heading truncate">{label}</b>}
      <MenuEntries
        entries={entries}
        onPress={press}
        openBranch={openBranch}
        onBranch={setOpenBranch}
      />
    </div>,
    document.body,
  );
}

function keepFromOpener(event: SyntheticEvent): void {
  event.stopPropagation();
}

/** Measured before the screen is shown, and again whenever the entries, the button or the window change. */
function useMenuPlace(menuRef: RefObject<HTMLElement | null>, { at, reserve }: Props): MenuPlace {
  const [place, setPlace] = useState<MenuPlace>({ left: 0, top: 0, side: "inside" });
  const follow = useEffectEvent(() => {
    const menu = menuRef.current;
    // A button that has gone leaves the menu where it is.
    if (!menu || (at instanceof HTMLElement && !at.isConnected)) return;
    const submenu = menu.querySelector<HTMLElement>(".menu-submenu");
    const submenuEnd = submenu ? submenu.offsetHeight + submenu.parentElement!.offsetTop : 0;
    const reserved = submenu ? reserve?.withSubmenu : reserve?.alone;
    const size = {
      width: menu.offsetWidth,
      height: Math.max(menu.scrollHeight, submenuEnd, reserved ?? 0),
    };
    const next =
      at instanceof HTMLElement
        ? placeAtButton(at.getBoundingClientRect(), size)
        : placeAtPointer(at, size);
    setPlace((current) =>
      current.left === next.left && current.top === next.top && current.side === next.side
        ? current
        : next,
    );
  });

  useLayoutEffect(() => follow());
  useEffect(() => {
    const placeAnew = (): void => follow();
    window.addEventListener("resize", placeAnew);
    document.addEventListener("scroll", placeAnew, true);
    return () => {
      window.removeEventListener("resize", placeAnew);
      document.removeEventListener("scroll", placeAnew, true);
    };
  }, []);
  return place;
}

/** Takes the focus; the result gives it back, and so does the end of the menu. */
function useMenuFocus(menuRef: RefObject<HTMLElement | null>, at: MenuOrigin): () => void {
  const opener = useRef<Element | null>(null);
  const giveBack = (): void => {
    if (opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true });
  };
  const takeFocus = useEffectEvent((menu: HTMLElement) => {
    const isAtButton = at instanceof HTMLElement;
    opener.current = isAtButton ? at : document.activeElement;
    const first = isAtButton ? entriesOf(menu)[0] : undefined;
    (first ?? menu).focus({ preventScroll: true });
  });
  const leaveFocus = useEffectEvent((menu: HTMLElement) => {
    const { activeElement } = document;
    if (activeElement === document.body || menu.contains(activeElement)) giveBack();
  });
  useEffect(() => {
    const menu = menuRef.current!;
    takeFocus(menu);
    return () => leaveFocus(menu);
  }, [menuRef]);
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

function entriesOf(menu: Element): HTMLElement[] {
  return [...menu.querySelectorAll<HTMLElement>("button:enabled, input:enabled")];
}

/** Goes on to a neighbour; false when the key means something else here. */
function walk({ key, target, currentTarget }: KeyboardEvent<HTMLElement>): boolean {
  const entries = entriesOf(currentTarget);
  const current = entries.indexOf(target as HTMLElement);
  const isSlider = target instanceof HTMLInputElement;
  const isInRow = target instanceof Element && target.closest(".menu-row") !== null;
  if (key === "ArrowDown" || (isInRow && key === "ArrowRight")) {
    entries[(current + 1) % entries.length]?.focus();
  } else if (key === "ArrowUp" || (isInRow && key === "ArrowLeft")) {
    entries.at(Math.max(current, 0) - 1)?.focus();
  } else if (key === "Home" && !isSlider) {
    entries[0]?.focus();
  } else if (key === "End" && !isSlider) {
    entries.at(-1)?.focus();
  } else {
    return false;
  }
  return true;
}
