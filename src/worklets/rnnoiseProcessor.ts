/*
 * Collects microphone samples into frames on the audio thread and plays back the frame finished
 * before. In process, frameBuffer fills while processedFrame is read out; when a frame is full,
 * finishFrame refills processedFrame and, once there is a denoiser, has VoiceGain set vadTarget.
 * The gain then follows that target sample by sample. The constructor starts the asynchronous
 * init, which hands over the denoiser later, while messages on the port reset the state or end the
 * processor.
 */
import {
  audioThread,
  END_MESSAGE,
  typeOfMessage,
  type Blocks,
  type ProcessorOptions,
} from "./audioThread";
import { loadDenoiser, type Denoiser } from "./denoiser";
import { FRAME_RATE, FRAME_SIZE } from "./frame";
import { NOISE_PROFILES, NoiseEnvironment } from "./noiseEnvironment";
import { readRnnoiseSettings, type RnnoiseSettings } from "./rnnoiseSettings";
import { clamp, computeRms } from "./signal";
import { computeSpectralProxies } from "./spectralProxies";
import { VoiceGain } from "./voiceGain";

/**
 * Cleans the microphone with the denoiser, frame by frame, and plays each frame 10 ms later. Until
 * the denoiser is loaded, and when it can't be, the sound passes as it is.
 */
export class RnnoiseProcessor extends audioThread.AudioWorkletProcessor {
  private readonly settings: RnnoiseSettings;
  private readonly environment: NoiseEnvironment;
  private readonly voiceGain: VoiceGain;
  private denoiser: Denoiser | null = null;
  private isRunning = true;

  private readonly frameBuffer = new Float32Array(FRAME_SIZE);
  private readonly processedFrame = new Float32Array(FRAME_SIZE);
  private frameIndex = 0;
  /** The frame's length means that nothing waits to be played. */
  private pendingIndex = FRAME_SIZE;

  private readonly attackAlpha: number;
  private readonly releaseAlpha: number;
  private vadGain = 1;
  private vadTarget = 1;
  private prevOutput = 0;

  // Filled anew for every frame: the audio thread must not wait for a garbage collector.
  private readonly proxies = { lowRatio: 0, highRatio: 0, transientRatio: 0, zcr: 0 };
  private readonly facts = { voice: 1, inRms: 0, outRms: 0, transientRatio: 0 };

  constructor({ processorOptions = {} }: ProcessorOptions = {}) {
    super();
    this.settings = readRnnoiseSettings(processorOptions);
    this.environment = new NoiseEnvironment(this.settings.fixedProfile);
    this.voiceGain = new VoiceGain(this.settings);
    this.attackAlpha = followerAlpha(this.settings.vadAttackMs);
    this.releaseAlpha = followerAlpha(this.settings.vadReleaseMs);
    this.port.onmessage = ({ data }: MessageEvent<unknown>) => {
      switch (typeOfMessage(data)) {
        case "rnnoise-reset":
          this.reset();
          break;
        case END_MESSAGE.type:
          this.isRunning = false;
          this.denoiser = null;
          this.port.close();
          break;
      }
    };
    const { sampleRate } = audioThread;
    if (sampleRate !== FRAME_RATE) {
      this.fail("unsupported-sample-rate", { sampleRate });
    } else if (!this.settings.wasmModule && !this.settings.wasmUrl) {
      this.fail("missing-wasm-url");
    } else {
      // Not awaited, as a constructor can't wait; init catches its own errors, so no rejection is
      // left unhandled.
      void this.init();
    }
  }

  process(inputs: Blocks, outputs: Blocks): boolean {
    const input = inputs[0]?.[0];
    const output = outputs[0];
    const block = output?.[0];
    // Without an input nothing is collected or played, and a half-filled frame waits for the next
    // block.
    if (!input || !output || !block) {
      return this.isRunning;
    }
    const { frameBuffer, processedFrame } = this;
    const { rnnoiseMix, outputSmoothing, vadEnabled } = this.settings;
    for (let index = 0; index < block.length; index++) {
      const sample = input[index]!;
      let out = sample;
      if (this.pendingIndex < FRAME_SIZE) {
        out = processedFrame[this.pendingIndex]! * rnnoiseMix + sample * (1 - rnnoiseMix);
        this.pendingIndex++;
      }
      // The old frame's sample is read above before this one is stored, because finishFrame
      // overwrites processedFrame. A frame may end in the middle of a block.
      frameBuffer[this.frameIndex] = sample;
      this.frameIndex++;
      if (this.frameIndex === FRAME_SIZE) {
        this.finishFrame();
      }
      if (vadEnabled && this.denoiser) {
        // Steps towards 1 or 0 and so settles around the target.
        this.vadGain =
          this.vadTarget > this.vadGain
            ? 1 - this.attackAlpha * (1 - this.vadGain)
            : this.releaseAlpha * this.vadGain;
        out *= this.vadGain;
      }
      // Moves a share of the way to the new sample: at 0.34 a jump from 0 to 1 gives 0.34, then
      // about 0.56. prevOutput lives on between calls, so block edges make no step.
      this.prevOutput += (out - this.prevOutput) * outputSmoothing;
      block[index] = this.prevOutput;
    }
    for (let channel = 1; channel < output.length; channel++) {
      output[channel]!.set(block);
    }
    return this.isRunning;
  }

