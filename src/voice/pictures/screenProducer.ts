import { getScreenPerfProfile } from "./screenCapture";
import type { VideoEncoding, VideoProducerConfig } from "./videoEncoding";

/** A build setting: whether a shared screen is first published in several sizes. */
export const ENABLE_SCREEN_SIMULCAST = import.meta.env.VITE_SCREEN_SIMULCAST === "1";

/** Each size of the picture: its scale, its share of the bits, and its most frames a second. */
type LayerPlan = readonly [scale: number, share: number, maxFps: number][];

const FULL_HD_LAYERS: LayerPlan = [
  [4, 0.18, 10],
  [2, 0.45, 20],
  [1, 1, Infinity],
];
const HD_LAYERS: LayerPlan = [
  [2, 0.42, 15],
  [1, 1, Infinity],
];
const ONE_LAYER: LayerPlan = [[1, 1, Infinity]];
const RIDS = ["q", "h", "f"];

/** Several sizes of a shared screen. */
export function getScreenProducerConfig(quality: unknown, fps: unknown): VideoProducerConfig {
  const { preset, requestedFps, targetFps } = getScreenPerfProfile(quality, fps);
  // Who asks for more frames than are captured gets fewer bits for each.
  const bitrateScale = (0.8 * targetFps) / Math.max(1, requestedFps);
  const maxBitrate = Math.max(800_000, Math.round(preset.maxBitrate * bitrateScale));
  const maxKilobits = Math.max(600, Math.round(maxBitrate / 1000));
  const layers = layersFor(preset.width);
  return {
    encodings: layers.map(([scale, share, maxFps], index) => ({
      scaleResolutionDownBy: scale,
      maxBitrate: Math.max(180_000, Math.round(maxBitrate * share)),
      maxFramerate: Math.min(targetFps, maxFps),
      ...(layers.length > 1 ? { rid: RIDS[index], scalabilityMode: "L1T3" } : {}),
    })),
    codecOptions: {
      videoGoogleStartBitrate: Math.max(500, Math.round(maxKilobits * 0.3)),
      videoGoogleMinBitrate: Math.max(250, Math.round(maxKilobits * 0.12)),
      videoGoogleMaxBitrate: maxKilobits,
    },
  };
}

/** The full size alone: what both voice sessions publish. */
export function getScreenProducerCompatibilityConfig(
  quality: unknown,
  fps: unknown,
): VideoProducerConfig {
  const { encodings, codecOptions } = getScreenProducerConfig(quality, fps);
  const { maxBitrate, maxFramerate }: Partial<VideoEncoding> = encodings.at(-1) ?? {};
  return { encodings: [{ scaleResolutionDownBy: 1, maxBitrate, maxFramerate }], codecOptions };
}

function layersFor(width: number): LayerPlan {
  if (width >= 1920) {
    return FULL_HD_LAYERS;
  }
  return width >= 1280 ? HD_LAYERS : ONE_LAYER;
}
