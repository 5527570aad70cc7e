import { composesWord } from "./composesWord";
import { controlOf } from "./controlOf";
import { isTextField } from "./isTextField";
import {
  isNewToFinger,
  isNewToKey,
  isNewToMouse,
  MOMENT_MS,
  noteAct,
  watchNewcomers,
} from "./newcomers";

/** No finger hits the very same place again. */
const SAME_PLACE_PX = 24;
/** Neither a control nor the text between them. */
const NOTHING = window;

/** The press under way, or else the last one. */
let press = {
  at: -MOMENT_MS,
  /** By a hand, which has a place, or by a key. */
  x: NaN,
  y: NaN,
  key: "",
  /** Of a double one; a key held down presses again and again. */
  isSecond: false,
  /** All that it reaches; null is what can't be pressed, like text. */
  control: null as EventTarget | null,
};
let isTap = false;
/** The hand is down, or its click is still to come. */
let isDown = false;

/**
 * A press means what stood there when the hand came down. All presses pass here, ahead of whatever acts on them:
 * the second one of a double press reaches only the control that got the first, and what has come by itself takes
 * none that was meant for what was there.
 */
export function guardPresses(): void {
  watchNewcomers();
  window.addEventListener("pointerdown", handlePointer, true);
  window.addEventListener("mousedown", handleMouse, true);
  window.addEventListener("click", handleClick, true);
  window.addEventListener("keydown", handleKey, true);
  window.addEventListener("input", handleInput, true);
}

/** Whether what happens now comes of the second press of a double one, or of a key held down. */
export function isSecondPress(): boolean {
  return press.isSecond;
}

/** For a finger that has come down to close what lies beside it: it presses nothing else. */
export function dropPress(): void {
  press.control = NOTHING;
}

function handlePointer(event: PointerEvent): void {
  if (!event.isPrimary) return;
  isTap = event.pointerType !== "mouse";
  if (!isTap) return;
  const distance = Math.hypot(event.clientX - press.x, event.clientY - press.y);
  const isSecond = distance < SAME_PLACE_PX && event.timeStamp - press.at < MOMENT_MS;
  comeDown(event, isSecond, isNewToFinger(event));
}

function handleMouse(event: MouseEvent): void {
  if (isHandless(event)) return;
  // Comes after a tap, too.
  if (isTap && isDown) keepOff(event);
  // Browsers count the presses of a mouse themselves, by what its user has set.
  else if (event.button === 0) comeDown(event, event.detail > 1, isNewToMouse(event));
}

function comeDown(event: MouseEvent, isSecond: boolean, isNew: boolean): void {
  const { timeStamp: at, clientX: x, clientY: y, target } = event;
  press = { at, x, y, key: "", isSecond, control: controlFor(target, isSecond, isNew) };
  isDown = true;
  noteAct(event);
  keepOff(event);
}

function handleClick(event: MouseEvent): void {
  // What is there by now may have come while the hand was down.
  if (isDown && !isHandless(event)) keepOff(event);
  else if (event.timeStamp - press.at > MOMENT_MS) press.isSecond = false;
  isDown = false;
}

/** Code and assistive technology press what they name, wherever the hand is or has scrolled. */
function isHandless({ detail: count }: MouseEvent): boolean {
  return count === 0;
}

/** Enter and the space bar press what has the focus, which moves by itself when a window opens or closes. */
function handleKey(event: KeyboardEvent): void {
  const { key, repeat, target, timeStamp: at } = event;
  isDown = false;
  const writes = isTextField(target);
  const isPress = key === "Enter" ? !composesWord(event) : key === " " && !writes;
  if (!isPress) return goOn(event);
  const isSecond = key === press.key && (repeat || at - press.at < MOMENT_MS);
  const control = controlFor(target, isSecond, isNewToKey(event));
  press = { at, x: NaN, y: NaN, key, isSecond, control };
  noteAct(event);
  keepOff(event);
  // Held down it acts once, unless it makes lines.
  const makesLines = writes && !(target instanceof HTMLInputElement);
  if (key === "Enter" && repeat && !makesLines) drop(event);
}

function handleInput(event: Event): void {
  // By keys or without: a word may also be chosen, pasted or spoken.
  if (isTextField(event.target)) goOn(event);
  else noteAct(event);
}

/** Whoever does something else in between means what he presses next. */
function goOn(event: Event): void {
  press.at = -MOMENT_MS;
  noteAct(event);
}

function controlFor(target: EventTarget | null, isSecond: boolean, isNew: boolean) {
  if (!isSecond) return isNew ? NOTHING : controlOf(target);
  // Whoever presses twice to open something doesn't want it closed again.
  const opens = press.control instanceof Element && press.control.matches("button[aria-expanded]");
  return opens ? NOTHING : press.control;
}

function keepOff(event: Event): void {
  if (controlOf(event.target) !== press.control) drop(event);
}

function drop(event: Event): void {
  event.preventDefault();
  // The space bar may also be what somebody talks by, wherever the focus is.
  if (press.key !== " ") event.stopPropagation();
}
