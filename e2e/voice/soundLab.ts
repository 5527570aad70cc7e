/** Runs in a page: makes sounds, sends them through the microphone's processing, and measures. */
import {
  createAecNode,
  createRnnoiseNode,
} from "../../src/voice/microphone/processing/processorNodes";
import {
  createProcessedAudioTrack,
  disposeAudioProcessing,
  type AudioProcessingHandle,
} from "../../src/voice/microphone/processing/processedAudioTrack";
import { createSpeechGate } from "../../src/voice/microphone/processing/speechGate";
import type { AudioProcessingOptions } from "../../src/voice/microphone/processing/processingOptions";

const RATE = 48_000;
const SECONDS = 4;
const LENGTH = SECONDS * RATE;
const FAN_LEVEL = 0.02;

/** How many decibels the denoiser takes from a sound. */
export async function denoisedBy(sound: Float32Array): Promise<number> {
  const after = await render([sound], (ctx) =>
    createRnnoiseNode(ctx, { vadHold: 20, vadAttackMs: 8, vadReleaseMs: 120 }),
  );
  return decibels(sound, after);
}

/** How many decibels the echo canceller takes from a microphone while the loudspeakers play. */
export async function cancelledBy(microphone: Float32Array, farEnd: Float32Array): Promise<number> {
  const after = await render([microphone, farEnd], (ctx) => createAecNode(ctx, {}));
  return decibels(microphone, after);
}

type Treatment = Omit<AudioProcessingOptions, "ctx" | "stream">;

/** A context that all calls share until somebody closes it. */
let shared: AudioContext | null = null;

/** Which stages the microphone goes through. */
export async function stagesOf(treatment: Treatment) {
  const { processing } = await process(treatment);
  const stages = processing.nodes.map((node) => node.constructor.name.replace(/Node$/, ""));
  disposeAudioProcessing(processing);
  return { mode: processing.noiseSuppressionPipelineMode, stages: stages.join(" ") };
}

export async function closeContext(): Promise<void> {
  await shared?.close();
  shared = null;
}

/** What the speech gate lets through of a steady sound. */
export function openGate(level: number) {
  const ctx = new AudioContext({ sampleRate: RATE });
  const sound = new ConstantSourceNode(ctx, { offset: level });
  const analyser = new AnalyserNode(ctx);
  const gate = createSpeechGate(ctx, sound);
  gate.node.connect(analyser);
  sound.start();
  const samples = new Float32Array(analyser.fftSize);
  return {
    share(): number {
      analyser.getFloatTimeDomainData(samples);
      return rms(samples) / level;
    },
    setLevel(next: number): void {
      sound.offset.value = level = next;
    },
  };
}

/** True when a capture without sound is refused and stopped. */
export async function refusesSilentCapture(): Promise<boolean> {
  const stream = document.createElement("canvas").captureStream();
  const ctx = new AudioContext();
  const refused = await createProcessedAudioTrack({ ctx, stream }).then(
    () => false,
    () => true,
  );
  await ctx.close();
  return refused && stream.getTracks().every((track) => track.readyState === "ended");
}

/** A live microphone that hears the loudspeakers, and what the processing makes of it. */
export async function openEchoingRoom() {
  const ctx = new AudioContext({ sampleRate: RATE });
  const buffer = new AudioBuffer({ length: LENGTH, sampleRate: RATE });
  buffer.copyToChannel(Float32Array.from(fan()), 0);
  const played = new AudioBufferSourceNode(ctx, { buffer, loop: true });
  const loudspeakers = new MediaStreamAudioDestinationNode(ctx);
  const microphone = new MediaStreamAudioDestinationNode(ctx);
  played.connect(loudspeakers);
  played.connect(new DelayNode(ctx, { delayTime: 0.012 })).connect(microphone);
  played.start();

  const { track, processing } = await createProcessedAudioTrack({
    ctx,
    stream: microphone.stream,
    enableAec: true,
    aecFilterLength: 1024,
  });
  const analyser = new AnalyserNode(ctx, { fftSize: 4096 });
  const published = new MediaStream([track!]);
  new MediaStreamAudioSourceNode(ctx, { mediaStream: published }).connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  return {
    tellWhatIsPlayed(isPlaying: boolean): void {
      processing.syncFarEndTracks(isPlaying ? loudspeakers.stream.getTracks() : []);
    },
    /** Against that of the microphone. */
    publishedLevel(): number {
      analyser.getFloatTimeDomainData(samples);
      return rms(samples) / FAN_LEVEL;
    },
  };
}

