import type { DisplaySource } from "../../core/desktopShell";
import {
  getScreenSharePreset,
  isSameScreenProfile,
  normalizeScreenShareFps,
  normalizeScreenShareQuality,
  type ScreenShareFps,
  type ScreenSharePreset,
  type ScreenShareProfile,
} from "./screenSharePresets";

/** How a chosen profile is captured. */
interface ScreenPerfProfile {
  preset: ScreenSharePreset;
  requestedFps: ScreenShareFps;
  /** What is really captured and encoded. */
  targetFps: number;
}

/** The request for a source of the desktop shell, in the browser engine's own older form. */
interface DesktopSourceConstraints {
  mandatory: { chromeMediaSource: "desktop"; chromeMediaSourceId: string };
  optional: ({ maxFrameRate: number } | { maxWidth: number } | { maxHeight: number })[];
}

export type SourceSize = Pick<DisplaySource, "width" | "height">;

const MAX_CAPTURE_FPS = 30;
/** Encoding a larger picture faster than this costs more than it shows. */
const MAX_LARGE_CAPTURE_FPS = 24;
const LARGE_PICTURE_PIXELS = 4_000_000;
const LARGE_PICTURE_WIDTH = 3400;
const ULTRAWIDE_ASPECT_RATIO = 2.2;

const FALLBACK_PROFILES: readonly ScreenShareProfile[] = [
  { quality: "1440p", fps: 30 },
  { quality: "1080p", fps: 30 },
  { quality: "720p", fps: 24 },
  { quality: "720p", fps: 15 },
];

export function getScreenPerfProfile(quality: unknown, fps: unknown): ScreenPerfProfile {
  const preset = getScreenSharePreset(quality);
  const requestedFps = normalizeScreenShareFps(fps);
  const isLarge =
    preset.width * preset.height >= LARGE_PICTURE_PIXELS || preset.width >= LARGE_PICTURE_WIDTH;
  const maxFps = isLarge ? MAX_LARGE_CAPTURE_FPS : MAX_CAPTURE_FPS;
  return { preset, requestedFps, targetFps: Math.min(requestedFps, maxFps) };
}

function normalizeCaptureDimension(value: unknown): number {
  const dimension = Number(value ?? 0);
  return Number.isFinite(dimension) && dimension > 0 ? Math.round(dimension) : 0;
}

/** For a track that is already captured; the height follows from the source's own shape. */
export function getScreenTrackConstraints(quality: unknown, fps: unknown): MediaTrackConstraints {
  const { preset, targetFps } = getScreenPerfProfile(quality, fps);
  return {
    frameRate: { ideal: targetFps, max: targetFps },
    width: { max: preset.width, ideal: preset.width },
  };
}

/** A desktop source is never scaled up and keeps its shape. */
export function getDesktopSourceConstraints(
  sourceId: string,
  quality: unknown,
  fps: unknown,
  source?: SourceSize | null,
): DesktopSourceConstraints {
  const { preset, targetFps } = getScreenPerfProfile(quality, fps);
  const sourceWidth = normalizeCaptureDimension(source?.width);
  const sourceHeight = normalizeCaptureDimension(source?.height);
  const width = sourceWidth > 0 ? Math.min(preset.width, sourceWidth) : preset.width;

  const optional: DesktopSourceConstraints["optional"] = [
    { maxFrameRate: targetFps },
    { maxWidth: width },
  ];
  if (sourceWidth > 0 && sourceHeight > 0) {
    optional.push({ maxHeight: Math.max(1, Math.round((width * sourceHeight) / sourceWidth)) });
  }
  return {
    mandatory: { chromeMediaSource: "desktop", chromeMediaSourceId: sourceId },
    optional,
  };
}

/** The profiles to try one after another, the wanted one first. */
export function getScreenCaptureProfiles(quality: unknown, fps: unknown): ScreenShareProfile[] {
  const preferred = {
    quality: normalizeScreenShareQuality(quality),
    fps: normalizeScreenShareFps(fps),
  };
  return [
    preferred,
    ...FALLBACK_PROFILES.filter((profile) => !isSameScreenProfile(profile, preferred)),
  ];
}

/** An ultrawide display squeezed into a common preset is unreadable: it gets the wide one. */
export function normalizeScreenProfileBySource(
  profile: ScreenShareProfile,
  source: SourceSize | null | undefined,
): ScreenShareProfile {
  const width = Number(source?.width);
  const height = Number(source?.height);
  const quality = normalizeScreenShareQuality(profile.quality);
  const isUltrawide = width > 0 && height > 0 && width / height >= ULTRAWIDE_ASPECT_RATIO;
  return isUltrawide && (quality === "720p" || quality === "1080p")
    ? { quality: "uwqhd", fps: normalizeScreenShareFps(profile.fps) }
    : profile;
}
