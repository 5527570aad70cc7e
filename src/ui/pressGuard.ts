import { composesWord } from "./composesWord";
import { controlOf } from "./controlOf";
import { isTextField } from "./isTextField";
import { MOMENT_MS } from "./newcomers";
import { followHand, moveByKey, restsFor } from "./restingHand";

/** The last press that counted: what it has pressed, and until when that was at work. */
let last = { control: null as Element | null, until: -Infinity };
const work = new MutationObserver(() => {
  const answered = last;
  const endNow = () => (answered.until = performance.now());
  endNow();
  // Nobody sees an answer before it is drawn, for which a slow phone takes its time.
  requestAnimationFrame(() => setTimeout(endNow));
});

const NONE = { isDropped: false, isRepeated: false };
/** The press under way. */
let press = NONE;

/**
 * A press counts unless it can't have been meant. What has come under a resting hand less than half a second ago takes
 * none; and on a control that is busy, or was until less than half a second ago, a press only repeats the one before.
 * It is decided when the hand comes down, and what isn't known passes, like a press without a hand.
 */
export function guardPresses(): void {
  followHand();
  window.addEventListener("pointerdown", handlePointer, true);
  window.addEventListener("mousedown", keepAway, true);
  window.addEventListener("click", handleClick, true);
  for (const type of ["click", "keyup", "pointercancel"]) {
    window.addEventListener(type, endPress, true);
  }
  window.addEventListener("keydown", handleKey, true);
  window.addEventListener("input", handleInput, true);
}

/** For what acts at once and without a question, like `pressOnce`. */
export function isRepeated(): boolean {
  return press.isRepeated;
}

/** For a finger that has come down to close what lies beside it: it presses nothing else. */
export function dropPress(): void {
  press = { ...press, isDropped: true };
}

function handlePointer(event: PointerEvent): void {
  press = NONE;
  if (event.isPrimary && event.button === 0) comeDown(event, controlOf(event.target));
}

function comeDown(event: PointerEvent | KeyboardEvent, control: Element | null): void {
  const isSame = control !== null && control === last.control;
  const isBusy = isSame && control.matches("[aria-busy='true'], [aria-disabled='true']");
  const isRepeated = isBusy || (isSame && event.timeStamp - last.until < MOMENT_MS);
  // Whoever presses twice to open something doesn't want it closed again.
  const closes = isRepeated && control.matches(":not(input)[aria-expanded='true']");
  const isNew = restsFor(event) < MOMENT_MS && !isSame;
  press = { isDropped: isNew || closes, isRepeated };
  keepAway(event);
}

function keepAway(event: Event): void {
  if (!press.isDropped) return;
  event.preventDefault();
  // The space bar may also be what somebody talks by, wherever the focus is.
  if (!(event instanceof KeyboardEvent && event.key === " ")) event.stopPropagation();
}

/** Only now it counts: a hand may slip, scroll, or close a menu. */
function handleClick(event: MouseEvent): void {
  keepAway(event);
  if (press.isDropped || press.isRepeated) return;
  const control = controlOf(event.target);
  last = { control, until: event.timeStamp };
  work.disconnect();
  if (control) work.observe(control, { attributeFilter: ["aria-busy", "aria-disabled"] });
}

/** After the click that comes with a released key, and the one that a label hands on to its control. */
function endPress(): void {
  const over = press;
  setTimeout(() => {
    if (press === over) press = NONE;
  });
}

/** Enter and the space bar press what has the focus. */
function handleKey(event: KeyboardEvent): void {
  const { key, repeat, target } = event;
  const writes = isTextField(target);
  const isPress = key === "Enter" ? !composesWord(event) : key === " " && !writes;
  if (!isPress) {
    moveByKey();
    return;
  }
  const button =
    target instanceof HTMLInputElement &&
    key === "Enter" &&
    target.form?.querySelector("[type=submit]");
  const makesLines = writes && !(target instanceof HTMLInputElement);
  if (!repeat) comeDown(event, button || controlOf(target));
  // Held down it acts once, unless it makes lines.
  else if (key === "Enter" && !makesLines) event.preventDefault();
}

/** Whoever writes in between, by keys or without, means what he presses next. */
function handleInput({ target }: Event): void {
  if (!isTextField(target)) return;
  moveByKey();
  last = { control: null, until: -Infinity };
}
