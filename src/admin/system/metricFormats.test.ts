/*
 * Pins down how metrics are worded and ordered, mostly at the edges: zero against missing,
 * rounding, and the cut of long tables.
 */
import { expect, test } from "vitest";
import { formatMetricMs, formatMetricPct, formatUptime, slowestRows } from "./metricFormats";

// 90 061 is 86 400 + 3600 + 60 + 1, one of each unit.
test.each([
  [undefined, "—"],
  [Number.NaN, "—"],
  [-3, "0с"],
  [59.9, "59с"],
  [3600, "1ч 0м 0с"],
  [90_061, "1д 1ч 1м 1с"],
])("%s seconds are %s", (seconds, text) => {
  expect(formatUptime(seconds)).toBe(text);
});

test("0 is a value, and a missing one is not", () => {
  expect([formatMetricMs(0), formatMetricMs(12.34), formatMetricMs(null)]).toEqual([
    "0 ms",
    "12.3 ms",
    "—",
  ]);
  // 1.005 times 100 falls just short of 100.5 in floating point, so it rounds to 100 and prints as
  // 1%.
  expect([formatMetricPct(0), formatMetricPct(1.005), formatMetricPct(undefined)]).toEqual([
    "0%",
    "1%",
    "—",
  ]);
});

test("the slowest come first, and what was never measured last", () => {
  const bucket = { count: 1, errors: 0, slowCount: 0 };
  // With "/new" these make 51 buckets, enough to go over the limit of 40.
  const many = Array.from({ length: 50 }, (_, place) => [`/${place}`, { ...bucket, p95Ms: place }]);
  const rows = slowestRows({ "/new": bucket, ...Object.fromEntries(many) });
  expect([rows.length, rows[0]?.key]).toEqual([40, "/49"]);
  expect(slowestRows({ a: bucket, b: { ...bucket, p95Ms: 0 } }).map(({ key }) => key)).toEqual([
    "b",
    "a",
  ]);
});
