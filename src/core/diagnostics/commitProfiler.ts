import type { ProfilerOnRenderCallback } from "react";
import { createDevLogger } from "../log/devLog";
import { storedPreference } from "../storedPreference";

/** What a tab's first full window took; later ones are compared with it, across reloads. */
export interface ProfilerBaseline {
  avgMs: number;
  sampleSize: number;
  /** Milliseconds since the epoch. */
  createdAt: number;
}

export interface CommitProfilerOptions {
  /** Commits in a window: 20 if not given, at least 6. */
  sampleSize?: number;
  /** Faster commits are ignored. */
  minDurationMs?: number;
  /** False turns the comparison off. */
  keepBaseline?: boolean;
}

const BASELINE_PREFIX = "commit-profiler.baseline";
const DEFAULT_SAMPLE_SIZE = 20;
const MIN_SAMPLE_SIZE = 6;

const logger = createDevLogger("CommitProfiler");

/**
 * An observer for React's `<Profiler>`: writes one log line for each window of commits, so that a
 * control which became slow to type in shows up.
 */
export function createCommitProfiler(
  scope: string,
  options: CommitProfilerOptions = {},
): ProfilerOnRenderCallback {
  const sampleSize = Math.max(MIN_SAMPLE_SIZE, toNumber(options.sampleSize) || DEFAULT_SAMPLE_SIZE);
  const minDurationMs = Math.max(0, toNumber(options.minDurationMs) ?? 0);
  const keepBaseline = options.keepBaseline !== false;

  let baseline = keepBaseline ? readBaseline(scope) : null;
  let actualDurations: number[] = [];
  let baseDurations: number[] = [];

  const compareWithBaseline = (avgMs: number) => {
    if (!keepBaseline) {
      return {};
    }
    if (!baseline) {
      baseline = { avgMs, sampleSize: actualDurations.length, createdAt: Date.now() };
      saveBaseline(scope, baseline);
      return {
        baseline: { mode: "captured", avgMs: round(avgMs, 2), sampleSize: baseline.sampleSize },
      };
    }
    const deltaMs = avgMs - baseline.avgMs;
    return {
      baseline: {
        mode: "compared",
        avgMs: round(baseline.avgMs, 2),
        sampleSize: baseline.sampleSize,
        deltaMs: round(deltaMs, 2),
        deltaPct: round((deltaMs / Math.max(baseline.avgMs, 0.001)) * 100, 1),
      },
    };
  };

  return (id, phase, actualDuration, baseDuration, startTime, commitTime) => {
    const actualMs = toNumber(actualDuration);
    if (!actualMs || actualMs < minDurationMs) {
      return;
    }
    actualDurations.push(actualMs);
    const baseMs = toNumber(baseDuration);
    if (baseMs) {
      baseDurations.push(baseMs);
    }
    if (actualDurations.length < sampleSize) {
      return;
    }

    const avgMs = average(actualDurations);
    logger.info(`[COMMIT] ${scope}`, {
      scope,
      id,
      phase,
      sampleSize: actualDurations.length,
      actualAvgMs: round(avgMs, 2),
      actualP95Ms: round(percentile95(actualDurations), 2),
      actualMaxMs: round(Math.max(...actualDurations), 2),
      baseAvgMs: baseDurations.length > 0 ? round(average(baseDurations), 2) : null,
      startTimeMs: toNumber(startTime),
      commitTimeMs: toNumber(commitTime),
      ...compareWithBaseline(avgMs),
    });
    actualDurations = [];
    baseDurations = [];
  };
}

export function readBaseline(scope: string): ProfilerBaseline | null {
  return storedBaseline(scope).read();
}

export function saveBaseline(scope: string, baseline: ProfilerBaseline): void {
  storedBaseline(scope).write(baseline);
}

function storedBaseline(scope: string) {
  return storedPreference<ProfilerBaseline | null>({
    key: `${BASELINE_PREFIX}:${scope}`,
    storage: "session",
    parse: parseBaseline,
    format: JSON.stringify,
  });
}

function parseBaseline(stored: string | null): ProfilerBaseline | null {
  try {
    const record = JSON.parse(stored ?? "null") as Partial<ProfilerBaseline> | null;
    const avgMs = toNumber(record?.avgMs);
    const sampleSize = toNumber(record?.sampleSize);
    return avgMs && sampleSize
      ? { avgMs, sampleSize, createdAt: toNumber(record?.createdAt) ?? Date.now() }
      : null;
  } catch {
    return null;
  }
}

function toNumber(value: unknown): number | null {
  const number = value === undefined || value === null ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : null;
}

function average(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length;
}

function percentile95(values: readonly number[]): number {
  const sorted = values.toSorted((left, right) => left - right);
  return sorted[Math.floor((sorted.length - 1) * 0.95)] ?? 0;
}

function round(value: number, decimals: number): number {
  const factor = 10 ** decimals;
  return Math.round(value * factor) / factor;
}
