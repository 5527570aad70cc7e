import { useState } from "react";
import type { MouseEvent } from "react";
import type { MenuOrigin, MenuPoint } from "./menuPlace";

/**
 * What opens a floating menu. A button carries `button`; what has a menu of its own carries `target`
 * and answers to the right button, a resting finger and the menu key:
 *
 *     const menu = useMenu();
 *     <button {...menu.button} aria-label="Ещё">…</button>
 *     {menu.at && <FloatingMenu at={menu.at} onClose={menu.close} label="Ещё" entries={entries} />}
 */
export function useMenu() {
  const [at, setAt] = useState<MenuOrigin | null>(null);
  return {
    at,
    close: () => setAt(null),
    button: {
      type: "button",
      "aria-haspopup": "menu",
      "aria-expanded": at !== null,
      onClick: ({ currentTarget }: MouseEvent<HTMLElement>) => setAt(at ? null : currentTarget),
    },
    target: {
      onContextMenu(event: MouseEvent) {
        event.preventDefault();
        event.stopPropagation();
        setAt(menuPointOf(event));
      },
    },
  } as const;
}

export type Menu = ReturnType<typeof useMenu>;

/** Of React or of the page itself. */
export type MenuGesture = Pick<
  MouseEvent,
  "clientX" | "clientY" | "preventDefault" | "stopPropagation"
> & { readonly currentTarget: unknown };

/** Where the gesture asks for the menu. The menu key has no pointer: some browsers then name the window's corner. */
export function menuPointOf({
  clientX,
  clientY,
  currentTarget,
}: Omit<MenuGesture, "preventDefault" | "stopPropagation">): MenuPoint {
  if (clientX || clientY || !(currentTarget instanceof Element)) return { x: clientX, y: clientY };
  const { left, top } = currentTarget.getBoundingClientRect();
  return { x: left, y: top };
}
