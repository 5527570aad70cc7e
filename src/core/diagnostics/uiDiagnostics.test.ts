/*
 * Starts the reports under a fake clock with `fetch` replaced, and reads the fps from the body of
 * the last request.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startUiDiagnostics } from "./uiDiagnostics";

const report = vi.fn<(url: string, request: { body: string }) => Promise<void>>();

beforeEach(() => {
  vi.useFakeTimers();
  report.mockReset();
  vi.stubGlobal("fetch", report);
});
afterEach(() => {
  vi.useRealTimers();
});

test("the page reports its frame rate only when a developer asked for it", () => {
  startUiDiagnostics();
  expect(vi.getTimerCount()).toBe(0);

  localStorage.setItem("diag", "1");
  startUiDiagnostics();
  startUiDiagnostics();
  vi.advanceTimersByTime(60_000);
  // One report each 30 seconds makes two in a minute; if the second start had set an interval of
  // its own, there would be four.
  expect(report).toHaveBeenCalledTimes(2);
  const event = JSON.parse(report.mock.lastCall?.[1].body ?? "") as { meta: { fps: number } };
  expect(event).toMatchObject({ type: "ui_perf", meta: { memory: null, visibility: "visible" } });
  // The fake clock shows a frame every 16 ms.
  expect(event.meta.fps).toBeGreaterThan(55);
});
