import type { Clock } from "../../core/clock";
import type { VoiceCaptureSettings } from "../settings/captureSettings";
import type { CaptureSession } from "./microphoneCapture";
import type { NoiseSuppressionRuntimeState } from "./noiseSuppressionRuntime";
import type { SonveilReporter } from "./sonveilReport";
import type { Produce } from "../pictures/videoPublishing";

/** What the microphone needs of the media client's producer. */
export interface MicrophoneProducer {
  readonly id: string;
  readonly paused: boolean;
  readonly track: MediaStreamTrack | null;
  readonly rtpSender?: RTCRtpSender;
  close(): void;
  pause(): void;
  resume(): void;
  replaceTrack(options: { track: MediaStreamTrack }): Promise<void>;
}

/** The voice session that the microphone is for: a guild's room or a call. */
export interface MicrophoneSession<P extends MicrophoneProducer> extends CaptureSession {
  readonly clock: Pick<Clock, "after">;
  /** As they are now. */
  settings(): VoiceCaptureSettings;
  /** Asked after every step that waits: whether the session is still the one of this call. */
  holdSession(): () => boolean;
  isConnected(): boolean;
  /** Null without a sending transport. */
  produce(): Produce<P> | null;

  /** Where the session keeps the published microphone. */
  readonly slot: {
    get(): P | null;
    put(producer: P): void;
    /** Ends the producer with its track. */
    close(): void;
  };
  /** Tells the voice server; nobody waits for its answer. */
  sendPaused(producerId: string, isPaused: boolean): Promise<unknown>;

  /** Another microphone is heard from now on; the stream is as captured. */
  onPublished(stream: MediaStream): void;
  onNoiseRuntime(runtime: NoiseSuppressionRuntimeState): void;
  /** No microphone could be had, or no other one: then the old one goes on. */
  onFailure(error: unknown): void;
  /** The microphone was unplugged or taken away. */
  onLost(): void;
  /** The chosen microphone is gone: choose the system's, and say so. */
  onInputLost(): void;
  /** Whatever was said about the microphone is over. */
  onInputFine(): void;
  readonly telemetry: SonveilReporter;
}
