import type { Guild, GuildStoreState } from "../core/records";

/** What the guild has bought. The store's own word is newer than the guild's record. */
export function capabilitiesOf(guild: Guild | null, store: GuildStoreState | null) {
  const owned = [store?.ownedAvatarFrames, guild?.ownedAvatarFrames, guild?.storeAvatarFrames];
  const frame = store?.activeAvatarFrame ?? guild?.avatarFrame ?? guild?.storeActiveAvatarFrame;
  return {
    coins: Number(store?.guildCoinsBalance ?? guild?.coinsBalance ?? 0),
    hasAchievements: Boolean(
      store?.achievementsEnabled ?? guild?.achievementsEnabled ?? guild?.storeAchievementsEnabled,
    ),
    achievementLimit: Number(
      store?.achievementLimit ?? guild?.achievementLimit ?? guild?.storeAchievementLimit ?? 0,
    ),
    stickerLimit: Number(store?.stickerLimit ?? guild?.stickerLimit ?? 50),
    voiceLimit: Number(store?.voiceParticipantLimit ?? guild?.voiceParticipantLimit ?? 10),
    hasTags: Boolean(store?.tagsEnabled ?? guild?.tagsEnabled ?? guild?.storeTagsEnabled),
    hasGifAvatar: Boolean(
      store?.gifAvatarEnabled ?? guild?.gifAvatarEnabled ?? guild?.storeGifAvatarEnabled,
    ),
    ownedFrames: owned.find((frames) => Array.isArray(frames)) ?? [],
    activeFrame: (frame ?? "").trim(),
  };
}

export type GuildCapabilities = Readonly<ReturnType<typeof capabilitiesOf>>;
