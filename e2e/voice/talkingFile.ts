import { mkdirSync, renameSync, writeFileSync } from "node:fs";
import { resolve } from "node:path";

const RATE = 48_000;
const WORD_MS = 400;
const PAUSE_MS = 300;

/**
 * What made-up microphones say again and again: a word and a pause. The beep that a browser has for them is so short
 * that the mark of who speaks, which listens five times a second, may miss it for half a minute.
 */
export function talkingFile(): string {
  const samples = new Int16Array(((WORD_MS + PAUSE_MS) * RATE) / 1000);
  for (let at = 0; at < (WORD_MS * RATE) / 1000; at += 1) {
    const pitch = 140 + 20 * Math.sin((2 * Math.PI * 5 * at) / RATE);
    samples[at] = 12_000 * (((pitch * at) / RATE) % 1) - 6000;
  }
  const sound = Buffer.from(samples.buffer);
  const head = Buffer.alloc(44);
  head.write("RIFF", 0);
  head.writeUInt32LE(36 + sound.length, 4);
  head.write("WAVEfmt ", 8);
  head.writeUInt32LE(16, 16);
  head.writeUInt16LE(1, 20);
  head.writeUInt16LE(1, 22);
  head.writeUInt32LE(RATE, 24);
  head.writeUInt32LE(2 * RATE, 28);
  head.writeUInt16LE(2, 32);
  head.writeUInt16LE(16, 34);
  head.write("data", 36);
  head.writeUInt32LE(sound.length, 40);

  const path = resolve(".cache", "talking.wav");
  mkdirSync(".cache", { recursive: true });
  // Other tests may be reading it.
  const draft = `${path}.${process.pid}`;
  writeFileSync(draft, Buffer.concat([head, sound]));
  renameSync(draft, path);
  return path;
}
