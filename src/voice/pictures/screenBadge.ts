/*
 * Turns the quality and frame rate of a shared screen into a short text. The user's own screen is
 * described from his settings, somebody else's from the data attached to that person's screen
 * producer; both end in the same formatter.
 */
import type { Id } from "../../core/records";
import { normalizeScreenProducerMeta } from "../session/sending/producerAppData";
import type { RemoteProducer } from "../session/people/remoteMedia";
import type { VoiceSettings } from "../settings/voiceSettings";
import type { ScreenShareProfile, ScreenShareQuality } from "./screenSharePresets";

const UNKNOWN_SCREEN_BADGE = "Экран";

const SCREEN_SHARE_QUALITY_BADGE_LABELS: Readonly<Partial<Record<ScreenShareQuality, string>>> = {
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
  // A uwqhd profile at 30 gives "UWQHD 30 FPS". A quality absent from the labels passed in reads
  // "HD", and a missing profile gives the general word without numbers.
  return profile ? `${labels[profile.quality] ?? "HD"} ${profile.fps} FPS` : UNKNOWN_SCREEN_BADGE;
}

interface ScreenFacts {
  readonly isLocal: boolean;
  /** The user's own choice. */
  readonly settings: Pick<VoiceSettings, "screenShareQuality" | "screenShareFps">;
  /** What the others publish. */
  readonly producers: readonly RemoteProducer[];
}

/** How well somebody shows his screen. */
export function screenBadgeOf(
  ownerId: Id,
  {
    isLocal,
    settings: { screenShareQuality: quality, screenShareFps: fps },
    producers,
  }: ScreenFacts,
): string {
  if (isLocal) return formatScreenBadge({ quality, fps });
  // The owner may publish other media too, so the tag must match as well as the user. Without a
  // match, undefined goes on to the normalizer.
  const screen = producers.find(
    ({ userId, mediaTag }) => userId === ownerId && mediaTag === "screen",
  );
  return formatScreenBadge(normalizeScreenProducerMeta(screen?.appData));
}
