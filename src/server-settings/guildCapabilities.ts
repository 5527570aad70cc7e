/*
 * Merges two records, either of which may be missing, into one plain set of limits and flags, so
 * callers need no null checks of their own.
 */
import type { Guild, GuildStoreState } from "../core/records";

/** What the guild has bought. The shop's own word is newer than the guild's record. */
export function capabilitiesOf(guild: Guild | null, shop: GuildStoreState | null) {
  // The order is the precedence: the first entry that is an array wins, even an empty one, and
  // anything else is passed over.
  const owned = [shop?.ownedAvatarFrames, guild?.ownedAvatarFrames, guild?.storeAvatarFrames];
  const frame = shop?.activeAvatarFrame ?? guild?.avatarFrame ?? guild?.storeActiveAvatarFrame;
  // `??` skips only null and undefined, so a 0 or false from the shop stands: its stickerLimit of
  // 0 gives 0, not 50.
  return {
    coins: Number(shop?.guildCoinsBalance ?? guild?.coinsBalance ?? 0),
    hasAchievements: Boolean(
      shop?.achievementsEnabled ?? guild?.achievementsEnabled ?? guild?.storeAchievementsEnabled,
    ),
    achievementLimit: Number(
      shop?.achievementLimit ?? guild?.achievementLimit ?? guild?.storeAchievementLimit ?? 0,
    ),
    stickerLimit: Number(shop?.stickerLimit ?? guild?.stickerLimit ?? 50),
    voiceLimit: Number(shop?.voiceParticipantLimit ?? guild?.voiceParticipantLimit ?? 10),
    hasTags: Boolean(shop?.tagsEnabled ?? guild?.tagsEnabled ?? guild?.storeTagsEnabled),
    hasGifAvatar: Boolean(
      shop?.gifAvatarEnabled ?? guild?.gifAvatarEnabled ?? guild?.storeGifAvatarEnabled,
    ),
    ownedFrames: owned.find((frames) => Array.isArray(frames)) ?? [],
    activeFrame: (frame ?? "").trim(),
  };
}

export type GuildCapabilities = Readonly<ReturnType<typeof capabilitiesOf>>;
