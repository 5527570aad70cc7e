/*
 * Exercises the hook on a fake clock and sums up its two flags in one word, where pinned outweighs
 * expanded.
 */
import { act, cleanup, fireEvent, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { useCompactRail } from "./useCompactRail";

beforeEach(() => vi.useFakeTimers());
// Unmounted while the clock is still fake, so the hook's own cleanup clears its timer on the clock
// that set it.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const pass = (milliseconds: number): void =>
  act(() => {
    vi.advanceTimersByTime(milliseconds);
  });

function aRail(isCompact = true) {
  const rail = renderHook((compact: boolean) => useCompactRail(compact, { collapseDelay: 220 }), {
    initialProps: isCompact,
  });
  // renderHook draws no rail, so an element is put into the ref by hand: the hook asks it about
  // hover, focus and presses.
  rail.result.current.rootRef.current = document.body.appendChild(document.createElement("aside"));
  const state = () => {
    const { railExpanded, railPinned } = rail.result.current;
    return railPinned ? "pinned" : railExpanded ? "expanded" : "collapsed";
  };
  return { ...rail, state, now: () => rail.result.current };
}

it("collapses some time after the pointer has left, unless it comes back", () => {
  const { now, state } = aRail();
  act(() => now().handleMouseEnter());
  act(() => now().handleMouseLeave());
  // One millisecond short of the delay of 220. The return must cancel the timer, or the rail would
  // fold during the next 1000.
  pass(219);
  act(() => now().handleMouseEnter());
  pass(1000);
  expect(state()).toBe("expanded");

  act(() => now().handleMouseLeave());
  pass(220);
  expect(state()).toBe("collapsed");
});

it("stays open while pinned, until a press outside or Escape", () => {
  const { now, state } = aRail();
  const pin = () => act(() => now().togglePinned());

  pin();
  act(() => now().handleMouseLeave());
  pass(1000);
  // Without force a pinned rail stays open, and a press on the rail itself is not one outside.
  act(() => now().collapseRail());
  fireEvent.pointerDown(now().rootRef.current!);
  expect(state()).toBe("pinned");

  fireEvent.pointerDown(document.body);
  expect(state()).toBe("collapsed");

  pin();
  fireEvent.keyDown(document, { key: "Escape" });
  expect(state()).toBe("collapsed");
});

it("is neither pinned nor expanded once the window is wide", () => {
  const { now, state, rerender } = aRail();
  act(() => now().togglePinned());
  rerender(false);
  expect(state()).toBe("collapsed");

  // Neither hovering nor pinning takes effect while isCompact is false.
  act(() => now().handleMouseEnter());
  act(() => now().togglePinned());
  expect(state()).toBe("collapsed");
});
