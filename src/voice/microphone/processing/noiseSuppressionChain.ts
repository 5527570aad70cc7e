/*
 * Builds the filters and the speech gate of noise suppression onto the end of an existing audio
 * graph. Each builder takes the current end, appends its nodes to the caller's list and returns
 * the new end, so the calls can be strung together. The dynamics settings of a mode are only
 * handed back, which leaves the caller free to put other nodes before the compressor and the
 * limiter. Whatever needs more than a disconnect goes into the caller's list of cleanups.
 */
import { createSpeechGate, type SpeechGateSettings } from "./speechGate";

export type NoiseSuppressionPipelineMode = "off" | "basic" | "sonveil";

interface NoiseSuppressionChain {
  /** The new end of the chain. */
  current: AudioNode;
  compressorOptions: DynamicsCompressorOptions;
  limiterOptions: DynamicsCompressorOptions;
}

interface ModeTuning {
  peaking: BiquadFilterOptions;
  highShelf: BiquadFilterOptions;
  gate: SpeechGateSettings;
  compressorOptions: DynamicsCompressorOptions;
  limiterOptions: DynamicsCompressorOptions;
}

/** The hum of the mains, and what lies below and above a voice. */
const PRE_CONDITION: BiquadFilterOptions[] = [
  { type: "notch", frequency: 50, Q: 7 },
  { type: "notch", frequency: 60, Q: 7 },
  { type: "highpass", frequency: 130, Q: 0.85 },
  { type: "lowpass", frequency: 7900, Q: 0.8 },
];

/**
 * The gate closes below -48 dB, an amplitude of about 0.004, and then lets 0.05 of the sound
 * through, about -26 dB.
 */
const BASIC: ModeTuning = {
  peaking: { frequency: 2150, Q: 0.92, gain: 1.35 },
  highShelf: { frequency: 6200, gain: -1.2 },
  gate: { thresholdDb: -48, floor: 0.05, attackMs: 14, releaseMs: 160, pollMs: 30 },
  compressorOptions: { threshold: -23, knee: 10, ratio: 3.4, attack: 0.003, release: 0.14 },
  limiterOptions: { threshold: -7, knee: 0, ratio: 12, attack: 0.002, release: 0.09 },
};

/**
 * Lifts the voice more and compresses harder than the basic tuning. Its gate closes at a higher
 * level, -43 dB, but leaves more sound when closed: 0.12, about -18 dB.
 */
const SONVEIL: ModeTuning = {
  peaking: { frequency: 2300, Q: 0.9, gain: 2.2 },
  highShelf: { frequency: 6400, gain: -2 },
  gate: { thresholdDb: -43, floor: 0.12, attackMs: 18, releaseMs: 95, pollMs: 22 },
  compressorOptions: { threshold: -26, knee: 12, ratio: 4.5, attack: 0.002, release: 0.12 },
  limiterOptions: { threshold: -8, knee: 0, ratio: 14, attack: 0.001, release: 0.08 },
};

/** The full mode is worth its name only with the denoiser. */
export function resolveVoiceNoiseSuppressionPipelineMode({
  enableNoiseSuppression = false,
  requestedMode = "basic",
  rnnoiseActive = false,
}: {
  enableNoiseSuppression?: boolean;
  requestedMode?: string;
  rnnoiseActive?: boolean;
} = {}): NoiseSuppressionPipelineMode {
  if (!enableNoiseSuppression) {
    return "off";
  }
  // "basic" is also the answer when "sonveil" was asked for but the denoiser does not run.
  return requestedMode === "sonveil" && rnnoiseActive ? "sonveil" : "basic";
}

/**
 * Connecting and recording belong together: a node missing from the list would not be released
 * with the graph.
 */
export function connectProcessingNode<T extends AudioNode>(
  current: AudioNode,
  node: T,
  nodes: AudioNode[],
): T {
  current.connect(node);
  nodes.push(node);
  return node;
}

export function buildNoiseSuppressionPreConditionChain(
  ctx: BaseAudioContext,
  current: AudioNode,
  nodes: AudioNode[],
): AudioNode {
  // Each filter is fed by the one before it, so the lowpass ends up as the returned end.
  return PRE_CONDITION.reduce(
    (end, options) => connectProcessingNode(end, new BiquadFilterNode(ctx, options), nodes),
    current,
  );
}

export function buildBasicNoiseSuppressionChain(
  ctx: BaseAudioContext,
  current: AudioNode,
  nodes: AudioNode[],
  cleanupFns: (() => void)[],
): NoiseSuppressionChain {
  return buildModeChain(BASIC, ctx, current, nodes, cleanupFns);
}

export function buildSonveilNoiseSuppressionChain(
  ctx: BaseAudioContext,
  current: AudioNode,
  nodes: AudioNode[],
  cleanupFns: (() => void)[],
): NoiseSuppressionChain {
  return buildModeChain(SONVEIL, ctx, current, nodes, cleanupFns);
}

function buildModeChain(
  { peaking, highShelf, gate, compressorOptions, limiterOptions }: ModeTuning,
  ctx: BaseAudioContext,
  current: AudioNode,
  nodes: AudioNode[],
  cleanupFns: (() => void)[],
): NoiseSuppressionChain {
  const peak = new BiquadFilterNode(ctx, { ...peaking, type: "peaking" });
  const shelf = new BiquadFilterNode(ctx, { ...highShelf, type: "highshelf" });
  connectProcessingNode(current, peak, nodes);
  connectProcessingNode(peak, shelf, nodes);
  // The gate connects itself to the shelf, so its node is only recorded here. Its timer and its
  // analyser are not in the list of nodes, which is why its dispose function must go into the
  // cleanups.
  const speechGate = createSpeechGate(ctx, shelf, gate);
  nodes.push(speechGate.node);
  cleanupFns.push(speechGate.dispose);
  return { current: speechGate.node, compressorOptions, limiterOptions };
}
