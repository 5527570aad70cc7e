/** How the voice is encoded: good speech at 128 kbit/s, and nothing sent during silence. */
interface OpusOptions {
  opusStereo: boolean;
  opusFec: boolean;
  opusDtx: boolean;
  opusPtime: number;
  opusMaxAverageBitrate: number;
}

const DEFAULT_BITRATE = 128_000;
const MIN_BITRATE = 6_000;
const MAX_BITRATE = 510_000;

/** In bits a second, within what the codec takes. */
export function getOpusMaxBitrate(bitrate: unknown = DEFAULT_BITRATE): number {
  const wanted = Number(bitrate) || DEFAULT_BITRATE;
  return Math.min(MAX_BITRATE, Math.max(MIN_BITRATE, wanted));
}

export function getVoiceOpusCodecOptions(maxAverageBitrate?: unknown): OpusOptions {
  return {
    opusStereo: true,
    opusFec: true,
    opusDtx: true,
    opusPtime: 20,
    opusMaxAverageBitrate: getOpusMaxBitrate(maxAverageBitrate),
  };
}
