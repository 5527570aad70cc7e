/*
 * Collects the durations of React commits until a window is full, logs their average, 95th
 * percentile and maximum, and begins the next window empty. The first full window becomes the
 * baseline, held in the closure and in session storage, and later windows are logged with their
 * distance from it. Each observer has its own window, while the stored baseline is shared through
 * the scope's key.
 */
import type { ProfilerOnRenderCallback } from "react";
import { createDevLogger } from "../log/devLog";
import { storedRecord } from "../storedPreference";

/** The first full window of commits in a tab. Later ones are compared with it, also after a reload. */
interface ProfilerBaseline {
  avgMs: number;
  sampleSize: number;
  /** Milliseconds since the epoch. */
  createdAt: number;
}

interface CommitProfilerOptions {
  /** Commits in a window: 20 if not given, at least 6. */
  sampleSize?: number;
  /** Faster commits are ignored. */
  minDurationMs?: number;
  /** False turns the comparison off. */
  keepBaseline?: boolean;
}

const BASELINE_PREFIX = "commit-profiler.baseline";
const MIN_SAMPLE_SIZE = 6;

const logger = createDevLogger("CommitProfiler");

/**
 * An observer for React's `<Profiler>`: writes one log line for each window of commits, so that a
 * control which became slow to type in shows up.
 */
export function createCommitProfiler(
  scope: string,
  { sampleSize = 20, minDurationMs = 0, keepBaseline = true }: CommitProfilerOptions = {},
): ProfilerOnRenderCallback {
  const windowSize = Math.max(MIN_SAMPLE_SIZE, sampleSize);
  const storedBaseline = declareBaseline(scope);
  // Read once, when the observer is made; after that the variable is what windows are compared
  // with. Null means that the next full window is captured.
  let baseline = keepBaseline ? storedBaseline.read() : null;
  let actualDurations: number[] = [];
  let baseDurations: number[] = [];

  const compareWithBaseline = (avgMs: number) => {
    if (!keepBaseline) {
      return {};
    }
    if (!baseline) {
      // The length is still that of the full window here, because the lists are emptied only after
      // the log line was written.
      baseline = { avgMs, sampleSize: actualDurations.length, createdAt: Date.now() };
      storedBaseline.write(baseline);
      return {
        baseline: { mode: "captured", avgMs: round(avgMs, 2), sampleSize: baseline.sampleSize },
      };
    }
    // Positive when commits became slower: 3 ms against a baseline of 1.5 gives a delta of 1.5 and
    // 100 percent. The lower bound of 0.001 keeps the divisor above zero.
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
    // A commit of 0 ms is dropped even when the minimum is 0, so it neither fills the window nor
    // lowers the average.
    if (!actualDuration || actualDuration < minDurationMs) {
      return;
    }
    actualDurations.push(actualDuration);
    if (baseDuration) {
      baseDurations.push(baseDuration);
    }
    if (actualDurations.length < windowSize) {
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
      startTimeMs: startTime,
      commitTimeMs: commitTime,
      ...compareWithBaseline(avgMs),
    });
    // New lists start the next window, so windows never overlap and a commit counts in one of them
    // only.
    actualDurations = [];
    baseDurations = [];
  };
}

function declareBaseline(scope: string) {
  return storedRecord<ProfilerBaseline | null>({
    key: `${BASELINE_PREFIX}:${scope}`,
    storage: "session",
    parse: parseBaseline,
  });
}

function parseBaseline(stored: unknown): ProfilerBaseline | null {
  const record = stored as Partial<ProfilerBaseline> | null;
  // Missing or non-numeric fields become NaN, which is refused below just as 0 is. The result is
  // then null, and a new baseline is captured.
  const avgMs = Number(record?.avgMs);
  const sampleSize = Number(record?.sampleSize);
  return avgMs && sampleSize
    ? { avgMs, sampleSize, createdAt: Number(record?.createdAt) || Date.now() }
    : null;
}

function average(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length;
}

function percentile95(values: readonly number[]): number {
  // Sorts a copy, so the caller's list keeps its order. Six values give index floor(5 * 0.95) = 4,
  // the second largest, so one slow commit shows in the maximum but not here.
  const sorted = values.toSorted((left, right) => left - right);
  return sorted[Math.floor((sorted.length - 1) * 0.95)] ?? 0;
}

function round(value: number, decimals: number): number {
  const factor = 10 ** decimals;
  return Math.round(value * factor) / factor;
}
