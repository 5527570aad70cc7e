import type {
  Channel,
  CursorPage,
  Guild,
  Id,
  IdReference,
  Message,
  Path,
  UserSummary,
} from "./records";

/** An id as it may arrive from an address, a form or an event. */
export type IdLike = Id | string | null | undefined;

/** An id as the service may send it, text included; null for anything that names no record. */
export function toId(value: unknown): Id | null {
  if (value === null || value === undefined || value === "" || typeof value === "boolean") {
    return null;
  }
  const id = Number(value);
  return Number.isFinite(id) && id > 0 ? id : null;
}

/** Ids of a list that may hold bare ids or records. */
export function toIds(list: readonly (IdReference | null | undefined)[] | null | undefined): Id[] {
  return (Array.isArray(list) ? list : [])
    .map((entry) =>
      typeof entry === "object" && entry !== null
        ? toId(entry.id ?? entry.userId ?? entry.roleId)
        : toId(entry),
    )
    .filter((id) => id !== null);
}

/** The people in a voice room, each once. A list may hold ids or records, which name the user in `userId`. */
export function normalizeVoiceUserIds(list: unknown): Id[] {
  const entries = (Array.isArray(list) ? list : []) as (IdReference | null)[];
  const ids = entries.map((entry) =>
    typeof entry === "object" && entry !== null ? (entry.userId ?? entry.id) : entry,
  );
  return [...new Set(toIds(ids))];
}

/** The owner of a guild or a group dialog. */
export function ownerIdOf(record: {
  owner?: { id: Id } | Id | null;
  ownerId?: Id | null;
}): Id | null {
  const { owner } = record;
  return toId(typeof owner === "object" && owner !== null ? owner.id : (record.ownerId ?? owner));
}

/** The guild of a channel. */
export function guildIdOf(
  channel: Pick<Channel, "guild" | "guildId"> | null | undefined,
): Id | null {
  return toId(channel?.guild?.id ?? channel?.guildId);
}

/** A voice channel, which may also come inside a record that names it. */
export function voiceChannelIdOf(record: object): Id | null {
  const { channelId, id, channel, voiceChannel, voiceChannelId } = record as {
    channelId?: unknown;
    id?: unknown;
    channel?: { id?: unknown; channelId?: unknown } | null;
    voiceChannel?: { id?: unknown } | null;
    voiceChannelId?: unknown;
  };
  return toId(
    channelId ?? id ?? channel?.id ?? voiceChannel?.id ?? voiceChannelId ?? channel?.channelId,
  );
}

export function guildImageOf(guild: Pick<Guild, "image" | "avatar" | "icon">): Path | null {
  return guild.image || guild.avatar || guild.icon || null;
}

export function memberCountOf(
  guild: Pick<Guild, "memberCount" | "membersCount" | "members"> | null | undefined,
): number | null {
  return guild?.memberCount ?? guild?.membersCount ?? guild?.members ?? null;
}

export function userImageOf(user: Pick<UserSummary, "avatar" | "image">): Path | null {
  return user.avatar || user.image || null;
}

/** Which invitation into a guild a record is about. */
export function inviteIdOf({ id, inviteId }: { id?: Id | null; inviteId?: Id | null }): Id | null {
  return toId(id ?? inviteId);
}

/** A list that some services wrap into a record. */
export function listOf<T>(reply: T[] | { items?: T[] | null } | null | undefined): T[] {
  const list = Array.isArray(reply) ? reply : reply?.items;
  return Array.isArray(list) ? list : [];
}

/** A page, which may also come as a bare list or without its ends. */
export function pageOf<T>(reply: Partial<CursorPage<T>> | T[] | null | undefined): CursorPage<T> {
  const { nextCursor = null, hasMore = false } = Array.isArray(reply) ? {} : (reply ?? {});
  return { items: listOf(reply), nextCursor, hasMore };
}

export function unreadCountOf(row: { unreadCount?: number | null; count?: number | null }): number {
  return Number(row.unreadCount ?? row.count) || 0;
}

/** A participant or member, who may come wrapped into a record of their own. */
export function userOf(entry: UserSummary | { user: UserSummary }): UserSummary {
  return "user" in entry && entry.user ? entry.user : (entry as UserSummary);
}

/** Who wrote a message, of a channel or of a dialog. */
export function authorOf({ author, user }: Pick<Message, "author" | "user">): UserSummary | null {
  return author ?? user ?? null;
}

/** An event that asks for a reload. It gives one reason, a list of them or both. */
export interface Sync {
  reason?: string | null;
  reasons?: (string | null)[] | null;
}

export function reasonsOf(event: Sync | null | undefined): string[] {
  const reasons = [event?.reason, ...(Array.isArray(event?.reasons) ? event.reasons : [])];
  return [...new Set(reasons.filter((reason) => typeof reason === "string"))].filter((reason) =>
    reason.trim(),
  );
}
