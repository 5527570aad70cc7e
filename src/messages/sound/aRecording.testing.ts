/*
 * Builds the bytes of a small WebM for the tests of the sound index: a head, then an open segment
 * with its info, one track and a cluster for each second. A block's moment is its cluster's time
 * plus its own, which is how withSoundIndex reads it back.
 */
import { element, fraction, whole } from "./webmElements";

const SILENT_MOMENT = [0xf8, 0xff, 0xfe];
const MOMENT_MS = 20;

/** For tests: silence as Firefox records it, without a length and an index. */
export function aRecording(seconds: number): Uint8Array<ArrayBuffer> {
  const head = element(
    0x1a45dfa3,
    element(0x4282, text("webm")),
    element(0x4287, [2]),
    element(0x4285, [2]),
  );
  const info = element(
    0x1549a966,
    element(0x2ad7b1, whole(1_000_000)),
    element(0x4489, fraction(0)),
  );
  const track = element(
    0xae,
    element(0xd7, [2]),
    element(0x73c5, [2]),
    element(0x83, [2]),
    element(0x86, text("A_OPUS")),
    element(0x63a2, [...text("OpusHead"), 1, 1, 0, 0, 0x80, 0xbb, 0, 0, 0, 0, 0]),
    element(0xe1, element(0xb5, fraction(48_000)), element(0x9f, [1])),
  );
  // Fifty blocks, at 0 to 980 ms from the start of their cluster.
  const cluster = (second: number): number[] => [
    ...open(0x1f, 0x43, 0xb6, 0x75),
    ...element(0xe7, whole(second * 1000)),
    ...Array.from({ length: 1000 / MOMENT_MS }, (_, moment) => {
      const time = moment * MOMENT_MS;
      // The time takes two bytes, the high one first: 980 becomes 3 and 212. partsOf gets track 2
      // from 0x82 by taking it modulo 128.
      return element(0xa3, [0x82, time >> 8, time & 255, 0, ...SILENT_MOMENT]);
    }).flat(),
  ];
  const sound = Array.from({ length: seconds }, (_, second) => cluster(second)).flat();
  return new Uint8Array([
    ...head,
    ...open(0x18, 0x53, 0x80, 0x67),
    ...info,
    ...element(0x1654ae6b, track),
    ...sound,
  ]);
}

/** Its length is not known while it is written. */
function open(...id: number[]): number[] {
  return [...id, 1, 255, 255, 255, 255, 255, 255, 255];
}

function text(letters: string): number[] {
  return [...new TextEncoder().encode(letters)];
}
