import {
  audioThread,
  END_MESSAGE,
  typeOfMessage,
  type Blocks,
  type ProcessorOptions,
} from "./audioThread";
import { clamp } from "./signal";

/** Each tuning with its default and its bounds. */
const TUNINGS = {
  adaptiveRate: [0.14, 0.01, 0.6],
  leak: [0.00008, 0, 0.01],
  residualSuppression: [0.58, 0, 1],
  /** Above this ratio of microphone to far end somebody speaks here. */
  doubleTalkThreshold: [2.2, 1.1, 8],
  minFarRms: [0.0025, 0, 0.08],
  postSmoothing: [0.45, 0.05, 1],
  minGain: [0.18, 0.02, 1],
} as const;

type Tuning = keyof typeof TUNINGS;

const DEFAULT_FILTER_LENGTH = 320;
const STATS_EVERY_BLOCKS = 100;
/** Keeps quotients finite in silence. */
const TINY = 0.000001;

/**
 * Takes out of the microphone what the loudspeakers play: a filter over the latest samples of the
 * far end learns the way of the sound through the room, and its guess at the echo is subtracted.
 */
export class AecProcessor extends audioThread.AudioWorkletProcessor {
  private enabled = true;
  private filterLength = DEFAULT_FILTER_LENGTH;
  private tunings: Record<Tuning, number>;

  private weights = new Float32Array(0);
  /**
   * The latest samples of the far end, the newest first, from `historyIndex` on: one for each tap
   * and the one before them. Every sample is kept twice, so that the loop over the taps never wraps
   * around: nearly all the time of a block is spent in it.
   */
  private history = new Float32Array(0);
  private historyIndex = 0;
  private historyEnergy = 0;
  /** The adaptation to the last sample, which the next estimate makes on its way over the taps. */
  private pendingStep = 0;
  private pendingKeep = 1;
  private echo = 0;
  private norm = TINY;

  private farEnergy = TINY;
  private micEnergy = TINY;
  private errEnergy = TINY;
  private prevOut = 0;
  private frameCounter = 0;
  private isRunning = true;

  constructor({ processorOptions = {} }: ProcessorOptions = {}) {
    super();
    this.tunings = defaultTunings();
    this.resize(DEFAULT_FILTER_LENGTH);
    this.applyParams({ ...processorOptions, enabled: processorOptions.enabled !== false });
    this.port.onmessage = ({ data }: MessageEvent<unknown>) => {
      switch (typeOfMessage(data)) {
        case "aec-reset":
          this.reset();
          break;
        case "aec-update":
          this.applyParams(data as Record<string, unknown>);
          break;
        case END_MESSAGE.type:
          this.isRunning = false;
          this.port.close();
          break;
      }
    };
    this.port.postMessage({ type: "aec-ready" });
  }

  applyParams(payload: Record<string, unknown>): void {
    if (typeof payload.enabled === "boolean") {
      this.enabled = payload.enabled;
    }
    const wantedLength = Math.floor(Number(payload.filterLength));
    if (wantedLength) {
      const length = clamp(wantedLength, 96, 1024);
      if (length !== this.filterLength) {
        this.resize(length);
      }
    }
    for (const name of Object.keys(TUNINGS) as Tuning[]) {
      const value = Number(payload[name] ?? NaN);
      if (!Number.isNaN(value)) {
        const [, min, max] = TUNINGS[name];
        this.tunings[name] = clamp(value, min, max);
      }
    }
  }

  reset(): void {
    this.resize(this.filterLength);
    this.farEnergy = this.micEnergy = this.errEnergy = TINY;
    this.prevOut = 0;
  }

  pushReferenceSample(sample: number): void {
    const { history, filterLength } = this;
    const size = filterLength + 1;
    const index = (this.historyIndex || size) - 1;
    history[index] = history[index + size] = sample;
    this.historyIndex = index;
    const gone = history[index + filterLength]!;
    // Counted anew once a round, so that rounding errors can't add up.
    this.historyEnergy = index
      ? this.historyEnergy + sample * sample - gone * gone
      : energyOf(history, filterLength);
  }

