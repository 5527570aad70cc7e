/*
 * Keeps a user's notification modes by guild as a map in which a missing guild means "all".
 * Reading from storage and changing a mode both go through `withModes`, so stored text and new
 * values meet the same checks.
 */
import { toId } from "../recordFields";
import type { Id } from "../records";
import { storedRecord } from "../storedPreference";
import type { StoredPreference } from "../storedPreference";

export type GuildNotificationMode = "all" | "mentions" | "off";
/** Holds only the guilds that are not in "all". */
export type GuildNotificationModes = ReadonlyMap<Id, GuildNotificationMode>;

export const GUILD_NOTIFICATION_MODE_OPTIONS: readonly {
  value: GuildNotificationMode;
  label: string;
}[] = [
  { value: "all", label: "Уведомления включены" },
  { value: "mentions", label: "Только упоминания @" },
  { value: "off", label: "Уведомления отключены" },
];

export function normalizeGuildNotificationMode(value: unknown): GuildNotificationMode {
  return value === "mentions" || value === "off" ? value : "all";
}

/** Each user of a browser has modes of their own; null where none are stored. */
export function storedGuildNotificationModes(
  userId: Id,
): StoredPreference<GuildNotificationModes | null> {
  return storedRecord<GuildNotificationModes | null>({
    key: `guildNotificationModes:${userId}`,
    // Object keys come back as strings, and `withModes` turns them into ids again. A stored
    // {"3":"loud","4":"off"} becomes a map with 4 alone.
    parse: (stored) => (stored ? withModes(new Map(), Object.entries(stored)) : null),
    format: (modes) => Object.fromEntries(modes ?? []),
  });
}

/** The map with some guilds' modes changed. */
export function withModes(
  modes: GuildNotificationModes,
  changes: Iterable<[guildId: unknown, mode: unknown]>,
): GuildNotificationModes {
  // A copy, so that the map passed in stays as it was and a store can tell the two apart by
  // identity.
  const changed = new Map(modes);
  for (const [guildId, value] of changes) {
    const id = toId(guildId);
    const mode = normalizeGuildNotificationMode(value);
    if (id === null) continue;
    // An unknown mode has become "all" by now, so it also removes what the guild had before.
    if (mode === "all") changed.delete(id);
    else changed.set(id, mode);
  }
  return changed;
}
