import type { ScreenShareProfile, ScreenShareQuality } from "./screenSharePresets";

const UNKNOWN_SCREEN_BADGE = "Экран";

export const SCREEN_SHARE_QUALITY_BADGE_LABELS: Readonly<
  Partial<Record<ScreenShareQuality, string>>
> = {
  "720p": "720p",
  "1080p": "1080p",
  "1440p": "1440p",
  uwqhd: "UWQHD",
  "2160p": "4K",
};

/** The mark on the picture of a shared screen. */
export function formatScreenBadge(
  profile: ScreenShareProfile | null | undefined,
  labels = SCREEN_SHARE_QUALITY_BADGE_LABELS,
): string {
  return profile ? `${labels[profile.quality] ?? "HD"} ${profile.fps} FPS` : UNKNOWN_SCREEN_BADGE;
}
