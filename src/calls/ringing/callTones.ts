/*
 * Gives the sound for an unanswered call as an object that can be stopped. An incoming call takes
 * the ringtone if there is one; otherwise a short sequence of tones is repeated by the page's
 * clock.
 */
import { pageClock } from "../../core/clock";
import { playSequence } from "../../core/toneSequence";
import { createRingtone } from "../../voice/session/sound/ringtone";
import type { Ringtone } from "../../voice/session/sound/ringtone";

const PATTERNS = {
  outgoing: { frequencies: [440, 660], everyMs: 1700 },
  incoming: { frequencies: [520, 660, 520], everyMs: 2400 },
};

/** What one hears of a call that is not answered yet. */
export function createCallTone(mode: keyof typeof PATTERNS): Ringtone | null {
  return (mode === "incoming" ? createRingtone() : null) ?? createTonePattern(mode);
}

function createTonePattern(mode: keyof typeof PATTERNS): Ringtone {
  const { frequencies, everyMs } = PATTERNS[mode];
  const tones = frequencies.map((frequency) => ({
    frequency,
    duration: 0.22,
    volume: 0.16,
    gap: 0.08,
  }));
  // The first round sounds at once; the clock adds the next after everyMs, 1700 for an outgoing
  // call.
  let silence = playSequence(tones);
  const endRepeating = pageClock.every(everyMs, () => {
    silence = playSequence(tones);
  });
  return {
    stop() {
      // The repetition ends first, then the round that was started last is silenced, which is why
      // silence is replaced in every round.
      endRepeating();
      silence();
    },
  };
}
