import { FRAME_RATE, FRAME_SIZE } from "./frame";
import type { NOISE_PROFILES, NoiseProfile } from "./noiseEnvironment";
import type { RnnoiseSettings } from "./rnnoiseSettings";
import { clamp, lerp } from "./signal";

const FRAME_DURATION_MS = (FRAME_SIZE / FRAME_RATE) * 1000;
const INITIAL_NOISE_RMS = 0.012;
const INITIAL_ENERGY = 0.015;
/** A voice that has just stopped still counts as likely for the time of the hold. */
const HOLD_BOOST = 0.55;

/** What is known of one frame before and after the denoiser. */
interface FrameFacts {
  /** How likely the frame holds a voice. */
  voice: number;
  inRms: number;
  outRms: number;
  transientRatio: number;
}

/**
 * Decides frame by frame how loud the denoised sound may be. It follows the denoiser's guess at a
 * voice, learns how noisy the place is, and turns down what the denoiser leaves between words:
 * the tail of a room, the rest of an echo, the clicks of a keyboard.
 */
export class VoiceGain {
  /** The first seconds teach how noisy the place is; learning is faster in them. */
  calibrated = false;
  noiseRmsEstimate = INITIAL_NOISE_RMS;
  private readonly calibrationFramesTarget: number;
  private framesSeen = 0;
  private vadHoldCounter = 0;
  private transientEma = 0;
  private shortEnergy = INITIAL_ENERGY;
  private longEnergy = INITIAL_ENERGY;
  private tailEnergy = 0;

  constructor(private readonly settings: RnnoiseSettings) {
    this.calibrationFramesTarget = Math.max(
      40,
      Math.round(settings.calibrationMs / FRAME_DURATION_MS),
    );
  }

  /** The gain to aim at. */
  next(frame: FrameFacts, profile: (typeof NOISE_PROFILES)[NoiseProfile]): number {
    const { settings } = this;
    const { voice, inRms, outRms } = frame;
    const aggressiveness = clamp(settings.aggressiveness * profile.aggressivenessScale, 0, 1);
    const speechBias = clamp(settings.speechBias * profile.speechBiasScale, 0, 0.45);
    const noiseFloor = clamp(settings.noiseFloor * profile.noiseFloorScale, 0, 0.2);
    const threshold = clamp(settings.vadThreshold * profile.vadThresholdScale, 0.45, 0.92);

    this.framesSeen++;
    this.transientEma = lerp(this.transientEma, frame.transientRatio, 0.18);
    this.shortEnergy = lerp(this.shortEnergy, outRms, 0.3);
    this.longEnergy = lerp(this.longEnergy, outRms, 0.03);
    this.learnNoise(voice, inRms, threshold);

    const speech = this.speechLikelihood(voice, threshold, aggressiveness);
    const silence = clamp(1 - speech, 0, 1);
    const noise = this.noiseRmsEstimate;
    const floor = clamp(noiseFloor + noise * (0.8 + 0.7 * aggressiveness), 0.65 * noiseFloor, 0.22);
    const level = clamp((speech - speechBias) / Math.max(0.01, 1 - speechBias), 0, 1);
    let gain = floor + (1 - floor) * level ** (1.2 + 1.7 * aggressiveness);

    // What the denoiser let through of a frame without a voice.
    const passed = inRms > 0.00001 ? outRms / inRms : 0;
    if (speech < 0.35 && passed > 0.72) {
      gain = clamp(gain - clamp((passed - 0.72) * 0.55, 0, 0.18), 0.55 * floor, 1);
    }

    const clarity = this.shortEnergy / Math.max(this.longEnergy, 0.00001);
    this.tailEnergy = lerp(this.tailEnergy, clamp((1 - clarity) * (1 - speech), 0, 1), 0.11);
    const reverb = clamp(settings.reverbSuppression * profile.reverbScale, 0, 1);
    const reverbPenalty = this.tailEnergy * reverb * 0.24;

    const echoLikelihood =
      clamp((passed - 0.68) / 0.5, 0, 1) * clamp((outRms - 1.7 * noise) / 0.08, 0, 1) * silence;
    const echo = clamp(settings.echoTailSuppression * profile.echoScale, 0, 1);
    const echoPenalty = echoLikelihood * echo * 0.2;

    const keyboardPenalty =
      clamp((this.transientEma - 0.11) * 1.8, 0, 1) * profile.transientPenalty * silence;

    return clamp(gain - reverbPenalty - echoPenalty - keyboardPenalty, 0.52 * floor, 1);
  }

  reset(): void {
    this.framesSeen = 0;
    this.calibrated = false;
    this.noiseRmsEstimate = INITIAL_NOISE_RMS;
    this.shortEnergy = INITIAL_ENERGY;
    this.longEnergy = INITIAL_ENERGY;
    this.tailEnergy = 0;
    this.transientEma = 0;
  }

  private learnNoise(voice: number, inRms: number, threshold: number): void {
    if (voice < clamp(threshold + 0.08, 0.45, 0.95)) {
      const { adaptivity } = this.settings;
      const speed = this.calibrated ? 0.008 + adaptivity * 0.012 : 0.02 + adaptivity * 0.02;
      this.noiseRmsEstimate = lerp(this.noiseRmsEstimate, inRms, speed);
    }
    this.calibrated ||= this.framesSeen >= this.calibrationFramesTarget;
  }

  /** In a noisy place the denoiser must be surer of a voice. */
  private speechLikelihood(voice: number, threshold: number, aggressiveness: number): number {
    const dynamicThreshold = clamp(
      threshold +
        clamp((this.noiseRmsEstimate - 0.014) * 7.5, -0.08, 0.17) +
        (aggressiveness - 0.5) * 0.07,
      0.45,
      0.9,
    );
    if (voice >= dynamicThreshold) {
      this.vadHoldCounter = this.settings.vadHold;
    } else if (this.vadHoldCounter > 0) {
      this.vadHoldCounter--;
    }
    return this.vadHoldCounter > 0 ? Math.max(voice, HOLD_BOOST) : voice;
  }
}
