import { toText } from "../../../core/toText";
import {
  normalizeScreenShareFps,
  normalizeScreenShareQuality,
  SCREEN_SHARE_DEFAULT_FPS,
  SCREEN_SHARE_DEFAULT_QUALITY,
  type ScreenShareFps,
  type ScreenShareProfile,
  type ScreenShareQuality,
} from "../../pictures/screenSharePresets";

export type MediaTag = "audio" | "camera" | "screen" | "screen-audio";

/** What a published track says about itself; it reaches the other participants unchanged. */
export interface ProducerAppData {
  mediaTag: MediaTag;
  /** Of a screen: as chosen, even where fewer frames are captured. */
  quality?: ScreenShareQuality;
  fps?: ScreenShareFps;
  /** The media client takes records with any fields only. */
  [name: string]: unknown;
}

export function screenAppData(profile: ScreenShareProfile): ProducerAppData {
  return {
    mediaTag: "screen",
    quality: normalizeScreenShareQuality(profile.quality),
    fps: normalizeScreenShareFps(profile.fps),
  };
}

/** Older clients send no tag. */
export function mediaTagOf(
  kind: string,
  appData: { mediaTag?: unknown } | null | undefined,
): string {
  return toText(appData?.mediaTag) || (kind === "audio" ? "audio" : "camera");
}

/** What a shared screen tells about its picture; null when it tells nothing. */
export function normalizeScreenProducerMeta(
  appData: { quality?: unknown; fps?: unknown } | null | undefined,
): ScreenShareProfile | null {
  const quality =
    typeof appData?.quality === "string" ? normalizeScreenShareQuality(appData.quality) : null;
  const fps = appData?.fps != null ? normalizeScreenShareFps(appData.fps) : null;
  return quality || fps
    ? { quality: quality ?? SCREEN_SHARE_DEFAULT_QUALITY, fps: fps ?? SCREEN_SHARE_DEFAULT_FPS }
    : null;
}
