import { isWithin } from "../../core/clock";
import { rootMeanSquare } from "../../voice/session/people/loudness";
import type { Loudness } from "../../voice/session/people/loudness";

const SPEECH = 0.035;
const HOLD_MS = 220;

/** A few people who have called each other: whoever makes a sound speaks. */
export function createCallLoudness(): Loudness {
  let lastSpokeAt = -Infinity;
  return {
    isSpeaking(samples, now) {
      if (rootMeanSquare(samples) > SPEECH) lastSpokeAt = now;
      return isWithin(HOLD_MS, lastSpokeAt, now);
    },
  };
}
