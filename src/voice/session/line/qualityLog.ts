/*
 * Thins out what would otherwise be a log line per sample. addSample remembers the last verdict
 * and when it last warned, while addPoll gathers durations and writes them as one summary; the two
 * share nothing but the clock.
 */
import type { VoiceQualityStats } from "../../callHud";
import { voiceRtcLogger } from "../roomLog";
import type { Clock } from "../../../core/clock";

const REPEAT_MS = 60_000;
const PROFILE_POLLS = 12;
const PROFILE_MS = 60_000;

/** Keeps the log short: a connection that stays as it is says so once, a poor one every minute. */
export function qualityLog({ now }: Pick<Clock, "now">) {
  // Null until the first sample: a poor one is then logged at once, a good one says nothing.
  let wasPoor: boolean | null = null;
  let loggedAt = 0;
  let polls: number[] = [];
  let profiledAt = now();

  return {
    addSample(isPoor: boolean, stats: VoiceQualityStats): void {
      const hasRecovered = wasPoor === true && !isPoor;
      // Must be worked out before wasPoor is overwritten. Poor samples at 0, 30 and 60 seconds
      // give two warnings, the first and the third.
      const isDue = wasPoor !== isPoor || now() - loggedAt >= REPEAT_MS;
      wasPoor = isPoor;
      if (hasRecovered) voiceRtcLogger.info("connection recovered", stats);
      if (!isPoor || !isDue) return;
      loggedAt = now();
      voiceRtcLogger.warn("poor connection", stats);
    },
    /** The next session starts afresh. */
    forgetQuality: () => void (wasPoor = null),
    /** What it costs to ask. */
    addPoll(durationMs: number): void {
      polls.push(durationMs);
      const windowMs = now() - profiledAt;
      // The window closes with the twelfth poll or with the first poll after a minute. No timer
      // runs, so there is at least one duration to divide by.
      if (polls.length < PROFILE_POLLS && windowMs < PROFILE_MS) return;
      const total = polls.reduce((sum, duration) => sum + duration, 0);
      voiceRtcLogger.debug("quality poll profile", {
        samples: polls.length,
        avgMs: inHundredths(total / polls.length),
        maxMs: inHundredths(Math.max(...polls)),
        windowMs,
      });
      polls = [];
      profiledAt = now();
    },
  };
}

/**
 * 12.3456 becomes 12.35.
 */
function inHundredths(value: number): number {
  return Math.round(value * 100) / 100;
}
