import { clamp } from "../../core/clamp";

/** In the window's coordinates. */
export interface MenuPoint {
  readonly x: number;
  readonly y: number;
}

/** Where a menu opens: at the pointer, or at the button that opened it. */
export type MenuOrigin = MenuPoint | HTMLElement;

export interface MenuPlace {
  readonly left: number;
  readonly top: number;
  /** Where a second menu opens: beside this one, or over it where the window has no room beside it. */
  readonly side: "left" | "right" | "over";
}

interface MenuSize {
  readonly width: number;
  readonly height: number;
}

export const SUBMENU_WIDTH = 240;
const SUBMENU_GAP = 10;
/** Above the first entry of a menu. */
const MENU_PADDING = 6;

/** Stays free between a menu and the edges of the window. */
const MARGIN_AT_POINTER = 8;
const MARGIN_AT_BUTTON = 12;

/** At the pointer, and near the bottom above it. */
export function placeAtPointer({ x, y }: MenuPoint, { width, height }: MenuSize): MenuPlace {
  const margin = MARGIN_AT_POINTER;
  const { innerWidth, innerHeight } = window;
  const left = clamp(x, margin, Math.max(margin, innerWidth - width - margin));
  const opensUpwards = y + height > innerHeight - margin;
  const top = opensUpwards ? y - height : y;
  return {
    left,
    top: clamp(top, margin, Math.max(margin, innerHeight - height - margin)),
    side: submenuSide(left, width, margin),
  };
}

/** Below the button; where that is too low above it, and where neither fits over it. */
export function placeAtButton(
  button: Pick<DOMRect, "left" | "top" | "bottom">,
  { width, height }: MenuSize,
): MenuPlace {
  const margin = MARGIN_AT_BUTTON;
  const { innerWidth, innerHeight } = window;
  const left = clamp(button.left + 10, margin, Math.max(margin, innerWidth - width - margin));
  const lowest = innerHeight - height - margin;
  const below = button.bottom + 8;
  const above = button.top - 8 - height;
  const lifted = above >= margin ? above : Math.max(margin, lowest);
  return {
    left,
    top: below <= lowest ? below : lifted,
    side: submenuSide(left, width, margin),
  };
}

function submenuSide(left: number, width: number, margin: number): MenuPlace["side"] {
  const beside = SUBMENU_GAP + SUBMENU_WIDTH;
  if (left + width + beside <= window.innerWidth - margin) return "right";
  return left - beside >= margin ? "left" : "over";
}

/** The first menu, and the entry of it that opens a second one. */
interface Opener extends Pick<MenuPlace, "left" | "side"> {
  readonly width: number;
  readonly entryTop: number;
  readonly entryHeight: number;
}

export interface SubmenuPlace {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly maxHeight?: number;
  /** It lies over its entry, and the rest of it above. */
  readonly isAbove: boolean;
}

/** Beside the first menu as near to the entry as the window allows; over it so that the entry stays where it is. */
export function placeSubmenu(opener: Opener, height: number): SubmenuPlace {
  const { left, side, width, entryTop, entryHeight } = opener;
  const margin = MARGIN_AT_POINTER;
  const top = entryTop - MENU_PADDING;
  const lowest = window.innerHeight - margin;
  if (side !== "over") {
    const beside = side === "left" ? -SUBMENU_GAP - SUBMENU_WIDTH : width + SUBMENU_GAP;
    return {
      left: left + beside,
      top: clamp(top, margin, Math.max(margin, lowest - height)),
      width: SUBMENU_WIDTH,
      isAbove: false,
    };
  }
  const bottom = entryTop + entryHeight + MENU_PADDING;
  const roomBelow = lowest - top;
  const roomAbove = bottom - margin;
  const isAbove = height > roomBelow && roomAbove > roomBelow;
  return {
    left,
    top: isAbove ? Math.max(margin, bottom - height) : top,
    width,
    maxHeight: isAbove ? roomAbove : roomBelow,
    isAbove,
  };
}
