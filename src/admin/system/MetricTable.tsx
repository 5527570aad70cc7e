/*
 * Lists metric buckets in one card, a row for each with its counts on one line and its times on
 * the next. Choice and order of rows are left to `slowestRows`, and the wording of numbers to the
 * formatters beside it.
 */
import { useMemo } from "react";
import type { MetricBucket } from "../../core/records";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { formatMetricCount, formatMetricMs, slowestRows } from "./metricFormats";

interface Props {
  title: string;
  buckets: Readonly<Record<string, MetricBucket>> | null | undefined;
  empty: string;
}

/**
 * Each pair is the label shown and the field read from the row, so "slow" prints `slowCount`.
 */
const COUNTS = [
  ["count", "count"],
  ["errors", "errors"],
  ["slow", "slowCount"],
] as const;
const TIMES = [
  ["p50", "p50Ms"],
  ["p95", "p95Ms"],
  ["p99", "p99Ms"],
  ["avg", "avgMs"],
  ["max", "maxMs"],
] as const;

/** What takes the service the most time. */
export function MetricTable({ title, buckets, empty }: Props) {
  // Sorted again only when `buckets` is another object. Null or undefined gives no rows, and then
  // the `empty` text stands in.
  const rows = useMemo(() => slowestRows(buckets), [buckets]);
  return (
    <SettingsCard title={title}>
      {rows.length === 0 && <p className="caption">{empty}</p>}
      <ul className="admin-metrics">
        {rows.map((row) => (
          <li key={row.key}>
            <b>{row.key}</b>
            <p className="caption">
              {COUNTS.map(([name, key]) => `${name}: ${formatMetricCount(row[key])}`).join(" · ")}
            </p>
            <p className="caption">
              {TIMES.map(([name, key]) => `${name}: ${formatMetricMs(row[key])}`).join(" · ")}
            </p>
          </li>
        ))}
      </ul>
    </SettingsCard>
  );
}
