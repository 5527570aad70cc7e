import { fetchFile } from "../serviceFiles";
import { withSoundIndex } from "./soundIndex";
import { buildWaveform } from "./waveform";
import type { Waveform } from "./waveform";

export interface DecodedSound {
  waveform: Waveform | null;
  /** In seconds. */
  duration: number | null;
  /** Where every browser plays it and can wind it on, if that isn't the file itself. */
  indexed: string | null;
}

const MAX_FILE_BYTES = 16 * 1024 * 1024;
/** Decoded, each minute takes 20 MB, however small the file is: three hours of silence fill any phone. */
const MAX_DECODED_SECONDS = 600;
/** Rows come and go while the reader scrolls; their sounds need not be fetched again. */
const MAX_KEPT = 200;
const kept = new Map<string, DecodedSound>();

/** What the whole file tells of a sound; null when it can't be had or decoded. */
export async function decodeSound(
  address: string,
  signal: AbortSignal,
): Promise<DecodedSound | null> {
  const known = kept.get(address);
  if (known || typeof OfflineAudioContext === "undefined") {
    return known ?? null;
  }
  try {
    const stored = await download(address, signal);
    if (!stored) {
      return null;
    }
    const file = await withSoundIndex(stored);
    const duration = await measureSound(file, signal);
    if (signal.aborted) return null;
    const isShort = duration !== null && duration <= MAX_DECODED_SECONDS;
    const heard = isShort ? await decode(file) : { waveform: null, duration };
    const indexed = file === stored ? null : URL.createObjectURL(file);
    const sound = { ...heard, indexed };
    keep(address, sound);
    return sound;
  } catch {
    // Gone away, another format or another machine that doesn't share its files: it may still play.
    return null;
  }
}

async function decode(file: Blob): Promise<Omit<DecodedSound, "indexed">> {
  // Decodes without opening the device for sound, and has nothing to close.
  const context = new OfflineAudioContext(1, 1, 44_100);
  const audio = await context.decodeAudioData(await file.arrayBuffer());
  return { waveform: buildWaveform(audio), duration: audio.duration || null };
}

async function download(address: string, signal: AbortSignal): Promise<Blob | null> {
  const response = await fetchFile(address, signal);
  if (!response.ok || Number(response.headers.get("Content-Length")) > MAX_FILE_BYTES) {
    await response.body?.cancel();
    return null;
  }
  const file = await response.blob();
  return file.size > 0 && file.size <= MAX_FILE_BYTES ? file : null;
}

function keep(address: string, sound: DecodedSound): void {
  kept.set(address, sound);
  const [oldest] = kept;
  if (kept.size > MAX_KEPT && oldest) {
    kept.delete(oldest[0]);
    if (oldest[1].indexed) URL.revokeObjectURL(oldest[1].indexed);
  }
}

/** What is no sound to the browser says so at once; a phone that saves power may never say anything. */
const PATIENCE_MS = 5000;

/** How long a sound lasts, in seconds, without decoding it. */
function measureSound(file: Blob, signal: AbortSignal): Promise<number | null> {
  const address = URL.createObjectURL(file);
  const audio = document.createElement("audio");
  const listening = new AbortController();
  return new Promise<number | null>((resolve) => {
    const giveUp = (): void => resolve(null);
    const read = (): void => resolve(Number.isFinite(audio.duration) ? audio.duration : null);
    const timer = setTimeout(giveUp, PATIENCE_MS);
    const options = { signal: listening.signal };
    listening.signal.addEventListener("abort", () => clearTimeout(timer));
    signal.addEventListener("abort", giveUp, options);
    audio.addEventListener("error", giveUp, options);
    audio.addEventListener("durationchange", read, options);
    audio.preload = "metadata";
    audio.src = address;
  }).finally(() => {
    listening.abort();
    audio.removeAttribute("src");
    URL.revokeObjectURL(address);
  });
}
