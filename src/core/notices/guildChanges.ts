import { reasonsOf, toId } from "../recordFields";
import type { Sync } from "../recordFields";
import type { Id } from "../records";

/** Tells that something about a guild has changed, and perhaps what and for whom. */
export interface GuildSync extends Sync {
  guildId?: Id | null;
  userId?: Id | null;
}

/** What the notices read again, and whom they welcome. */
export interface GuildChanges {
  /** Which guilds there are, with their names, pictures and owners. */
  list: boolean;
  /** The guilds whose channels may not be what they were, or all of them; null for none. */
  channelsOf: ReadonlySet<Id> | "all" | null;
  invites: boolean;
  newcomer: { guildId: Id; userId: Id } | null;
}

export const NOTHING_CHANGED: GuildChanges = {
  list: false,
  channelsOf: null,
  invites: false,
  newcomer: null,
};

type Subject = "list" | "channels" | "invites";

/** In a large guild something happens all the time, and little of it matters to who reads something else. */
const SUBJECTS: ReadonlyMap<string, readonly Subject[]> = new Map<string, Subject[]>([
  ["guild-updated", ["list"]],
  ["guild-deleted", ["list"]],
  ["member-added", ["list"]],
  ["member-removed", ["list"]],
  ["member-updated", ["channels"]],
  ["permissions-updated", ["channels"]],
  ["role-updated", ["channels"]],
  ["role-deleted", ["channels"]],
  ["category-removed", ["channels"]],
  ["channel-created", ["channels"]],
  ["channel-deleted", ["channels"]],
  ["channel-moved", ["channels"]],
  ["invite-created", ["invites"]],
  ["channels-reordered", []],
  ["category-created", []],
  ["category-updated", []],
  ["categories-reordered", []],
  ["role-created", []],
  ["roles-reordered", []],
  ["voice", []],
]);
/** For a reason that nobody knows here, or none. */
const EVERYTHING: readonly Subject[] = ["list", "channels", "invites"];

export function changesOf(event: GuildSync | undefined, ownId: Id): GuildChanges {
  const guildId = toId(event?.guildId);
  const userId = toId(event?.userId);
  const reasons = reasonsOf(event);
  const isOfOther = userId !== null && userId !== ownId;
  const subjects =
    reasons.length === 0
      ? EVERYTHING
      : reasons
          .filter((reason) => !(isOfOther && reason.startsWith("member-")))
          .flatMap((reason) => SUBJECTS.get(reason) ?? EVERYTHING);
  const hasJoined = isOfOther && guildId !== null && reasons.includes("member-added");
  if (subjects.length === 0 && !hasJoined) return NOTHING_CHANGED;
  const itsChannels = guildId === null ? "all" : new Set([guildId]);
  return {
    list: subjects.includes("list"),
    channelsOf: subjects.includes("channels") ? itsChannels : null,
    invites: subjects.includes("invites"),
    newcomer: hasJoined ? { guildId, userId } : null,
  };
}

/** Of several newcomers the last one is welcomed: all of them are one notice. */
export function bothChanges(one: GuildChanges, next: GuildChanges): GuildChanges {
  return {
    list: one.list || next.list,
    channelsOf: bothGuilds(one.channelsOf, next.channelsOf),
    invites: one.invites || next.invites,
    newcomer: next.newcomer ?? one.newcomer,
  };
}

type SomeGuilds = GuildChanges["channelsOf"];

function bothGuilds(one: SomeGuilds, next: SomeGuilds): SomeGuilds {
  if (!one || !next) return one ?? next;
  return one === "all" || next === "all" ? "all" : new Set([...one, ...next]);
}
