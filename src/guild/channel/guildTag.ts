import type { Guild, UserSummary } from "../../core/records";

/** Members appear with the tag of the guild that one is in, unless they wear another. */
export function withGuildTag<User extends Partial<UserSummary>>(
  user: User,
  guild: Pick<Guild, "tag" | "tagColor"> | null,
): User {
  if (!guild?.tag) return user;
  const guildTagColor = guild.tagColor || null;
  const isTagged = user.guildTag === guild.tag && (user.guildTagColor ?? null) === guildTagColor;
  return isTagged ? user : { ...user, guildTag: guild.tag, guildTagColor };
}