  /** The guess at the echo in the current sample, and how much far end it was made from. */
  estimateEchoAndNorm(): void {
    const { weights, history, filterLength, pendingStep: step, pendingKeep: keep } = this;
    this.norm = TINY + this.historyEnergy;
    this.dropAdaptation();
    if (this.historyEnergy === 0 && keep === 1) {
      // Most of a call the loudspeakers are silent, and silence has no echo.
      this.echo = 0;
      return;
    }
    // Four sums, because one alone would make every addition wait for the one before.
    let a = 0;
    let b = 0;
    let c = 0;
    let d = 0;
    let tap = 0;
    let at = this.historyIndex;
    let sample = history[at]!;
    for (; tap < filterLength - 3; tap += 4, at += 4) {
      const older1 = history[at + 1]!;
      const older2 = history[at + 2]!;
      const older3 = history[at + 3]!;
      const older4 = history[at + 4]!;
      const weight0 = weights[tap]! * keep + step * older1;
      const weight1 = weights[tap + 1]! * keep + step * older2;
      const weight2 = weights[tap + 2]! * keep + step * older3;
      const weight3 = weights[tap + 3]! * keep + step * older4;
      weights[tap] = weight0;
      weights[tap + 1] = weight1;
      weights[tap + 2] = weight2;
      weights[tap + 3] = weight3;
      a += weight0 * sample;
      b += weight1 * older1;
      c += weight2 * older2;
      d += weight3 * older3;
      sample = older4;
    }
    for (; tap < filterLength; tap++, at++) {
      const weight = weights[tap]! * keep + step * history[at + 1]!;
      weights[tap] = weight;
      a += weight * history[at]!;
    }
    this.echo = a + b + c + d;
  }

  /** Moves every tap towards the far end's sample that explains the error. */
  adaptWeights(error: number, norm: number): void {
    this.pendingStep = (this.tunings.adaptiveRate / norm) * error;
    this.pendingKeep = 1 - this.tunings.leak;
  }

  process(inputs: Blocks, outputs: Blocks): boolean {
    const output = outputs[0];
    const block = output?.[0];
    if (!output || !block) {
      return this.isRunning;
    }
    const microphone = inputs[0]?.[0];
    if (!microphone) {
      for (let channel = 0; channel < output.length; channel++) {
        output[channel]!.fill(0);
      }
      return this.isRunning;
    }
    const farEnd = inputs[1]?.[0];
    const isCancelling = farEnd !== undefined && this.enabled;
    if (!isCancelling) {
      // It belongs to the sample before the pause.
      this.dropAdaptation();
    }
    const smoothing = this.tunings.postSmoothing;
    for (let index = 0; index < block.length; index++) {
      const near = microphone[index]!;
      const far = farEnd ? farEnd[index]! : 0;
      this.pushReferenceSample(far);
      const clean = isCancelling ? this.withoutEcho(near, far) : near;
      this.prevOut += (clean - this.prevOut) * smoothing;
      block[index] = this.prevOut;
    }
    for (let channel = 1; channel < output.length; channel++) {
      output[channel]!.set(block);
    }
    this.frameCounter++;
    if (this.frameCounter % STATS_EVERY_BLOCKS === 0) {
      this.postStats();
    }
    return this.isRunning;
  }

  private withoutEcho(near: number, far: number): number {
    const { residualSuppression, doubleTalkThreshold, minFarRms, minGain } = this.tunings;
    this.estimateEchoAndNorm();
    const error = near - this.echo;
    this.farEnergy = 0.995 * this.farEnergy + 0.005 * far * far;
    this.micEnergy = 0.995 * this.micEnergy + 0.005 * near * near;
    this.errEnergy = 0.995 * this.errEnergy + 0.005 * error * error;
    const isFarSilent = this.farEnergy < minFarRms * minFarRms;
    const isNearLouder = this.micEnergy > this.farEnergy * doubleTalkThreshold;
    if (isFarSilent || isNearLouder) {
      return error;
    }
    this.adaptWeights(error, this.norm);
    const remaining = Math.abs(error) / (Math.abs(this.echo) + 0.00001);
    return error * clamp(remaining + (1 - residualSuppression), minGain, 1);
  }

  private resize(length: number): void {
    this.filterLength = length;
    this.weights = new Float32Array(length);
    this.history = new Float32Array(2 * (length + 1));
    this.historyIndex = 0;
    this.historyEnergy = 0;
    this.dropAdaptation();
  }

  private dropAdaptation(): void {
    this.pendingStep = 0;
    this.pendingKeep = 1;
  }

  private postStats(): void {
    this.port.postMessage({
      type: "aec-stats",
      farRms: Math.sqrt(this.farEnergy),
      micRms: Math.sqrt(this.micEnergy),
      errRms: Math.sqrt(this.errEnergy),
    });
  }
}

function defaultTunings(): Record<Tuning, number> {
  const entries = Object.entries(TUNINGS).map(([name, [initial]]) => [name, initial]);
  return Object.fromEntries(entries) as Record<Tuning, number>;
}

function energyOf(samples: Float32Array, count: number): number {
  let sum = 0;
  for (let index = 0; index < count; index++) {
    sum += samples[index]! * samples[index]!;
  }
  return sum;
}

audioThread.registerProcessor("aec-processor", AecProcessor);
