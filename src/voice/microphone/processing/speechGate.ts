import { clamp, computeRms } from "../../../worklets/signal";
import { steadyInterval } from "../steadyInterval";

export interface SpeechGateSettings {
  /** From this level on sound counts as speech. */
  thresholdDb?: number;
  /** The gain between words. */
  floor?: number;
  attackMs?: number;
  releaseMs?: number;
  pollMs?: number;
}

interface SpeechGate {
  node: AudioNode;
  dispose: () => void;
}

const WINDOW = 512;
/** Smooths the steps of the timer, in seconds. */
const STEP_SMOOTHING = 0.015;

/** Turns the sound down while nobody speaks. */
export function createSpeechGate(
  ctx: BaseAudioContext,
  inputNode: AudioNode,
  {
    thresholdDb = -48,
    floor = 0.05,
    attackMs = 14,
    releaseMs = 160,
    pollMs = 30,
  }: SpeechGateSettings = {},
): SpeechGate {
  const analyser = new AnalyserNode(ctx, { fftSize: WINDOW, smoothingTimeConstant: 0.45 });
  const gate = new GainNode(ctx, { gain: 1 });
  inputNode.connect(analyser);
  inputNode.connect(gate);

  const threshold = dbToLinear(thresholdDb);
  const floorGain = clamp(floor, 0, 0.9);
  const tickMs = Math.max(10, Math.round(pollMs) || 30);
  const attack = timeToAlpha(attackMs, tickMs);
  const release = timeToAlpha(releaseMs, tickMs);
  const samples = new Float32Array(WINDOW);
  let gain = 1;
  const stopTicking = steadyInterval(() => {
    analyser.getFloatTimeDomainData(samples);
    const target = computeRms(samples) >= threshold ? 1 : floorGain;
    gain = target + (gain - target) * (target > gain ? attack : release);
    gate.gain.setTargetAtTime(gain, ctx.currentTime, STEP_SMOOTHING);
  }, tickMs);

  return {
    node: gate,
    dispose() {
      stopTicking();
      inputNode.disconnect(analyser);
      analyser.disconnect();
    },
  };
}

function dbToLinear(db: number): number {
  return 10 ** (db / 20);
}

/** The share of the old value that one step keeps. */
function timeToAlpha(timeMs: number, stepMs: number): number {
  return Math.exp(-Math.max(1, stepMs || 0) / Math.max(1, timeMs || 0));
}
