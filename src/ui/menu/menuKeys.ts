import type { KeyboardEvent } from "react";

/** What the keyboard stops at. */
export function entriesOf(menu: Element): HTMLElement[] {
  return [...menu.querySelectorAll<HTMLElement>("button:enabled, input:enabled")];
}

/** Goes on to a neighbour in the same menu; false when the key means something else here. */
export function walk({ key, target }: KeyboardEvent): boolean {
  const menu = (target as Element).closest(".menu");
  const entries = menu ? entriesOf(menu) : [];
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
