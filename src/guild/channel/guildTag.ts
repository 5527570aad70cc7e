import type { Guild, UserSummary } from "../../core/records";

/** Members appear with the tag of the guild that one is in, unless they wear another. */
export function withGuildTag(
  user: UserSummary | null,
  guild: Pick<Guild, "tag" | "tagColor"> | null,
): UserSummary | null {
  if (!user || !guild?.tag) return user;
  const guildTagColor = guild.tagColor || null;
  const isTagged = user.guildTag === guild.tag && (user.guildTagColor ?? null) === guildTagColor;
  return isTagged ? user : { ...user, guildTag: guild.tag, guildTagColor };
}
