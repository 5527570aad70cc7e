import type { AudioProcessingOptions } from "./processingOptions";

export type NoiseSuppressionPipelineMode = "off" | "basic" | "sonveil";

/** The running graph of one microphone. */
export interface AudioProcessing {
  ctx: AudioContext;
  source: MediaStreamAudioSourceNode;
  /** Its factor may be changed while the graph runs. */
  gain: GainNode;
  dest: MediaStreamAudioDestinationNode;
  /** The chain in its order. */
  nodes: AudioNode[];
  cleanupFns: (() => void)[];
  rnnoiseActive: boolean;
  aecActive: boolean;
  noiseSuppressionPipelineMode: NoiseSuppressionPipelineMode;
  /** Tells the echo canceller what the loudspeakers play now. */
  syncFarEndTracks(tracks: readonly MediaStreamTrack[]): void;
}

export interface AudioProcessingHandle {
  /** What to publish. */
  track: MediaStreamTrack | undefined;
  processing: AudioProcessing;
}

/** Turns a captured microphone into the track that a voice session publishes. */
export function createProcessedAudioTrack(
  _options: AudioProcessingOptions,
): Promise<AudioProcessingHandle> {
  return Promise.reject(new Error("Not built yet."));
}

export function disposeAudioProcessing(
  _processing: AudioProcessing | null | undefined,
  _options: { closeContext?: boolean; stopTracks?: boolean } = {},
): void {}
