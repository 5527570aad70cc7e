import { useEffect, useEffectEvent, useInsertionEffect, useRef } from "react";
import type { RefObject } from "react";

interface Overlay {
  box: HTMLElement;
  onEscape(): void;
}

/** What lies over the page now, the topmost last. The keyboard belongs to the topmost. */
const openOverlays: Overlay[] = [];

/**
 * Keeps the focus inside a box that covers the page, and gives it back when the box closes. Escape
 * reaches only the topmost box, and not even that one when something smaller inside it has already
 * used the key and prevented its default.
 */
export function useOverlay(
  boxRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  onEscape: () => void,
): void {
  const escape = useEffectEvent(onEscape);

  // Read before React moves the focus to a field with autoFocus, which happens ahead of other effects.
  const opener = useRef<Element | null>(null);
  useInsertionEffect(() => {
    if (isOpen) {
      opener.current = document.activeElement;
    }
  }, [isOpen]);

  useEffect(() => {
    const box = boxRef.current;
    if (!isOpen || !box) {
      return undefined;
    }
    const overlay: Overlay = { box, onEscape: () => escape() };
    if (openOverlays.push(overlay) === 1) {
      document.addEventListener("keydown", handleKey);
    }
    if (!box.contains(document.activeElement)) {
      box.focus({ preventScroll: true });
    }
    return () => {
      openOverlays.splice(openOverlays.indexOf(overlay), 1);
      if (openOverlays.length === 0) {
        document.removeEventListener("keydown", handleKey);
      }
      const { activeElement } = document;
      const focusIsLost = activeElement === document.body || box.contains(activeElement);
      if (focusIsLost && opener.current instanceof HTMLElement) {
        opener.current.focus({ preventScroll: true });
      }
    };
  }, [boxRef, isOpen]);
}

function handleKey(event: KeyboardEvent): void {
  const overlay = openOverlays.at(-1);
  if (!overlay || event.defaultPrevented) {
    return;
  }
  if (event.key === "Escape") {
    event.preventDefault();
    overlay.onEscape();
  } else if (event.key === "Tab") {
    keepFocusInside(overlay.box, event);
  }
}

const FOCUSABLE =
  "a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, summary, audio[controls], video[controls], [contenteditable], [tabindex]";

function keepFocusInside(box: HTMLElement, event: KeyboardEvent): void {
  const stops = [...box.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex >= 0 && element.getClientRects().length > 0,
  );
  const focused = document.activeElement;
  const leaves = event.shiftKey
    ? focused === stops[0] || focused === box
    : focused === stops.at(-1);
  if (leaves || !box.contains(focused)) {
    event.preventDefault();
    (stops.at(event.shiftKey ? -1 : 0) ?? box).focus();
  }
}
