/*
 * Plays made-up touches on fake time against the long-press listeners and looks at two things:
 * where a contextmenu event arrived, and whether the touch kept its usual effect. The listeners
 * sit on the document and keep their state from test to test, so each test ends with a touchend,
 * which resets it.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { raiseMenusByLongPress } from "./longPress";

const opened = vi.fn<(x: number, y: number) => void>();
let message: HTMLElement;

beforeAll(raiseMenusByLongPress);

beforeEach(() => {
  vi.useFakeTimers();
  opened.mockClear();
  document.body.innerHTML = "<p>Сообщение</p><p>Просто текст</p>";
  message = document.querySelector("p")!;
  message.addEventListener("contextmenu", (event) => {
    event.preventDefault();
    opened(event.clientX, event.clientY);
  });
});

/** Whether the browser goes on to do with the touch what it usually does. */
function touch(on: Element, type: string, ...places: [number, number][]): boolean {
  const touches = places.map(([clientX, clientY]) => ({ clientX, clientY }));
  const event = new Event(type, { bubbles: true, cancelable: true });
  return on.dispatchEvent(Object.assign(event, { touches }));
}

test("a finger that rests opens the menu under it, and its release presses nothing", () => {
  touch(message, "touchstart", [30, 40]);
  // It drifts by 3 and 4, so 5 px, within the 10 allowed; the menu still opens where the finger
  // came down.
  touch(message, "touchmove", [33, 44]);
  vi.advanceTimersByTime(1000);
  expect(opened.mock.calls).toEqual([[30, 40]]);
  expect(touch(message, "touchend")).toBe(false);
});

test("taps, scrolling, two fingers and texts without a menu stay what they are", () => {
  touch(message, "touchstart", [30, 40]);
  vi.advanceTimersByTime(200);
  expect(touch(message, "touchend"), "a tap").toBe(true);

  touch(message, "touchstart", [30, 40]);
  touch(message, "touchmove", [30, 60]);
  vi.advanceTimersByTime(1000);
  expect(touch(message, "touchend"), "scrolling").toBe(true);

  touch(message, "touchstart", [30, 40]);
  // The second touchstart stops the timer of the first and starts none.
  touch(message, "touchstart", [30, 40], [90, 90]);
  vi.advanceTimersByTime(1000);
  expect(touch(message, "touchend"), "two fingers").toBe(true);
  expect(opened).not.toHaveBeenCalled();

  // Nothing cancels the event on this paragraph, so the press counts as not taken.
  const text = document.querySelector("p + p")!;
  touch(text, "touchstart", [30, 80]);
  vi.advanceTimersByTime(1000);
  expect(touch(text, "touchend"), "a text").toBe(true);
});
