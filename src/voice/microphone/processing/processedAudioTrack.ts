/*
 * Builds the audio graph between a captured microphone and the published track, and takes it down
 * again. The processors are started first, because that is asynchronous; the graph is then wired
 * in one go from those that run. Sound passes the echo canceller, the filters, the denoiser, the
 * speech gate, the gain, the compressor and the limiter, and stages that aren't wanted or
 * available are left out. The returned object holds what disposal needs: the nodes, the cleanups
 * and both ends of the graph.
 */
import { stopStreamTracks } from "../microphoneStream";
import { createFarEnd, type FarEnd } from "./farEnd";
import {
  buildBasicNoiseSuppressionChain,
  buildNoiseSuppressionPreConditionChain,
  buildSonveilNoiseSuppressionChain,
  connectProcessingNode,
  resolveVoiceNoiseSuppressionPipelineMode,
  type NoiseSuppressionPipelineMode,
} from "./noiseSuppressionChain";
import { aecSettings, rnnoiseSettings, type AudioProcessingOptions } from "./processingOptions";
import { createAecNode, createRnnoiseNode, releaseNode } from "./processorNodes";

/** The running graph of one microphone. */
export interface AudioProcessing {
  source: MediaStreamAudioSourceNode;
  /** Its factor may be changed while the graph runs. */
  gain: GainNode;
  dest: MediaStreamAudioDestinationNode;
  /** The chain in its order. */
  nodes: AudioNode[];
  cleanupFns: (() => void)[];
  /**
   * May be true in "basic" mode too, since the denoiser is wired in whenever it runs and
   * suppression is on.
   */
  rnnoiseActive: boolean;
  noiseSuppressionPipelineMode: NoiseSuppressionPipelineMode;
  /** Tells the echo canceller what the loudspeakers play now. */
  syncFarEndTracks(tracks: readonly MediaStreamTrack[]): void;
}

export interface AudioProcessingHandle {
  /** What to publish. */
  track: MediaStreamTrack | undefined;
  processing: AudioProcessing;
}

/** The processors that run; a graph does without those that don't. */
interface Processors {
  /**
   * Null when it was not asked for or did not start.
   */
  aec: AudioWorkletNode | null;
  rnnoise: AudioWorkletNode | null;
}

/** Without noise suppression there is only a gain to tame. */
const PLAIN_LIMITER: DynamicsCompressorOptions = {
  threshold: -6,
  knee: 0,
  ratio: 10,
  attack: 0.003,
  release: 0.1,
};

/**
 * Turns a captured microphone into the track that a voice session publishes. A capture whose graph
 * cannot be built is stopped, because nobody could use it any more.
 */
export async function createProcessedAudioTrack(
  options: AudioProcessingOptions,
): Promise<AudioProcessingHandle> {
  const { ctx, enableNoiseSuppression = false } = options;
  const { attemptRnnoise = enableNoiseSuppression, enableAec = false } = options;
  // Both start together, so their waiting times overlap. `attemptRnnoise` alone starts nothing:
  // noise suppression must be enabled as well.
  const [aec, rnnoise] = await Promise.all([
    enableAec ? createAecNode(ctx, aecSettings(options)) : null,
    enableNoiseSuppression && attemptRnnoise
      ? createRnnoiseNode(ctx, rnnoiseSettings(options))
      : null,
  ]);
  // Made outside the try block so that cleanups registered before a failure can still be run.
  const cleanupFns: (() => void)[] = [];
  try {
    return buildGraph(options, { aec, rnnoise }, cleanupFns);
  } catch (error) {
    cleanupFns.forEach((cleanUp) => cleanUp());
    // The processors exist before the graph does, so they are released here even if they were
    // never wired in.
    [aec, rnnoise].forEach((node) => node && releaseNode(node));
    stopStreamTracks(options.stream);
    throw error;
  }
}

