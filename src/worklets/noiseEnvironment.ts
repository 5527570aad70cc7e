/*
 * Scores three surroundings for each frame from its spectral ratios and its level, and tells the
 * caller when another one has taken over. The scores are smoothed first; then the winner must pass
 * a minimum score, a pause since the last change and a run of consecutive frames. Scores and
 * counters live on from call to call, so `resolveProfile` is meant to be called once per frame.
 */
import { clamp, lerp } from "./signal";
import type { SpectralProxies } from "./spectralProxies";

/** How each surrounding changes the tunings. */
export const NOISE_PROFILES = {
  office: {
    aggressivenessScale: 1,
    speechBiasScale: 1,
    noiseFloorScale: 1,
    vadThresholdScale: 1,
    reverbScale: 1,
    echoScale: 1,
    transientPenalty: 0.05,
  },
  street: {
    aggressivenessScale: 1.08,
    speechBiasScale: 1.1,
    noiseFloorScale: 0.82,
    vadThresholdScale: 1.04,
    reverbScale: 1.16,
    echoScale: 1.22,
    transientPenalty: 0.06,
  },
  keyboard: {
    aggressivenessScale: 1.18,
    speechBiasScale: 1.22,
    noiseFloorScale: 0.72,
    vadThresholdScale: 1.1,
    reverbScale: 0.92,
    echoScale: 1.05,
    transientPenalty: 0.2,
  },
} as const;

export type NoiseProfile = keyof typeof NOISE_PROFILES;

/** A new surrounding must win clearly, for a while, and not right after the last change. */
const WINNING_SCORE = 0.46;
const WINNING_FRAMES = 10;
const FRAMES_BETWEEN_SWITCHES = 24;

/** Guesses from frame to frame what kind of noise surrounds the speaker. */
export class NoiseEnvironment {
  activeProfile: NoiseProfile;
  readonly profileScores: Record<NoiseProfile, number> = { office: 1, street: 0, keyboard: 0 };
  private profileCandidate: NoiseProfile | null = null;
  private profileCandidateFrames = 0;
  private profileFramesSinceSwitch = 0;

  /** With a fixed profile nothing is guessed. */
  constructor(private readonly fixedProfile: NoiseProfile | null) {
    this.activeProfile = fixedProfile ?? "office";
  }

  /** True when another profile has taken over. */
  resolveProfile(proxies: SpectralProxies, inRms: number): boolean {
    if (this.fixedProfile) {
      return false;
    }
    this.score(proxies, inRms);
    const winner = this.winner();
    // Raised before it is compared, so the 25th call after the start, a reset or a switch is the
    // first that can qualify. As ten such calls in a row are needed, the 34th is the earliest to
    // switch.
    this.profileFramesSinceSwitch++;
    const isQualified =
      winner !== this.activeProfile &&
      this.profileScores[winner] > WINNING_SCORE &&
      this.profileFramesSinceSwitch > FRAMES_BETWEEN_SWITCHES;
    // A single frame that falls short ends the run, and the next one that qualifies counts as the
    // first again.
    if (!isQualified) {
      this.clearCandidate();
      return false;
    }
    this.profileCandidateFrames =
      winner === this.profileCandidate ? this.profileCandidateFrames + 1 : 1;
    this.profileCandidate = winner;
    if (this.profileCandidateFrames < WINNING_FRAMES) {
      return false;
    }
    this.activeProfile = winner;
    this.clearCandidate();
    this.profileFramesSinceSwitch = 0;
    return true;
  }

  reset(): void {
    this.activeProfile = this.fixedProfile ?? "office";
    this.clearCandidate();
    this.profileFramesSinceSwitch = 0;
  }

  private score(proxies: SpectralProxies, inRms: number): void {
    const { lowRatio, highRatio, transientRatio, zcr } = proxies;
    // A product, so that one missing sign is enough to rule the keys out. Ratios of 0.8 and 0.3
    // with a `zcr` of 0.2 give 0.728 * 0.864 * 0.82, about 0.52.
    const keyboard =
      clamp((highRatio - 0.52) * 2.6, 0, 1) *
      clamp((transientRatio - 0.12) * 4.8, 0, 1) *
      clamp((zcr - 0.1) * 8.2, 0, 1);
    const street =
      clamp((lowRatio - 0.58) * 2.7, 0, 1) *
      clamp((inRms - 0.014) * 24, 0, 1) *
      clamp(1 - 0.45 * keyboard, 0, 1);
    // What the stronger of the other two leaves over: a `keyboard` of 1 leaves 0.08.
    const office = clamp(1 - Math.max(0.92 * keyboard, 0.88 * street), 0, 1);
    const scores = this.profileScores;
    scores.office = lerp(scores.office, office, 0.2);
    scores.street = lerp(scores.street, street, 0.2);
    scores.keyboard = lerp(scores.keyboard, keyboard, 0.2);
  }

  private winner(): NoiseProfile {
    const { office, street, keyboard } = this.profileScores;
    // Ties go to the office first, then to the street.
    if (office >= street && office >= keyboard) {
      return "office";
    }
    return street >= keyboard ? "street" : "keyboard";
  }

  private clearCandidate(): void {
    this.profileCandidate = null;
    this.profileCandidateFrames = 0;
  }
}
