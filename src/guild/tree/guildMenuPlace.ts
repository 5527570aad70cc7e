import { clamp } from "../../core/clamp";

const HEADER_MENU_WIDTH = 280;
const HEADER_SUBMENU_WIDTH = 240;
const SUBMENU_GAP = 10;

const MARGIN = 12;
/** Reckoned with before the menu is drawn, so that it never jumps. */
const MENU_HEIGHT = 320;
const HEIGHT_WITH_SUBMENU = 430;

export interface GuildMenuPlace {
  left: number;
  top: number;
  /** Where the submenu opens; where a window has no room beside the menu, inside it. */
  side: "left" | "right" | "inside";
}

/** Below its button, and inside the window. */
export function placeGuildMenu(
  button: Pick<DOMRect, "left" | "bottom">,
  isSubmenuOpen: boolean,
): GuildMenuPlace {
  const { innerWidth, innerHeight } = window;
  const maxLeft = Math.max(MARGIN, innerWidth - HEADER_MENU_WIDTH - MARGIN);
  const left = clamp(button.left + 10, MARGIN, maxLeft);
  const height = isSubmenuOpen ? HEIGHT_WITH_SUBMENU : MENU_HEIGHT;
  const below = button.bottom + 8;
  const fits = below + height <= innerHeight - MARGIN;
  return {
    left,
    top: fits ? below : Math.max(MARGIN, innerHeight - height - MARGIN),
    side: submenuSide(left),
  };
}

function submenuSide(menuLeft: number): GuildMenuPlace["side"] {
  const beside = SUBMENU_GAP + HEADER_SUBMENU_WIDTH;
  if (menuLeft + HEADER_MENU_WIDTH + beside <= window.innerWidth - MARGIN) return "right";
  return menuLeft - beside >= MARGIN ? "left" : "inside";
}
