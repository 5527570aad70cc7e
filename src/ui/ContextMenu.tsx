import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import type { KeyboardEvent, ReactNode } from "react";
import { createPortal } from "react-dom";
import { resolveContextMenuPosition } from "./contextMenuPosition";
import type { ContextMenuPosition } from "./contextMenuPosition";
import { usePressOutside } from "./overlay";

interface Props {
  /** Where the pointer opened it, in the window's coordinates. */
  x: number;
  y: number;
  /** The size to assume where the drawn size can't be measured. */
  menuWidth?: number;
  menuHeight?: number;
  label?: string;
  className?: string;
  onClose: () => void;
  /** Buttons with the class "menu-item" and the role "menuitem". */
  children: ReactNode;
}

/**
 * A menu at the pointer, above everything else. It closes on a press or another context menu outside
 * it, on Escape, on scrolling and when the window loses the focus; the arrow keys walk through it.
 */
export function ContextMenu({
  x,
  y,
  menuWidth = 250,
  menuHeight = 280,
  label,
  className = "",
  onClose,
  children,
}: Props) {
  const menuRef = useRef<HTMLDivElement>(null);
  const [position, setPosition] = useState<ContextMenuPosition>(() =>
    resolveContextMenuPosition({ x, y, menuWidth, menuHeight }),
  );
  const close = useEffectEvent(onClose);
  usePressOutside(menuRef, true, onClose);

  // Before the screen is shown, and again when an entry unfolds and the menu grows.
  useLayoutEffect(() => {
    const menu = menuRef.current;
    if (!menu) {
      return undefined;
    }
    const place = (): void => {
      const next = resolveContextMenuPosition({
        x,
        y,
        menuWidth: Math.ceil(menu.offsetWidth) || menuWidth,
        menuHeight: Math.ceil(menu.offsetHeight) || menuHeight,
      });
      setPosition((current) =>
        current.left === next.left && current.top === next.top ? current : next,
      );
    };
    place();
    if (typeof ResizeObserver === "undefined") {
      return undefined;
    }
    const observer = new ResizeObserver(place);
    observer.observe(menu);
    return () => observer.disconnect();
  }, [x, y, menuWidth, menuHeight]);

  useEffect(() => {
    const menu = menuRef.current;
    const opener = document.activeElement;
    menu?.focus({ preventScroll: true });

    const closeWhenLeft = ({ target }: Event): void => {
      if (!menu?.contains(target as Node)) {
        close();
      }
    };
    const closeNow = (): void => close();
    document.addEventListener("scroll", closeWhenLeft, true);
    window.addEventListener("blur", closeNow);
    return () => {
      document.removeEventListener("scroll", closeWhenLeft, true);
      window.removeEventListener("blur", closeNow);
      const focusIsLost =
        document.activeElement === document.body || menu?.contains(document.activeElement);
      if (focusIsLost && opener instanceof HTMLElement) {
        opener.focus({ preventScroll: true });
      }
    };
  }, []);

  function handleKey(event: KeyboardEvent): void {
    if (event.key === "Escape" || event.key === "Tab") {
      event.preventDefault();
      onClose();
    } else if (event.key === "ArrowDown" || event.key === "ArrowUp") {
      event.preventDefault();
      focusNeighbour(menuRef.current, event.key === "ArrowDown" ? 1 : -1);
    }
  }

  return createPortal(
    <div
      ref={menuRef}
      className={`menu is-floating ${className}`}
      style={position}
      role="menu"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={handleKey}
    >
      {children}
    </div>,
    document.body,
  );
}

function focusNeighbour(menu: HTMLElement | null, step: 1 | -1): void {
  const items = [...(menu?.querySelectorAll<HTMLElement>(".menu-item:enabled") ?? [])];
  const current = items.indexOf(document.activeElement as HTMLElement);
  const next = current < 0 && step < 0 ? -1 : (current + step) % items.length;
  items.at(next)?.focus();
}
