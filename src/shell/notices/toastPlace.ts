import { matchesMedia } from "../../ui/matchesMedia";
import { PHONE_LAYOUT } from "../../ui/useMediaQuery";
import { findFreePlace } from "./freePlace";
import type { Box } from "./freePlace";

/** Pages are drawn late, scrolled and changed under the toasts. */
const LOOK_AGAIN_MS = 600;

const FIELDS = "input, textarea, select, [contenteditable]";
const CONTROLS = "button, a[href], label, .taskbar, .mobile-nav, .update-banner";
/** Rows of messages pass by, and their names and reactions with them. */
const PASSING = ".message-list";

/**
 * Keeps the toasts where they cover neither a field nor a button, and shows the newest alone where all of
 * them don't fit; to be called for each change of the toasts.
 */
export function placeToasts(stack: HTMLElement): () => void {
  const place = (): void => {
    const now = stack.style.translate ? stack.getBoundingClientRect() : null;
    const area = screenArea();
    const obstacles = obstaclesBeside(stack);
    const toasts = [...stack.children] as HTMLElement[];
    const placeFor = (count: number) =>
      findFreePlace(sizeOf(stack, toasts[count - 1]!), area, obstacles, now);

    let shown = toasts.length;
    while (shown > 1 && !placeFor(shown).isFree) shown -= 1;
    const { left, top } = placeFor(shown);
    stack.style.translate = `${left}px ${top}px`;
    toasts.forEach((toast, index) => {
      toast.style.visibility = index < shown ? "" : "hidden";
    });
  };
  place();
  const looking = setInterval(place, LOOK_AGAIN_MS);
  window.addEventListener("resize", place);
  return () => {
    clearInterval(looking);
    window.removeEventListener("resize", place);
  };
}

/** Of the stack down to one of its toasts. */
function sizeOf({ offsetWidth: width }: HTMLElement, last: HTMLElement) {
  return { width, height: last.offsetTop + last.offsetHeight };
}

function screenArea(): Box {
  const { clientWidth: width, clientHeight: height } = document.documentElement;
  const margin = matchesMedia(PHONE_LAYOUT) ? 12 : 24;
  const root = getComputedStyle(document.documentElement);
  const safe = (side: string): number =>
    Number.parseFloat(root.getPropertyValue(`--safe-${side}`)) || 0;
  return {
    left: safe("left") + margin,
    top: safe("top") + margin,
    right: width - safe("right") - margin,
    bottom: height - safe("bottom") - margin,
  };
}

function obstaclesBeside(stack: HTMLElement): Box[] {
  return [...document.querySelectorAll(`${FIELDS}, ${CONTROLS}`)]
    .filter((element) => !stack.contains(element))
    .filter((element) => !element.closest(PASSING) || element.matches(FIELDS))
    .map((element) => ({ element, box: outerBox(element) }))
    .filter(({ element, box }) => isInSight(element, box, stack))
    .map(({ box }) => box);
}

function outerBox(element: Element): Box {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return {
    left: Math.floor(left),
    top: Math.floor(top),
    right: Math.ceil(right),
    bottom: Math.ceil(bottom),
  };
}

/** Drawn, neither scrolled away nor under anything but the toasts. */
function isInSight(element: Element, { left, top, right, bottom }: Box, toasts: Element): boolean {
  if (left === right || top === bottom) return false;
  const seen = document
    .elementsFromPoint((left + right) / 2, (top + bottom) / 2)
    .find((one) => !toasts.contains(one));
  return seen !== undefined && (element.contains(seen) || seen.contains(element));
}
