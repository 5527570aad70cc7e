/*
 * Turns raw metric numbers into short texts and picks the rows worth showing. The formatters share
 * one test for a usable number and answer with a dash when it fails, so a real 0 stays visible.
 */
import type { MetricBucket } from "../../core/records";

type Value = number | null | undefined;

/**
 * `Number.isFinite` converts nothing, so null fails here instead of passing as 0, and NaN and the
 * infinities fail too.
 */
const isNumber = (value: Value): value is number => Number.isFinite(value);

export function formatUptime(seconds: Value): string {
  if (!isNumber(seconds)) return "—";
  const total = Math.max(0, Math.floor(seconds));
  const parts: [value: number, unit: string][] = [
    [Math.floor(total / 86_400), "д"],
    [Math.floor((total % 86_400) / 3600), "ч"],
    [Math.floor((total % 3600) / 60), "м"],
    [total % 60, "с"],
  ];
  // Leading zero units are dropped and later ones kept: 3600 gives "1ч 0м 0с". With all at zero
  // the index is -1, and the slice keeps the seconds alone.
  const first = parts.findIndex(([value]) => value > 0);
  return parts
    .slice(first < 0 ? -1 : first)
    .map(([value, unit]) => `${value}${unit}`)
    .join(" ");
}

export function formatMetricMs(value: Value): string {
  return isNumber(value) ? `${rounded(value, 1)} ms` : "—";
}

export function formatMetricPct(value: Value): string {
  return isNumber(value) ? `${rounded(value, 2)}%` : "—";
}

export function formatMetricCount(value: Value): string {
  return isNumber(value) ? String(value) : "—";
}

function rounded(value: number, places: number): number {
  // 12.34 to one place: 123.4, then 123, then 12.3.
  return Math.round(value * 10 ** places) / 10 ** places;
}

export interface MetricRow extends MetricBucket {
  readonly key: string;
}

const ROWS_SHOWN = 40;

/** The slowest first; what was not measured comes last. */
export function slowestRows(
  buckets: Readonly<Record<string, MetricBucket>> | null | undefined,
): MetricRow[] {
  // Sorting comes before the cut, or slow buckets could be lost. The -1 puts an unmeasured bucket
  // below one measured at 0.
  return Object.entries(buckets ?? {})
    .map(([key, bucket]) => ({ ...bucket, key }))
    .toSorted((a, b) => (b.p95Ms ?? -1) - (a.p95Ms ?? -1))
    .slice(0, ROWS_SHOWN);
}
