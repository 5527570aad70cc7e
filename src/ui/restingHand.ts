import { controlOf } from "./controlOf";
import { isNewcomer } from "./newcomers";

/**
 * What a press would reach while the hand rests, and since when: rows move, windows open and the focus goes back by
 * themselves. Only the one place where the hand is gets looked at, for some seconds after it was used.
 */

const LOOK_MS = 50;
const WATCH_MS = 10_000;
/** No mouse rests quite still, and no finger hits the very same place again. */
const MOUSE_PX = 4;
const FINGER_PX = 24;

/** Where the mouse is, or a finger was last. */
let place = { x: NaN, y: NaN };
const atPlace = () => document.elementFromPoint(place.x, place.y);
/** What the keyboard presses. */
const atFocus = () => document.activeElement;
const nowhere = () => null;

let rest = {
  find: nowhere as () => Element | null,
  control: null as Element | null,
  seenAt: -Infinity,
  /** When something else was last seen there. */
  cameAfter: -Infinity,
};
let usedAt = 0;
let watch = 0;

function restAt(find: () => Element | null): void {
  rest = { find, control: null, seenAt: -Infinity, cameAfter: -Infinity };
  keepWatch();
}

function keepWatch(): void {
  usedAt = performance.now();
  watch ||= window.setInterval(() => look(performance.now()), LOOK_MS);
}

function look(now: number): void {
  const control = controlOf(rest.find());
  if (control !== rest.control) {
    // What has let presses through at first was seen meanwhile, unless it has taken the place of another one.
    const wasSeen = isNewcomer(control) && !isNewcomer(rest.control);
    rest.control = control;
    rest.cameAfter = wasSeen ? -Infinity : rest.seenAt;
  }
  rest.seenAt = now;
  if (now - usedAt > WATCH_MS) {
    clearInterval(watch);
    watch = 0;
  }
}

export function followHand(): void {
  const options = { capture: true, passive: true };
  const followMouse = (event: PointerEvent): void => {
    if (event.pointerType !== "touch" && isElsewhere(event)) moveTo(event);
  };
  window.addEventListener("pointermove", followMouse, options);
  // Whatever comes by these the hand has brought itself.
  for (const type of ["wheel", "pointercancel", "contextmenu"]) {
    window.addEventListener(type, () => restAt(nowhere), options);
  }
}

function isElsewhere({ pointerType, clientX, clientY }: PointerEvent): boolean {
  const distance = Math.hypot(clientX - place.x, clientY - place.y);
  return !(distance < (pointerType === "mouse" ? MOUSE_PX : FINGER_PX));
}

function moveTo({ clientX: x, clientY: y }: PointerEvent): void {
  place = { x, y };
  restAt(atPlace);
}

/** Any key but those that press moves on: to another control, or in a text. */
export function moveByKey(): void {
  restAt(atFocus);
}

/** For how long, at most, what lies under the hand has been there by itself. */
export function restsFor(press: PointerEvent | KeyboardEvent): number {
  if (press instanceof KeyboardEvent) {
    if (rest.find !== atFocus) moveByKey();
  } else if (rest.find !== atPlace || isElsewhere(press)) moveTo(press);
  keepWatch();
  look(press.timeStamp);
  return press.timeStamp - rest.cameAfter;
}
