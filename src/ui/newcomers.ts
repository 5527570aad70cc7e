import { controlOf, CONTROLS } from "./controlOf";
import { isTextField } from "./isTextField";

/**
 * What has come up, or taken another's place, by itself: a call that rings, a toast, the next row of a list. A
 * press by somebody who can't have seen it yet was meant for what was there.
 */

/** Nobody sees something new and presses it in less. */
export const MOMENT_MS = 500;
/** What comes later after an act of the hand has another cause. */
const ANSWER_MS = 1000;
/** Between two looks at a page that changes all the time. */
const LOOK_MS = 100;
/** Whatever comes so soon after an act is its answer: one look afterwards is enough, however long the hand scrolls. */
const SETTLING_MS = 200;

/** When the hand last did something that may have brought what is there now. */
let actedAt = 0;
let hasActed = false;
/** What the mouse was moved to, and nothing was done since. */
let aimedAt: EventTarget | null = null;
const mouse = { x: 0, y: 0, movedAt: 0 };
/** What lies under the mouse, and since when: browsers also tell of what comes there while it rests. */
let below = { control: null as Element | null, since: 0 };
/** Where the controls stood, newest first. */
let looks: { at: number; places: [Element, DOMRect][] }[] = [];
let nextLook = 0;

/**
 * As the `ref` of what always comes by itself. For a moment presses go through to what lies beneath, where they
 * were meant for.
 */
export function asNewcomer(element: HTMLElement | null): () => void {
  const { dataset, style } = element!;
  dataset.cameAt = String(performance.now());
  style.pointerEvents = "none";
  const timer = setTimeout(() => (style.pointerEvents = ""), MOMENT_MS);
  return () => clearTimeout(timer);
}

/** Whether it, or what it lies in, has come by itself, however long ago. */
export function isNewcomer(element: Element): boolean {
  return cameAfter(0, element);
}

export function isNewToKey({ target, timeStamp }: KeyboardEvent): boolean {
  return cameAfter(timeStamp - MOMENT_MS, target);
}

/** A mouse that has not moved since was not moved there. */
export function isNewToMouse({ target, timeStamp }: MouseEvent): boolean {
  if (cameAfter(mouse.movedAt, target)) return true;
  const aimed = controlOf(aimedAt);
  const hasRested = below.control === controlOf(target) && timeStamp - below.since > MOMENT_MS;
  // A page comes late, or draws the same thing anew: whoever rests on it has seen it after a while.
  if (hasRested && !aimed?.isConnected) return false;
  return hasTakenPlace(target, [aimed]);
}

/** A finger aims unseen: it means what stood there a moment ago. */
export function isNewToFinger({ target, timeStamp, clientX: x, clientY: y }: MouseEvent): boolean {
  // The hand itself has opened it, or the whole page, of which all comes that there is.
  if (!hasActed || timeStamp - actedAt < ANSWER_MS) return false;
  const { places } = looks.find(({ at }) => timeStamp - at > MOMENT_MS) ?? { places: [] };
  const there = places.filter(
    ([, { left, right, top, bottom }]) => left <= x && x < right && top <= y && y < bottom,
  );
  return hasTakenPlace(
    target,
    there.map(([control]) => control),
  );
}

function hasTakenPlace(pressed: EventTarget | null, before: (Element | null)[]): boolean {
  const control = controlOf(pressed);
  // Nothing happens by a press on a field that was not meant.
  if (!control || isTextField(control) || before.includes(control)) return false;
  // What was empty before it came meant nothing.
  return before.some((one) => one && !one.contains(control));
}

export function noteAct(event: Event): void {
  hasActed = true;
  actedAt = event.timeStamp;
  aimedAt = null;
  if (event instanceof MouseEvent) mouse.movedAt = event.timeStamp;
}

export function watchNewcomers(): void {
  window.addEventListener("pointermove", noteAim, true);
  window.addEventListener("mouseover", noteBelow, true);
  window.addEventListener("wheel", noteAct, { capture: true, passive: true });
  // A press acts when the hand is lifted, or when it has rested for long.
  window.addEventListener("pointerup", noteAct, true);
  window.addEventListener("contextmenu", noteAct, true);
  if (navigator.maxTouchPoints > 0) watchPlaces();
}

function noteAim({ pointerType, clientX, clientY, target, timeStamp }: PointerEvent): void {
  // Some browsers also tell of what moves under a mouse at rest.
  if (pointerType !== "mouse" || (clientX === mouse.x && clientY === mouse.y)) return;
  Object.assign(mouse, { x: clientX, y: clientY, movedAt: timeStamp });
  aimedAt = target;
}

function noteBelow({ target, timeStamp }: MouseEvent): void {
  const control = controlOf(target);
  if (control !== below.control) below = { control, since: timeStamp };
}

function watchPlaces(): void {
  lookSoon();
  new MutationObserver(lookSoon).observe(document.body, { childList: true, subtree: true });
  for (const type of ["pointerup", "transitionend", "load"]) {
    window.addEventListener(type, lookSoon, true);
  }
  window.addEventListener("scroll", noteScroll, { capture: true, passive: true });
  // Whoever turns his phone or puts its keyboard away sees everything move.
  visualViewport?.addEventListener("resize", (event) => {
    noteAct(event);
    lookSoon();
  });
}

function noteScroll(event: Event): void {
  // What the hand has set in motion runs on.
  if (hasActed && event.timeStamp - actedAt < ANSWER_MS) noteAct(event);
  lookSoon();
}

function lookSoon(): void {
  nextLook ||= window.setTimeout(() => {
    nextLook = 0;
    const at = performance.now();
    if (at - actedAt < SETTLING_MS) {
      lookSoon();
      return;
    }
    const places = [...document.querySelectorAll(CONTROLS)].map((control): [Element, DOMRect] => [
      control,
      control.getBoundingClientRect(),
    ]);
    // Of the older ones only the last can be asked for.
    const old = looks.findIndex((look) => at - look.at > MOMENT_MS);
    looks = [{ at, places }, ...looks.slice(0, old + 1 || undefined)];
  }, LOOK_MS);
}

function cameAfter(time: number, target: EventTarget | null): boolean {
  const newcomer = controlOf(target)?.closest<HTMLElement>("[data-came-at]");
  return Number(newcomer?.dataset.cameAt) > time;
}
