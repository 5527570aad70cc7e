import {
  buildVoiceAudioCaptureSignature,
  needsProcessing,
  treatmentOf,
  type VoiceCaptureSettings,
} from "../settings/captureSettings";
import { closeVoiceProducerSafely } from "../session/sending/closeProducer";
import { deviceQuestion } from "../session/sending/deviceQuestion";
import { isChosenDeviceGone } from "../session/sending/mediaErrorMessage";
import { preloadProcessors } from "./processing/processorNodes";
import { captureMicrophone, discardCapture, type MicrophoneCapture } from "./microphoneCapture";
import type { MicrophoneProducer, MicrophoneSession } from "./microphoneSession";
import { getVoiceOpusCodecOptions } from "./opusOptions";
import { tuneAudioProducerSender } from "../session/sending/senderTuning";
import { createSingleFlight } from "../session/joining/singleFlight";
import { whenTrackEnds } from "../session/sending/trackEnd";
import { reportSonveil } from "./sonveilReport";

/**
 * What the voice server is told to hold back doesn't reach the others' decoders. They go on from what they heard last,
 * so they have to hear the voice end, or it comes back with a loud crack. After this time the encoder falls silent
 * itself, which spoils the decoders' memory as well.
 */
const VOICE_ENDS_MS = 200;

/**
 * Publishes the microphone of a voice session and keeps it as the settings want it. What goes wrong is
 * told to the session: nothing here fails.
 */
export interface VoiceMicrophone {
  /** Saves time later: to be called as soon as a session is on its way. */
  readonly prepare: () => void;
  /** Publishes it where none is published yet. */
  readonly start: () => Promise<void>;
  /** Captures anew, and publishes where nothing is published. */
  readonly restart: () => Promise<void>;
  /** After any change of the settings, and on connecting: does the least that makes them heard. */
  readonly applySettings: () => Promise<void>;
  /** After any change of the session's mute. */
  readonly applyMute: () => void;
  /** After any change of what the loudspeakers play. */
  readonly applyFarEnd: () => void;
  /** With every end of the session: releases the capture, forgets what is under way. */
  readonly end: () => void;
}

