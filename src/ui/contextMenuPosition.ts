import { clamp } from "../core/clamp";

export interface ContextMenuPosition {
  left: number;
  top: number;
}

interface MenuAtPointer {
  x?: number;
  y?: number;
  menuWidth?: number;
  menuHeight?: number;
  /** Kept free between the menu and the edges of the window. */
  padding?: number;
}

/** Where a menu opens at the pointer so that it stays inside the window; near the bottom it opens upwards. */
export function resolveContextMenuPosition({
  x = 0,
  y = 0,
  menuWidth = 220,
  menuHeight = 260,
  padding = 8,
}: MenuAtPointer): ContextMenuPosition {
  const maxLeft = Math.max(padding, window.innerWidth - menuWidth - padding);
  const maxTop = Math.max(padding, window.innerHeight - menuHeight - padding);
  const opensUpwards = y + menuHeight > window.innerHeight - padding;
  return {
    left: clamp(x, padding, maxLeft),
    top: clamp(opensUpwards ? y - menuHeight : y, padding, maxTop),
  };
}