function process(treatment: Treatment): Promise<AudioProcessingHandle> {
  const ctx = (shared ??= new AudioContext({ sampleRate: RATE }));
  const microphone = new MediaStreamAudioDestinationNode(ctx);
  const tone = new OscillatorNode(ctx, { frequency: 300 });
  tone.connect(microphone);
  tone.start();
  return createProcessedAudioTrack({ ctx, stream: microphone.stream, ...treatment });
}

/** Vowels of a low voice, four and a half a second. */
export function voice(): Float32Array {
  const vowels = [
    [700, 1220, 2600],
    [300, 2200, 3000],
    [500, 900, 2500],
  ];
  const ringing = [0, 1, 2].map(() => [0, 0]);
  let phase = 0;
  const sound = Float32Array.from({ length: LENGTH }, (_, at) => {
    const syllable = (at / RATE) * 4.5;
    const loudness = Math.max(0, Math.sin(Math.PI * (syllable % 1) * 1.15));
    phase += (125 + 18 * Math.sin((at / RATE) * 4.4)) / RATE;
    const pulse = phase >= 1 ? 1 : 0;
    phase -= pulse;
    // Each pulse of the voice makes the three cavities of a vowel ring.
    return vowels[Math.floor(syllable) % 3]!.reduce((sum, frequency, cavity) => {
      const state = ringing[cavity]!;
      const decay = Math.exp((-Math.PI * 90) / RATE);
      const turn = 2 * decay * Math.cos((2 * Math.PI * frequency) / RATE);
      const value = pulse * (1 - decay) + turn * state[0]! - decay * decay * state[1]!;
      ringing[cavity] = [value, state[0]!];
      return sum + (value * loudness) / (1 + cavity);
    }, 0);
  });
  return scaledTo(0.1, sound);
}

/** The rush of a fan, the same in every run. */
export function fan(): Float32Array {
  let state = 1;
  let low = 0;
  const sound = Float32Array.from({ length: LENGTH }, () => {
    state = (state * 48_271) % 2_147_483_647;
    low += 0.05 * (state / 2_147_483_647 - 0.5 - low);
    return low;
  });
  return scaledTo(FAN_LEVEL, sound);
}

/** What comes back from the room into the microphone. */
export function echoOf(sound: Float32Array): Float32Array {
  return sound.map((_, at) => 0.4 * (sound[at - 96] ?? 0) + 0.15 * (sound[at - 170] ?? 0));
}

export function mixed(one: Float32Array, other: Float32Array): Float32Array {
  return one.map((sample, at) => sample + other[at]!);
}

/** Renders faster than time. */
async function render(
  sounds: Float32Array[],
  create: (ctx: BaseAudioContext) => Promise<AudioWorkletNode | null>,
): Promise<Float32Array> {
  const ctx = new OfflineAudioContext(1, LENGTH, RATE);
  const node = await create(ctx);
  if (!node) {
    throw new Error("The processor did not start.");
  }
  sounds.forEach((sound, input) => {
    const buffer = new AudioBuffer({ length: LENGTH, sampleRate: RATE });
    buffer.copyToChannel(Float32Array.from(sound), 0);
    const source = new AudioBufferSourceNode(ctx, { buffer });
    source.connect(node, 0, input);
    source.start();
  });
  node.connect(ctx.destination);
  return (await ctx.startRendering()).getChannelData(0);
}

/** Of the second half: in the first one the processors learn. */
function decibels(before: Float32Array, after: Float32Array): number {
  return 20 * Math.log10(rms(before.slice(LENGTH / 2)) / rms(after.slice(LENGTH / 2)));
}

function scaledTo(level: number, sound: Float32Array): Float32Array {
  const factor = level / rms(sound);
  return sound.map((sample) => sample * factor);
}

function rms(sound: Float32Array): number {
  return Math.sqrt(sound.reduce((sum, sample) => sum + sample * sample, 0) / sound.length);
}
