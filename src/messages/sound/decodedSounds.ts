import { fetchFile } from "../serviceFiles";
import { buildWaveform } from "./waveform";
import type { Waveform } from "./waveform";

interface DecodedSound {
  waveform: Waveform | null;
  /** In seconds. */
  duration: number | null;
}

/** Decoded, a long recording takes hundreds of times its size, more than a phone has. */
const MAX_FILE_BYTES = 16 * 1024 * 1024;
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
    const file = await download(address, signal);
    if (!file) {
      return null;
    }
    // Decodes without opening the device for sound, and has nothing to close.
    const audio = await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(file);
    const sound = {
      waveform: buildWaveform(audio),
      duration: Number.isFinite(audio.duration) && audio.duration > 0 ? audio.duration : null,
    };
    keep(address, sound);
    return sound;
  } catch {
    // Gone away, another format or another machine that doesn't share its files: it may still play.
    return null;
  }
}

async function download(address: string, signal: AbortSignal): Promise<ArrayBuffer | null> {
  const response = await fetchFile(address, signal);
  if (!response.ok || Number(response.headers.get("Content-Length")) > MAX_FILE_BYTES) {
    await response.body?.cancel();
    return null;
  }
  const file = await response.arrayBuffer();
  return file.byteLength > 0 && file.byteLength <= MAX_FILE_BYTES ? file : null;
}

function keep(address: string, sound: DecodedSound): void {
  kept.set(address, sound);
  const [oldest] = kept.keys();
  if (kept.size > MAX_KEPT && oldest !== undefined) {
    kept.delete(oldest);
  }
}
