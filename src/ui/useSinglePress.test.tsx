/*
 * Renders a small call whose answer button gives way to a mute button in the same place, then
 * presses twice to see which second presses reach the newcomer. The hook's capture listener
 * remembers the first click; when the answer unmounts, that click becomes what the next one is
 * compared with.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useSinglePress } from "./useSinglePress";

beforeEach(() => void vi.useFakeTimers());
// The order matters: the hook leaves a click listener on the window when it unmounts, so what is
// still pending runs out before real timers return.
afterEach(() => {
  cleanup();
  vi.runAllTimers();
  vi.useRealTimers();
});

function Call() {
  const [isOn, setOn] = useState(false);
  const [isMuted, setMuted] = useState(false);
  if (!isOn) return <Answer onAccept={() => setOn(true)} />;
  return <button onClick={() => setMuted(true)}>{isMuted ? "Без звука" : "Со звуком"}</button>;
}

function Answer({ onAccept }: { onAccept: () => void }) {
  useSinglePress();
  return <button onClick={onAccept}>Принять</button>;
}

/**
 * The browser's `detail` counts presses in a row, and 0 stands for a click made by a key.
 */
function press(pointerType: string, detail: number, clientX: number): void {
  const event = new PointerEvent("click", { bubbles: true, detail, clientX });
  // The test's page knows no pointers.
  Object.defineProperty(event, "pointerType", { value: pointerType });
  fireEvent(screen.getByRole("button"), event);
}

// No timer runs between the two presses, so count, pointer and place decide. The first lands at
// 100: a tap at 106 is dropped as its repeat, one at 160 goes through.
test.each([
  ["the second press of a double click", "mouse", 2, 100, "Со звуком"],
  ["another click", "mouse", 1, 100, "Без звука"],
  ["the second tap of a double one, which no phone counts", "touch", 1, 106, "Со звуком"],
  ["a quick tap on something else", "touch", 1, 160, "Без звука"],
  ["a key", "", 0, 100, "Без звука"],
])("after the answer, %s", (_, pointerType, detail, clientX, heard) => {
  render(<Call />);
  press(pointerType, 1, 100);
  press(pointerType, detail, clientX);
  expect(screen.getByRole("button").textContent).toBe(heard);
});
