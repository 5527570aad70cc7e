import {
  needsProcessing,
  treatmentOf,
  type VoiceCaptureSettings,
} from "../settings/captureSettings";
import {
  type AudioProcessing,
  type AudioProcessingHandle,
  createProcessedAudioTrack,
  disposeAudioProcessing,
} from "./processing/processedAudioTrack";
import { cancelsEcho } from "./microphoneConstraints";
import { captureWithFallback, type MicrophoneStream, stopStreamTracks } from "./microphoneStream";
import type { NoiseEngine } from "./noiseEngine";
import {
  type DegradedReason,
  getVoiceNoiseSuppressionRuntimePlan,
  type NoiseSuppressionRuntimePlan,
  resolveSonveilCapabilities,
  resolveVoiceNoiseSuppressionRequestedMode,
} from "./noiseSuppressionPlan";
import {
  buildVoiceNoiseSuppressionRuntimeState,
  type NoiseSuppressionRuntimeState,
} from "./noiseSuppressionRuntime";
import { supportsAudioContext, supportsAudioWorklet } from "../session/sound/voiceAudioContext";
import type { VoiceAudioContext } from "../session/sound/voiceAudioContext";

/** How the gain follows the voice. */
const VOICE_ACTIVITY = { vadHoldMs: 200, vadAttackMs: 8, vadReleaseMs: 120 };

/** What a capture needs to know of the voice session that it is for. */
export interface CaptureSession {
  readonly audio: Pick<VoiceAudioContext, "ensureAudioContext" | "resumeAudioContext">;
  isMuted(): boolean;
  /** Everything that the loudspeakers play now, shared screens included. */
  farEndTracks(): MediaStreamTrack[];
}

export interface MicrophoneCapture extends MicrophoneStream {
  /** What to publish: the processed track or the raw one; null when there is no microphone. */
  track: MediaStreamTrack | null;
  rawTrack: MediaStreamTrack | null;
  noiseRuntime: NoiseSuppressionRuntimeState;
  /** The graph behind the track; null behind a raw one. */
  processing: AudioProcessing | null;
}

/**
 * Captures the microphone and treats its sound as well as this platform can: with the denoiser, with
 * the graph alone, by the browser's own means, or not at all. Fails only without any microphone.
 */
export async function captureMicrophone(
  session: CaptureSession,
  settings: VoiceCaptureSettings,
  isWanted: () => boolean,
): Promise<MicrophoneCapture> {
  // Missing on pages that the browser holds for insecure.
  if (!(navigator.mediaDevices as MediaDevices | undefined)?.getUserMedia) {
    throw new DOMException("Media capture is not available", "NotSupportedError");
  }
  const { plan, missing } = planCapture(settings);
  const { enableNs, preferRnnoise, noiseEngine } = plan;

  const outcome = (
    from: MicrophoneStream,
    engine: NoiseEngine,
    reason: DegradedReason | null = null,
    graph: AudioProcessingHandle | null = null,
  ): MicrophoneCapture => {
    const rawTrack = from.stream.getAudioTracks()[0] ?? null;
    const isShort = plan.requestedMode === "sonveil" && engine !== "rnnoise-ai";
    return {
      ...from,
      track: graph?.track ?? rawTrack,
      rawTrack,
      noiseRuntime: buildVoiceNoiseSuppressionRuntimeState({
        requestedMode: plan.requestedMode,
        engine,
        degradedReason: reason ?? (isShort ? missing : null),
        fallbackUsed: from.usedFallback,
      }),
      processing: graph?.processing ?? null,
    };
  };
  const capture = async (noiseSuppression: boolean): Promise<MicrophoneStream> => {
    const treatment = { noiseSuppression, echoCancellation: settings.echoCancellation };
    const captured = await captureWithFallback(settings, treatment, isWanted);
    for (const track of captured.stream.getAudioTracks()) {
      track.enabled = !session.isMuted();
    }
    return captured;
  };
  /** With the browser's noise suppression, in place of what the graph would have done. */
  const captureAgain = async (discarded: MicrophoneStream): Promise<MicrophoneStream> => {
    stopStreamTracks(discarded.stream);
    // The graph of a session that has ended fails, too: who has left is not asked once more.
    return isWanted() ? capture(enableNs) : discarded;
  };

  const first = await capture(plan.withBrowserNs);
  const [microphone] = first.stream.getAudioTracks();
  if (!microphone) {
    return outcome(first, noiseEngine, "capture-track-missing");
  }
  const isProcessed = needsProcessing(settings) || needsOwnCanceller(settings, microphone);
  // Who left while the browser asked for the microphone needs no audio context any more.
  if (!isProcessed || !isWanted()) {
    return outcome(first, noiseEngine);
  }

  const context = session.audio.ensureAudioContext();
  if (!context || !(await session.audio.resumeAudioContext(context))) {
    return preferRnnoise
      ? outcome(await captureAgain(first), "browser", "audio-context-unavailable")
      : outcome(first, noiseEngine, enableNs ? "audio-context-unavailable" : null);
  }
  const build = (stream: MediaStream, attemptRnnoise: boolean) =>
    buildGraph(session, settings, { ...plan, preferRnnoise: attemptRnnoise }, context, stream);
  const graph = await build(first.stream, preferRnnoise).catch(() => null);
  if (!graph) {
    // Firefox lets no microphone of another sample rate into an audio context.
    return outcome(await captureAgain(first), enableNs ? "browser" : "off");
  }
  const { rnnoiseActive } = graph.processing;
  if (!preferRnnoise || rnnoiseActive) {
    const withoutDenoiser = enableNs ? "local" : "off";
    return outcome(first, rnnoiseActive ? noiseEngine : withoutDenoiser, null, graph);
  }

  disposeAudioProcessing(graph.processing);
  const second = await captureAgain(first);
  const canProcess = second.stream.getAudioTracks().length > 0 && context.state === "running";
  return outcome(
    second,
    "browser",
    "rnnoise-unavailable",
    canProcess ? await build(second.stream, false) : null,
  );
}

