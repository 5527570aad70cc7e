import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { whenChanged } from "../../core/whenChanged";
import { rootMeanSquare } from "../../voice/session/people/loudness";
import { createVoiceAudioContext } from "../../voice/session/sound/voiceAudioContext";
import type { VoiceStore } from "../../voice/VoiceProvider";
import { openDevice } from "./openDevice";

const MIC_LEVEL_COMMIT_INTERVAL_MS = 80;
/** A jump as large as this shows at once. */
const MIC_LEVEL_JUMP = 0.08;
const SAMPLES = 512;

export interface MicrophoneCheck {
  /** From the press on: also while the browser still asks for permission. */
  readonly isRunning: boolean;
  /** 0 to 1. */
  readonly level: number;
  readonly error: string | null;
  readonly toggle: () => void;
  readonly stop: () => void;
  /** Moves a running check to the microphone that is chosen now, until the result is called. */
  readonly start: () => () => void;
}

/** How loud the chosen microphone is, before anything is done to its sound. */
export function createMicrophoneCheck(
  voice: VoiceStore,
  { now, nextFrame }: Pick<Clock, "now" | "nextFrame"> = pageClock,
): StoreApi<MicrophoneCheck> {
  return createStore<MicrophoneCheck>((set, get) => {
    let running = new AbortController();

    function measure(stream: MediaStream, { signal }: AbortController): void {
      const audio = createVoiceAudioContext();
      signal.addEventListener("abort", () => audio.closeAudioContext());
      const context = audio.ensureAudioContext();
      if (!context) throw new Error("There is no way to measure sound here.");
      const analyser = new AnalyserNode(context, { fftSize: SAMPLES });
      context.createMediaStreamSource(stream).connect(analyser);
      const samples = new Uint8Array(SAMPLES);
      let shownAt = 0;

      function step(): void {
        if (signal.aborted) return;
        analyser.getByteTimeDomainData(samples);
        const level = Math.min(1, 3 * rootMeanSquare(samples));
        const isJump = Math.abs(level - get().level) >= MIC_LEVEL_JUMP;
        if (isJump || now() - shownAt >= MIC_LEVEL_COMMIT_INTERVAL_MS) {
          shownAt = now();
          set({ level });
        }
        nextFrame(step);
      }
      step();
    }

    async function run(): Promise<void> {
      running.abort();
      const own = (running = new AbortController());
      set({ isRunning: true, level: 0, error: null });
      const { audioInputId, refreshAudioDevices } = voice.getState();
      try {
        const stream = await openDevice("audio", audioInputId, own.signal);
        if (!stream) return;
        // The browser names the devices from now on.
        void refreshAudioDevices();
        measure(stream, own);
      } catch {
        if (own.signal.aborted) return;
        own.abort();
        set({ isRunning: false, level: 0, error: "Нет доступа к микрофону" });
      }
    }

    function stop(): void {
      running.abort();
      set({ isRunning: false, level: 0, error: null });
    }

    return {
      isRunning: false,
      level: 0,
      error: null,
      toggle: () => (get().isRunning ? stop() : void run()),
      stop,
      start() {
        const end = whenChanged(
          [voice],
          () => [voice.getState().audioInputId],
          () => {
            if (get().isRunning) void run();
          },
        );
        return () => {
          end();
          stop();
        };
      },
    };
  });
}
