import { element, elementsOf, fraction, numberAt, whole } from "./webmElements";

const HEAD = 0x1a45dfa3;
const SEGMENT = 0x18538067;
const INFO = 0x1549a966;
const DURATION = 0x4489;
const TRACKS = 0x1654ae6b;
const CLUSTER = 0x1f43b675;
const CLUSTER_TIME = 0xe7;
const BLOCK_GROUP = 0xa0;
const BLOCKS: readonly number[] = [0xa1, 0xa3];
const INDEX = 0x1c53bb6b;
const INDEX_ENTRY = 0xbb;
const ENTRY_TIME = 0xb3;
const ENTRY_PLACE = 0xb7;
const PLACE_TRACK = 0xf7;
const PLACE_START = 0xf1;

/** The file holds nothing behind its sound. */
const SEGMENT_TO_THE_END = [0x18, 0x53, 0x80, 0x67, 1, 255, 255, 255, 255, 255, 255, 255];

/**
 * A WebM that a browser has written in one go tells neither how long it is nor where in it a moment lies: other
 * browsers then show no length, can't wind it on, or don't play it at all. Both are put before the sound, which
 * stays as it is. Any other file comes back itself.
 */
export async function withSoundIndex(file: Blob): Promise<Blob> {
  const recording = partsOf(new Uint8Array(await file.arrayBuffer()));
  if (!recording) return file;
  const { segment, info, tracks, track, clusters, duration } = recording;
  const soundStart = clusters[0]!.start;
  const before = [...element(INFO, info, element(DURATION, fraction(duration))), ...tracks];
  const indexFor = (newStart: number): number[] => {
    const entries = clusters.map(({ start, time }) => {
      const place = element(PLACE_START, whole(newStart + start - soundStart));
      const places = element(ENTRY_PLACE, element(PLACE_TRACK, whole(track)), place);
      return element(INDEX_ENTRY, element(ENTRY_TIME, whole(time)), places);
    });
    return element(INDEX, ...entries);
  };
  // It is as long with any numbers in it.
  const index = indexFor(before.length + indexFor(0).length);
  const head = new Uint8Array([...SEGMENT_TO_THE_END, ...before, ...index]);
  return new Blob([file.slice(0, segment), head, file.slice(soundStart)], { type: file.type });
}

interface Recording {
  /** Where it begins. */
  segment: number;
  info: number[];
  tracks: number[];
  track: number;
  /** The pieces of the sound, a second or more each. */
  clusters: { start: number; time: number }[];
  duration: number;
}

/** Null for what is no WebM, or tells its length. */
function partsOf(bytes: Uint8Array): Recording | null {
  if (numberAt(bytes, 0, 4) !== HEAD) return null;
  const parts: Recording = {
    segment: 0,
    info: [],
    tracks: [],
    track: 0,
    clusters: [],
    duration: 0,
  };
  for (const { id, start, body, next } of elementsOf(bytes, [SEGMENT, CLUSTER, BLOCK_GROUP])) {
    const cluster = parts.clusters.at(-1);
    if (id === SEGMENT) {
      parts.segment = start;
    } else if (id === INFO) {
      const told = bytes.subarray(body, next);
      for (const part of elementsOf(told)) {
        if (part.id !== DURATION) parts.info.push(...told.subarray(part.start, part.next));
        else if (told.subarray(part.body, part.next).some(Boolean)) return null;
      }
    } else if (id === TRACKS) {
      parts.tracks = [...bytes.subarray(start, next)];
    } else if (id === CLUSTER) {
      parts.clusters.push({ start, time: 0 });
    } else if (cluster && id === CLUSTER_TIME) {
      cluster.time = numberAt(bytes, body, next - body);
    } else if (cluster && BLOCKS.includes(id)) {
      parts.track = numberAt(bytes, body, 1) % 128;
      parts.duration = cluster.time + numberAt(bytes, body + 1, 2);
    }
  }
  return parts.duration > 0 ? parts : null;
}
