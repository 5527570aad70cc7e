/**
 * Writes the client's four sounds to public/. They are plucked notes made here from sines, so that a
 * sound is changed by changing its notes: node --import tsx scripts/makeSounds.ts
 */
import { writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

interface Note {
  /** In seconds. */
  at: number;
  frequency: number;
  volume: number;
  /** How long the note takes to fade to a third. */
  fade: number;
}

interface Sound {
  file: string;
  seconds: number;
  sampleRate: number;
  notes: Note[];
}

const [C5, E5, G5, A5, B5, E6] = [523.25, 659.25, 783.99, 880, 987.77, 1318.51];

const SOUNDS: Sound[] = [
  {
    file: "notification.wav",
    seconds: 0.7,
    sampleRate: 22_050,
    notes: [
      { at: 0, frequency: A5, volume: 0.34, fade: 0.11 },
      { at: 0.11, frequency: E6, volume: 0.3, fade: 0.14 },
    ],
  },
  {
    file: "on.wav",
    seconds: 0.3,
    sampleRate: 22_050,
    notes: [
      { at: 0, frequency: C5, volume: 0.3, fade: 0.05 },
      { at: 0.07, frequency: G5, volume: 0.3, fade: 0.06 },
    ],
  },
  {
    file: "off.wav",
    seconds: 0.3,
    sampleRate: 22_050,
    notes: [
      { at: 0, frequency: G5, volume: 0.3, fade: 0.05 },
      { at: 0.07, frequency: C5, volume: 0.3, fade: 0.06 },
    ],
  },
  {
    // Played in a loop: the pause at its end belongs to the ringing.
    file: "calling-me.wav",
    seconds: 2.2,
    sampleRate: 11_025,
    notes: [
      { at: 0, frequency: E5, volume: 0.3, fade: 0.16 },
      { at: 0.16, frequency: G5, volume: 0.3, fade: 0.16 },
      { at: 0.32, frequency: B5, volume: 0.3, fade: 0.2 },
      { at: 0.64, frequency: G5, volume: 0.26, fade: 0.16 },
      { at: 0.8, frequency: B5, volume: 0.3, fade: 0.28 },
    ],
  },
];

/** Overtones make a sine sound like a struck bar; the higher ones fade sooner. */
const OVERTONES = [
  { ratio: 1, share: 1 },
  { ratio: 2, share: 0.22 },
  { ratio: 3.01, share: 0.08 },
];
const ATTACK_SECONDS = 0.004;
/** The last moments go down to silence, so that no click ends the sound. */
const RELEASE_SECONDS = 0.03;

function sampleAt(sound: Sound, time: number): number {
  const release = Math.min(1, (sound.seconds - time) / RELEASE_SECONDS);
  const heard = sound.notes.filter((note) => time >= note.at);
  return release * heard.reduce((sum, note) => sum + pluck(note, time - note.at), 0);
}

function pluck({ frequency, volume, fade }: Note, age: number): number {
  const attack = Math.min(1, age / ATTACK_SECONDS);
  const tone = OVERTONES.reduce(
    (sum, { ratio, share }) =>
      sum +
      share * Math.exp((-age * ratio) / fade) * Math.sin(2 * Math.PI * frequency * ratio * age),
    0,
  );
  return volume * attack * tone;
}

/** PCM, one channel, 16 bit. */
function wavFile(sound: Sound): Buffer {
  const count = Math.round(sound.seconds * sound.sampleRate);
  const file = Buffer.alloc(44 + count * 2);
  file.write("RIFF", 0);
  file.writeUInt32LE(36 + count * 2, 4);
  file.write("WAVEfmt ", 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(sound.sampleRate, 24);
  file.writeUInt32LE(sound.sampleRate * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write("data", 36);
  file.writeUInt32LE(count * 2, 40);
  for (let index = 0; index < count; index += 1) {
    const sample = Math.max(-1, Math.min(1, sampleAt(sound, index / sound.sampleRate)));
    file.writeInt16LE(Math.round(sample * 32_767), 44 + index * 2);
  }
  return file;
}

for (const sound of SOUNDS) {
  const path = fileURLToPath(new URL(`../public/${sound.file}`, import.meta.url));
  writeFileSync(path, wavFile(sound));
}
