import { toText } from "../../core/toText";

/** What a screen share may look like, by name: the vocabulary of settings, pickers and badges. */

export type ScreenShareQuality = "720p" | "1080p" | "1440p" | "uwqhd" | "2160p";
export type ScreenShareFps = 15 | 24 | 30 | 60;
/** A whole display, one window, or a video device offered in the picker. */
export type ScreenShareSurface = "screen" | "window" | "device";

export interface ScreenSharePreset {
  value: ScreenShareQuality;
  label: string;
  width: number;
  height: number;
  /** Bits a second. */
  maxBitrate: number;
}

/** The unit in which captures are asked for and reported. */
export interface ScreenShareProfile {
  quality: ScreenShareQuality;
  fps: ScreenShareFps;
}

export const SCREEN_SHARE_QUALITY_OPTIONS: readonly ScreenSharePreset[] = [
  { value: "720p", label: "720p (HD)", width: 1280, height: 720, maxBitrate: 2_500_000 },
  { value: "1080p", label: "1080p (Full HD)", width: 1920, height: 1080, maxBitrate: 5_000_000 },
  { value: "1440p", label: "1440p (QHD)", width: 2560, height: 1440, maxBitrate: 8_000_000 },
  {
    value: "uwqhd",
    label: "3440x1440 (Ultrawide)",
    width: 3440,
    height: 1440,
    maxBitrate: 10_000_000,
  },
  { value: "2160p", label: "2160p (4K)", width: 3840, height: 2160, maxBitrate: 12_000_000 },
];
export const SCREEN_SHARE_FPS_OPTIONS: readonly ScreenShareFps[] = [15, 24, 30, 60];

export const SCREEN_SHARE_DEFAULT_QUALITY: ScreenShareQuality = "1080p";
export const SCREEN_SHARE_DEFAULT_FPS: ScreenShareFps = 24;

export function normalizeScreenShareQuality(value: unknown): ScreenShareQuality {
  const text = toText(value).trim().toLowerCase();
  return (
    SCREEN_SHARE_QUALITY_OPTIONS.find((preset) => preset.value === text)?.value ??
    SCREEN_SHARE_DEFAULT_QUALITY
  );
}

export function normalizeScreenShareFps(value: unknown): ScreenShareFps {
  return SCREEN_SHARE_FPS_OPTIONS.find((fps) => fps === Number(value)) ?? SCREEN_SHARE_DEFAULT_FPS;
}

export function normalizeScreenShareSurface(value: unknown): ScreenShareSurface {
  return value === "window" || value === "device" ? value : "screen";
}

export function getScreenSharePreset(quality: unknown): ScreenSharePreset {
  return SCREEN_SHARE_QUALITY_OPTIONS[getQualityOrderIndex(quality)]!;
}

export function getScreenShareQualityLabel(quality: unknown): string {
  return getScreenSharePreset(quality).label;
}

/** The rank of a quality: the options stand from the smallest picture to the largest. */
export function getQualityOrderIndex(quality: unknown): number {
  const normalized = normalizeScreenShareQuality(quality);
  return SCREEN_SHARE_QUALITY_OPTIONS.findIndex((preset) => preset.value === normalized);
}

export function isSameScreenProfile(left: ScreenShareProfile, right: ScreenShareProfile): boolean {
  return (
    normalizeScreenShareQuality(left.quality) === normalizeScreenShareQuality(right.quality) &&
    normalizeScreenShareFps(left.fps) === normalizeScreenShareFps(right.fps)
  );
}