export function createVoiceMicrophone<P extends MicrophoneProducer>(
  session: MicrophoneSession<P>,
): VoiceMicrophone {
  const { slot } = session;
  const starts = createSingleFlight<void>();
  const restarts = createSingleFlight<void>();
  const ask = deviceQuestion(discardCapture);
  /** Behind the published track. */
  let current: MicrophoneCapture | null = null;
  /** On its way to the others, who may hear it before the service has answered. */
  let underWay: MicrophoneCapture | null = null;
  /**
   * The settings of the last capture, noted when it began: what changes while it is under way leads
   * to one more. Null until the session asks for a microphone.
   */
  let applied: VoiceCaptureSettings | null = null;
  /** As the voice server knows it; null when that isn't known. */
  let isPaused: boolean | null = false;
  let forgetToTell = (): void => {};

  /** Whoever leaves while this waits leaves neither a capture nor a producer behind. */
  async function publishCapture(
    isSessionActive: () => boolean,
    publish: (track: MediaStreamTrack) => Promise<P>,
  ): Promise<void> {
    const capture = await ask(isSessionActive, () => {
      applied = session.settings();
      return captureMicrophone(session, applied, isSessionActive);
    });
    if (!capture) return;
    try {
      if (!capture.track) {
        session.onFailure(null);
        return;
      }
      underWay = capture;
      enableTracks();
      const producer = await publish(capture.track);
      if (isSessionActive()) {
        commit(producer, capture);
      } else {
        close(producer);
      }
    } finally {
      if (capture === underWay) {
        underWay = null;
      }
      if (capture !== current) {
        discardCapture(capture);
      }
    }
    bindVoiceRawTrackEnded(capture);
  }

  async function start(): Promise<void> {
    const produce = session.produce();
    if (!produce || slot.get()) {
      return;
    }
    await starts.run(async () => {
      const isSessionActive = session.holdSession();
      release();
      try {
        await publishCapture(isSessionActive, (track) =>
          produce({
            track,
            appData: { mediaTag: "audio" },
            codecOptions: getVoiceOpusCodecOptions(),
          }),
        );
      } catch (error) {
        if (isSessionActive()) {
          session.onFailure(error);
        }
      }
    });
  }

  async function replaceTrack(producer: P, isSessionActive: () => boolean): Promise<void> {
    let isRefused = false;
    try {
      await publishCapture(isSessionActive, async (track) => {
        isRefused = true;
        await producer.replaceTrack({ track });
        isRefused = false;
        return producer;
      });
    } catch (error) {
      if (isRefused) {
        close(producer);
      }
      if (isSessionActive()) {
        await (isRefused ? start() : session.onFailure(error));
      }
    }
  }

  async function restart(): Promise<void> {
    if (!canRestart()) {
      return;
    }
    await restarts.run(async () => {
      const isSessionActive = session.holdSession();
      do {
        const producer = slot.get();
        await (producer ? replaceTrack(producer, isSessionActive) : start());
      } while (isSessionActive() && canRestart() && !applyInPlace());
    });
  }

  async function applySettings(): Promise<void> {
    // A restart looks at its end whether something has changed meanwhile; a start does not.
    await starts.running;
    await (restarts.running ?? (applyInPlace() ? undefined : restart()));
  }

  function canRestart(): boolean {
    return session.isConnected() && session.produce() !== null;
  }

  /** Sets what can be set on a running capture. False when the settings want another one. */
  function applyInPlace(): boolean {
    if (!applied) {
      return true;
    }
    const wanted = session.settings();
    const hasItsStages = current?.processing || !needsProcessing(wanted);
    if (current && hasItsStages && treatmentOf(wanted) === treatmentOf(applied)) {
      if (current.processing) {
        current.processing.gain.gain.value = wanted.micGain;
      }
      applied = { ...applied, micGain: wanted.micGain };
    }
    return buildVoiceAudioCaptureSignature(wanted) === buildVoiceAudioCaptureSignature(applied);
  }

  function commit(producer: P, capture: MicrophoneCapture): void {
    release();
    current = capture;
    if (slot.get() !== producer) {
      slot.put(producer);
      void tuneAudioProducerSender(producer);
      isPaused = false;
      // The media client pauses what was captured shut, even if it has been opened since.
      if (session.isMuted() || producer.paused) {
        applyMute();
      }
      // Nobody has heard anything of it yet.
      tellMute();
    }
    session.onNoiseRuntime(capture.noiseRuntime);
    reportSonveil(session.telemetry, capture);
    // Either may have changed while the capture was under way.
    applyFarEnd();
    enableTracks();
    session.onPublished(capture.stream);
    applyVoiceAudioInputFallback(capture);
  }

  /** A microphone ends by itself when it is unplugged or taken away. */
  function bindVoiceRawTrackEnded(capture: MicrophoneCapture): void {
    whenTrackEnds(capture.rawTrack, () => {
      if (capture === current) {
        slot.close();
        release();
        session.onLost();
      }
    });
  }

  /** A chosen microphone that is gone is given up; a refusal of another kind says nothing of it. */
  function applyVoiceAudioInputFallback(capture: MicrophoneCapture): void {
    if (capture.usedFallback && isChosenDeviceGone(capture.fallbackError)) {
      session.onInputLost();
      // This capture has found the system's microphone already.
      applied = applied && { ...applied, audioInputId: "" };
    } else {
      session.onInputFine();
    }
  }

  function release(): void {
    if (current) {
      discardCapture(current);
      current = null;
    }
  }

  /** The slot may hold the microphone of a later session by now. */
  function close(producer: P): void {
    if (slot.get() === producer) {
      slot.close();
    } else {
      closeVoiceProducerSafely(producer);
    }
  }

  function enableTracks(): void {
    for (const capture of [current, underWay]) {
      for (const track of capture?.stream.getAudioTracks() ?? []) {
        track.enabled = !session.isMuted();
      }
    }
  }

  function applyMute(): void {
    forgetToTell();
    if (session.isMuted()) {
      slot.get()?.pause();
      forgetToTell = session.clock.after(VOICE_ENDS_MS, tellMute);
    } else {
      slot.get()?.resume();
      tellMute();
    }
    enableTracks();
  }

  function tellMute({ isRepeated = false } = {}): void {
    const producer = slot.get();
    if (!producer || isPaused === session.isMuted()) {
      return;
    }
    isPaused = session.isMuted();
    session.sendPaused(producer.id, isPaused).catch(() => {
      // It may go on holding back somebody who speaks.
      isPaused = null;
      if (!isRepeated) tellMute({ isRepeated: true });
    });
  }

  function applyFarEnd(): void {
    current?.processing?.syncFarEndTracks(session.farEndTracks());
  }

  return {
    prepare() {
      const context = needsProcessing(session.settings()) && session.audio.ensureAudioContext();
      if (context) {
        preloadProcessors(context);
      }
    },
    start,
    restart,
    applySettings,
    applyMute,
    applyFarEnd,
    end() {
      starts.forget();
      restarts.forget();
      applied = null;
      forgetToTell();
      release();
    },
  };
}
