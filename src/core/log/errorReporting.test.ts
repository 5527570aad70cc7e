/*
 * Sends errors through the real window listeners and looks at the requests that come out. `raise`
 * and `reject` dispatch the two events, and a stubbed `fetch` records each request before it
 * fails. The listeners and the memory of reported errors last for the whole run, so the tests use
 * different messages; a repeated one could be held back as a duplicate.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { initErrorReporting } from "./errorReporting";
import { sendTelemetry, type TelemetryEvent } from "./telemetry";

interface Sent {
  url: string;
  headers: Record<string, string>;
  event: TelemetryEvent;
}

let sent: Sent[];

// The listeners stay on the window, so they are added once and not before each test. The second
// call has to return without adding more.
beforeAll(() => {
  initErrorReporting();
  initErrorReporting();
});

beforeEach(() => {
  // Also governs `Date.now()`, by which the 30 seconds are measured.
  vi.useFakeTimers();
  localStorage.clear();
  sessionStorage.clear();
  sent = [];
  vi.stubGlobal("fetch", async (url: string, request: RequestInit) => {
    sent.push({
      url,
      headers: request.headers as Record<string, string>,
      event: JSON.parse(request.body as string) as TelemetryEvent,
    });
    throw new TypeError("offline");
  });
});

afterEach(() => {
  vi.useRealTimers();
});

function raise(error: unknown): void {
  window.dispatchEvent(new ErrorEvent("error", { error, message: "Uncaught" }));
}

function reject(reason: unknown): void {
  // A plain event with a `reason` is enough: the listener uses nothing else but `preventDefault`.
  window.dispatchEvent(Object.assign(new Event("unhandledrejection"), { reason }));
}

test("an uncaught error is reported once in 30 seconds, with the start of its stack", () => {
  const error = Object.assign(new Error("broken view"), { stack: "s".repeat(5000) });
  raise(error);
  raise(error);
  // At 29,999 ms the error is still held back; one more makes it 30,000, which is no longer less
  // than the window. The repeats in between don't start the time anew.
  vi.advanceTimersByTime(29_999);
  raise(error);
  expect(sent).toHaveLength(1);
  expect(sent[0]?.event).toEqual({
    level: "error",
    source: "ui",
    type: "ui_error",
    message: "broken view",
    stack: "s".repeat(4000),
    url: window.location.href,
    userAgent: navigator.userAgent,
  });

  vi.advanceTimersByTime(1);
  raise(error);
  // Goes out although the same error was reported a moment ago, because the type is part of what
  // makes two reports equal.
  reject(error);
  expect(sent.map(({ event }) => event.type)).toEqual([
    "ui_error",
    "ui_error",
    "unhandled_promise",
  ]);
});

// An object is told as JSON. A bigint makes `JSON.stringify` throw, so its text comes from the
// fallback.
test.each([
  { reason: undefined, message: "Unknown error" },
  { reason: "plain words", message: "plain words" },
  { reason: { code: 7 }, message: '{"code":7}' },
  { reason: 12n, message: "12" },
])("a rejection with $reason says $message", ({ reason, message }) => {
  reject(reason);
  expect(sent.map(({ event }) => event.message)).toEqual([message]);
  expect(sent[0]?.event).not.toHaveProperty("stack");
});

test("a refusal of telemetry holds for every report", () => {
  localStorage.setItem("telemetryOptIn", "0");
  raise(new Error("not told"));
  expect(sent).toEqual([]);
  localStorage.setItem("telemetryOptIn", "");
  // Needs another message than the refused one: that was noted as reported before the refusal took
  // effect. An empty setting is no refusal.
  raise(new Error("told"));
  expect(sent).toHaveLength(1);
});

test("a report carries the CSRF token but no secret of the page's address", async () => {
  document.cookie = "csrf_token=abc%20d";
  // Resolves although the stubbed `fetch` throws: a failed report must not become a new error.
  await sendTelemetry({
    level: "info",
    source: "ui",
    type: "ui_perf",
    message: 'at "https://velmora.example/?token=s3cret"',
    meta: { path: "/verify-email?token=s3cret&next=1" },
    url: "https://velmora.example/verify-email?token=s3cret",
    userAgent: "test",
  });
  // Removes the cookie again. The token is expected just as it stood there, with "%20" not
  // decoded.
  document.cookie = "csrf_token=; max-age=0";
  expect(sent[0]).toMatchObject({
    url: `${window.location.origin}/api/telemetry/client`,
    headers: { "Content-Type": "application/json", "X-CSRF-Token": "abc%20d" },
    event: {
      message: 'at "https://velmora.example/?token=***"',
      meta: { path: "/verify-email?token=***&next=1" },
      url: "https://velmora.example/verify-email?token=***",
    },
  });
});
