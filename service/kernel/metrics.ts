import type { MetricBucket } from "../../src/core/records";
import { inMemory, type Service } from "./service";

const SLOW_MS = 500;
/** Older figures no longer count for the percentiles. */
const KEPT = 1000;

interface Figures {
  count: number;
  errors: number;
  slowCount: number;
  latest: number[];
}

const window = inMemory(() => new Map<string, Figures>());

/** Notes one figure under a group and a name, mostly how many milliseconds something took. */
export function note(
  service: Service,
  group: "http" | "event" | "voice",
  name: string,
  value: number,
  failed = false,
): void {
  const key = `${group} ${name}`;
  const figures = window(service).get(key) ?? { count: 0, errors: 0, slowCount: 0, latest: [] };
  window(service).set(key, figures);
  figures.count += 1;
  if (failed) figures.errors += 1;
  if (value > SLOW_MS) figures.slowCount += 1;
  figures.latest.push(value);
  if (figures.latest.length > KEPT) figures.latest.shift();
}

/** Runs a job and notes how long it took; a refusal counts as a failure. */
export async function measure<T>(
  service: Service,
  group: "http" | "event",
  name: string,
  job: () => T | Promise<T>,
): Promise<T> {
  const start = performance.now();
  let failed = true;
  try {
    const result = await job();
    failed = false;
    return result;
  } finally {
    note(service, group, name, performance.now() - start, failed);
  }
}

/** What has been noted in a group since the last reset, by name. */
export function bucketsOf(service: Service, group: string): Record<string, MetricBucket> {
  const own = [...window(service)].filter(([key]) => key.startsWith(`${group} `));
  return Object.fromEntries(
    own.map(([key, figures]) => [key.slice(group.length + 1), bucket(figures)]),
  );
}

export function resetMetrics(service: Service): void {
  window(service).clear();
}

function bucket({ latest, ...counts }: Figures): MetricBucket {
  const sorted = latest.toSorted((a, b) => a - b);
  const at = (share: number): number => sorted[Math.ceil(sorted.length * share) - 1]!;
  return {
    ...counts,
    p50Ms: at(0.5),
    p95Ms: at(0.95),
    p99Ms: at(0.99),
    avgMs: sorted.reduce((sum, value) => sum + value, 0) / sorted.length,
    maxMs: at(1),
  };
}
