/*
 * Moves a fake clock between a gesture, the coming of a new button and a tap, and checks whether
 * the tap finds that button too new to be meant.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isNewToFinger, watchNewcomers } from "./newcomers";

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("navigator", { maxTouchPoints: 1 });
  vi.stubGlobal("visualViewport", null);
  // Every element gets this box, so the tap at 5, 5 lies within it.
  const place = { left: 0, top: 0, right: 100, bottom: 100 } as DOMRect;
  vi.spyOn(Element.prototype, "getBoundingClientRect").mockReturnValue(place);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test("a finger presses what has come by itself only when it was seen, and what it has opened at once", async () => {
  const now = <T extends Event>(event: T): T =>
    Object.defineProperty(event, "timeStamp", { value: performance.now() });
  const isNew = (): boolean => {
    const tap = now(new MouseEvent("pointerdown", { clientX: 5, clientY: 5 }));
    // The tap is never dispatched, so its target would stay null.
    return isNewToFinger(Object.defineProperty(tap, "target", { value: document.body.firstChild }));
  };
  const comeUp = (): void => document.body.replaceChildren(document.createElement("button"));
  comeUp();
  watchNewcomers();
  await vi.advanceTimersByTimeAsync(2000);
  comeUp();
  expect(isNew(), "the hand has opened the page").toBe(false);

  window.dispatchEvent(now(new MouseEvent("pointerup")));
  await vi.advanceTimersByTimeAsync(2000);
  comeUp();
  // The last pointerup is 2000 back when this button comes. A tap 400 later is still below
  // MOMENT_MS, one 800 later is beyond it.
  await vi.advanceTimersByTimeAsync(400);
  expect(isNew()).toBe(true);
  await vi.advanceTimersByTimeAsync(400);
  expect(isNew()).toBe(false);

  // The same 400 as above, but the gesture comes right before the button, which therefore isn't
  // new.
  for (const type of ["pointerup", "contextmenu"]) {
    await vi.advanceTimersByTimeAsync(2000);
    window.dispatchEvent(now(new MouseEvent(type)));
    comeUp();
    await vi.advanceTimersByTimeAsync(400);
    expect([type, isNew()]).toEqual([type, false]);
  }
});
