import { useEffect, useRef } from "react";
import type { PointerEvent } from "react";
import type { MenuPoint } from "./menuPlace";

/** Who rests on another entry for so long means that one. */
const REST_MS = 300;
/** No hand draws a straight line. */
const SWAY_PX = 12;

interface Submenus {
  /** Whose second menu is open. The entries that have one carry their key as `data-submenu`. */
  openKey: string | null;
  /** Finds the open one. */
  submenuIn: (area: Element) => Element | null;
  onOpen: (key: string | null) => void;
}

/**
 * For what surrounds a menu and its second ones: these open under a mouse, and close when it leaves. On its way
 * into the open one the mouse may cross other entries. Fingers don't hover: they only press.
 */
export function useSubmenuHover({ openKey, submenuIn, onOpen }: Submenus) {
  /** Where the pointer was last on the entry of the open one. */
  const start = useRef<MenuPoint>({ x: 0, y: 0 });
  const timer = useRef(0);
  useEffect(() => () => window.clearTimeout(timer.current), []);

  const openLater = (key: string | null): void => {
    timer.current = window.setTimeout(() => onOpen(key), REST_MS);
  };
  return {
    onPointerMove(event: PointerEvent): void {
      const { pointerType, target, currentTarget, clientX: x, clientY: y } = event;
      if (pointerType !== "mouse") return;
      window.clearTimeout(timer.current);
      const submenu = submenuIn(currentTarget);
      const pointed = target as Element;
      if (submenu?.contains(pointed)) return;
      const key = pointed.closest<HTMLElement>("[data-submenu]")?.dataset.submenu ?? null;
      if (key === openKey) start.current = { x, y };
      else if (submenu && leadsInto(submenu.getBoundingClientRect(), start.current, { x, y })) {
        openLater(key);
      } else onOpen(key);
    },
    onPointerLeave({ pointerType }: PointerEvent): void {
      window.clearTimeout(timer.current);
      if (pointerType === "mouse" && openKey !== null) openLater(null);
    },
  };
}

type Sides = Pick<DOMRect, "left" | "right" | "top" | "bottom">;

/** Whether a pointer that has come from `start` to `now` is on a straight way into the box. */
export function leadsInto(box: Sides, start: MenuPoint, now: MenuPoint): boolean {
  const edge = box.left > start.x ? box.left : box.right;
  const done = (now.x - start.x) / (edge - start.x);
  const highest = start.y + (box.top - start.y) * done;
  const lowest = start.y + (box.bottom - start.y) * done;
  return done >= 0 && now.y >= highest - SWAY_PX && now.y <= lowest + SWAY_PX;
}