/** The captured stream and the audio context stay their owner's. */
export function disposeAudioProcessing(processing: AudioProcessing | null): void {
  if (!processing) {
    return;
  }
  // The cleanups must come first. The gate's one disconnects its analyser from the shelf by name,
  // and the platform throws if releasing the nodes has already cut that connection.
  processing.cleanupFns.forEach((cleanUp) => cleanUp());
  processing.nodes.forEach(releaseNode);
  // The source is not in the list of nodes, so it is disconnected on its own.
  processing.source.disconnect();
  stopStreamTracks(processing.dest.stream);
}

function buildGraph(
  {
    ctx,
    stream,
    micGain = 1,
    enableNoiseSuppression = false,
    noiseSuppressionRequestedMode: requestedMode,
    limitAudio = false,
    farEndTracks = [],
  }: AudioProcessingOptions,
  { aec, rnnoise }: Processors,
  cleanupFns: (() => void)[],
): AudioProcessingHandle {
  const source = new MediaStreamAudioSourceNode(ctx, { mediaStream: stream });
  const dest = new MediaStreamAudioDestinationNode(ctx);
  const nodes: AudioNode[] = [];
  // The moving end of the chain: each stage connects to it and then takes its place.
  let current: AudioNode = source;
  let farEnd: FarEnd | null = null;
  let limiterOptions = PLAIN_LIMITER;
  let compressorOptions: DynamicsCompressorOptions | null = null;

  if (aec) {
    farEnd = createFarEnd(ctx);
    // Registered before any wiring, so that a failure further down still takes the far end apart.
    cleanupFns.push(farEnd.dispose);
    current = connectProcessingNode(current, aec, nodes);
    // Output 0 of the bus goes into input 1, the second one; the microphone already feeds input 0.
    farEnd.bus.connect(aec, 0, 1);
    nodes.push(farEnd.bus);
    farEnd.sync(farEndTracks);
  }
  // Judged by the denoiser that really runs, not by the wish for one.
  const noiseSuppressionPipelineMode = resolveVoiceNoiseSuppressionPipelineMode({
    enableNoiseSuppression,
    requestedMode,
    rnnoiseActive: rnnoise !== null,
  });
  if (noiseSuppressionPipelineMode !== "off") {
    current = buildNoiseSuppressionPreConditionChain(ctx, current, nodes);
    if (rnnoise) {
      current = connectProcessingNode(current, rnnoise, nodes);
    }
    const buildChain =
      noiseSuppressionPipelineMode === "sonveil"
        ? buildSonveilNoiseSuppressionChain
        : buildBasicNoiseSuppressionChain;
    // Replaces the plain limiter settings with the mode's and supplies the compressor's, which
    // stay null without suppression.
    ({ current, compressorOptions, limiterOptions } = buildChain(ctx, current, nodes, cleanupFns));
  }
  // The gain is present in every graph and sits before the dynamics, so a raised factor is still
  // held by the compressor and the limiter where they exist.
  const gain = connectProcessingNode(current, new GainNode(ctx, { gain: micGain }), nodes);
  current = gain;
  if (compressorOptions) {
    const compressor = new DynamicsCompressorNode(ctx, compressorOptions);
    current = connectProcessingNode(current, compressor, nodes);
  }
  // With suppression off and `limitAudio` false, the gain feeds the destination directly.
  if (limitAudio || enableNoiseSuppression) {
    const limiter = new DynamicsCompressorNode(ctx, limiterOptions);
    current = connectProcessingNode(current, limiter, nodes);
  }
  current.connect(dest);

  return {
    track: dest.stream.getAudioTracks()[0] ?? stream.getAudioTracks()[0],
    processing: {
      source,
      gain,
      dest,
      nodes,
      cleanupFns,
      rnnoiseActive: rnnoise !== null,
      noiseSuppressionPipelineMode,
      // Does nothing when no echo canceller runs.
      syncFarEndTracks: (tracks) => farEnd?.sync(tracks),
    },
  };
}