  private async init(): Promise<void> {
    try {
      const denoiser = await loadDenoiser(this.settings.wasmModule, this.settings.wasmUrl);
      // An end message may come while the denoiser loads; it is then neither kept nor announced.
      if (this.isRunning) {
        this.denoiser = denoiser;
        this.port.postMessage({ type: "rnnoise-ready" });
      }
    } catch (error) {
      this.fail((error instanceof Error && error.message) || "init-failed");
    }
  }

  private fail(reason: string, details: object = {}): void {
    this.port.postMessage({ type: "rnnoise-error", reason, ...details });
  }

  private finishFrame(): void {
    if (this.denoiser) {
      this.runDenoise(this.denoiser);
    } else {
      // The copy gives undenoised sound the same path through processedFrame, so the delay doesn't
      // change when the denoiser arrives.
      this.processedFrame.set(this.frameBuffer);
    }
    this.pendingIndex = 0;
    this.frameIndex = 0;
  }

  private runDenoise(denoiser: Denoiser): void {
    const { frameBuffer, processedFrame, environment, voiceGain, proxies, facts } = this;
    try {
      const probability = Number(denoiser.denoise(frameBuffer, processedFrame));
      // NaN becomes 0 here, since clamp would let it through and it would stay in the running
      // averages of VoiceGain.
      facts.voice = clamp(probability || 0, 0, 1);
    } catch {
      // One lost frame is heard as it came; the next may do again.
      processedFrame.set(frameBuffer);
      // Counts as a sure voice, so that the frame isn't turned down as noise and doesn't alter the
      // noise estimate.
      facts.voice = 1;
    }
    facts.inRms = computeRms(frameBuffer);
    facts.outRms = computeRms(processedFrame);
    computeSpectralProxies(frameBuffer, proxies);
    facts.transientRatio = proxies.transientRatio;
    // Comes before voiceGain.next, which works with the factors of the active profile.
    if (environment.resolveProfile(proxies, facts.inRms)) {
      this.postProfile();
    }
    // Remembered so that the message goes out only on the frame that completes calibration, and
    // again after a reset.
    const wasCalibrated = voiceGain.calibrated;
    this.vadTarget = voiceGain.next(facts, NOISE_PROFILES[environment.activeProfile]);
    if (voiceGain.calibrated && !wasCalibrated) {
      this.port.postMessage({
        type: "rnnoise-calibrated",
        noiseRms: voiceGain.noiseRmsEstimate,
      });
    }
  }

  private postProfile(): void {
    const { activeProfile, profileScores } = this.environment;
    const scores = Object.entries(profileScores).map(([name, score]) => [
      name,
      Math.round(score * 1000) / 1000,
    ]);
    this.port.postMessage({
      type: "rnnoise-profile",
      profile: activeProfile,
      scores: Object.fromEntries(scores) as Record<string, number>,
    });
  }

  private reset(): void {
    // Drops both the frame being played and the one being filled; live input is heard until a new
    // frame is full.
    this.pendingIndex = FRAME_SIZE;
    this.frameIndex = 0;
    this.environment.reset();
    this.voiceGain.reset();
  }
}

/** The share of the old gain that one sample keeps. */
function followerAlpha(timeMs: number): number {
  // At 48000 samples a second and 10 ms this is exp(-1/480), about 0.998, so after 10 ms some 37%
  // of the distance is left. A time of 0 or less gives 0, and the gain jumps at once.
  return timeMs > 0 ? Math.exp(-1 / ((audioThread.sampleRate * timeMs) / 1000)) : 0;
}

audioThread.registerProcessor("rnnoise-processor", RnnoiseProcessor);