/** Releases what nobody will publish. The session keeps its audio context. */
export function discardCapture(capture: MicrophoneCapture): void {
  stopStreamTracks(capture.stream);
  disposeAudioProcessing(capture.processing);
}

/** The browser's canceller knows the loudspeakers' delay and copes with two voices at once; ours does not. */
function needsOwnCanceller(settings: VoiceCaptureSettings, microphone: MediaStreamTrack): boolean {
  return settings.echoCancellation && !cancelsEcho(microphone);
}

function planCapture(settings: VoiceCaptureSettings): {
  plan: NoiseSuppressionRuntimePlan;
  /** What the platform lacks for the full mode. */
  missing: DegradedReason | null;
} {
  const request = {
    enabled: settings.noiseSuppression,
    profile: settings.noiseSuppressionProfile,
  };
  const requestedMode = resolveVoiceNoiseSuppressionRequestedMode(request);
  const { supportsRnnoise, degradedReason } = resolveSonveilCapabilities({
    requestedMode,
    supportsAudioContext: supportsAudioContext(),
    supportsAudioWorklet: supportsAudioWorklet(),
  });
  const plan = getVoiceNoiseSuppressionRuntimePlan({
    ...request,
    requestedMode,
    tuningMode: settings.audioTuningMode,
    custom: settings.sonveil,
    supportsRnnoise,
  });
  return { plan, missing: degradedReason };
}

/** Stops the capture when it fails. */
function buildGraph(
  session: CaptureSession,
  settings: VoiceCaptureSettings,
  plan: NoiseSuppressionRuntimePlan,
  ctx: AudioContext,
  stream: MediaStream,
): Promise<AudioProcessingHandle> {
  return createProcessedAudioTrack({
    ...plan.nsProfileConfig,
    ctx,
    stream,
    micGain: settings.micGain,
    enableNoiseSuppression: plan.enableNs,
    noiseSuppressionRequestedMode: plan.requestedMode,
    attemptRnnoise: plan.preferRnnoise,
    limitAudio: treatmentOf(settings) === "limited gain",
    enableVad: plan.enableNs,
    ...VOICE_ACTIVITY,
    enableAec: stream.getAudioTracks().some((track) => needsOwnCanceller(settings, track)),
    farEndTracks: session.farEndTracks(),
  });
}
