/*
 * Checks how voice reports are held back, capped and cut down before they leave. The stubbed fetch
 * collects the parsed body of a request in sent, while reports plays the map a session's owner
 * would hold. Both start empty for each test, and fake timers move the clock that the dedupe
 * window is measured by.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { reportVoiceRuntimeTelemetry, type SentReports } from "./voiceTelemetry";

let sent: Record<string, unknown>[];
let reports: SentReports;

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  sent = [];
  reports = new Map();
  vi.stubGlobal("fetch", async (_url: string, { body }: { body: string }) => {
    sent.push(JSON.parse(body) as Record<string, unknown>);
  });
  // Vitest runs a function returned from beforeEach as cleanup after the test.
  return () => vi.useRealTimers();
});

function report(event: string, meta: Record<string, unknown> = { scopeId: 7 }): void {
  reportVoiceRuntimeTelemetry({ source: "guild_voice", event, meta, dedupeRef: reports });
}

test("the same is said once in five seconds", () => {
  report("sonveil_started");
  vi.advanceTimersByTime(3000);
  report("sonveil_started");
  report("sonveil_degraded");
  vi.advanceTimersByTime(3000);
  // Sent again at 6000 ms: the report dropped at 3000 ms did not renew the window, which counts
  // from the one sent at 0.
  report("sonveil_started");
  expect(sent.map((event) => event.message)).toEqual([
    "sonveil_started",
    "sonveil_degraded",
    "sonveil_started",
  ]);
});

test("who has refused reports sends and remembers none", () => {
  localStorage.setItem("telemetryOptIn", "0");
  report("sonveil_started");
  expect([sent.length, reports.size]).toEqual([0, 0]);
});

test("what is remembered and what is said stays small", () => {
  for (let scopeId = 0; scopeId <= 200; scopeId += 1) {
    report("sonveil_started", { scopeId });
  }
  // 201 scopes make 201 keys, so the last one pushes out the oldest, scope 0. The x in the key
  // stands where meta has no voiceSessionId.
  expect([reports.size, reports.has("guild_voice|sonveil_started|x|0")]).toEqual([200, false]);
  report("x", { text: "a".repeat(1000), list: Array(10).fill(Number.NaN), none: undefined });
  expect(sent.at(-1)?.meta).toEqual({
    text: "a".repeat(300),
    list: Array(8).fill(null),
    none: null,
  });
});
