import { ownerIdOf, toId, toIds } from "../../core/recordFields";
import type { Guild, Id, IdReference } from "../../core/records";
import { storedRecord } from "../../core/storedPreference";

/** So many of the user's own guilds show on the home page. */
export const SHOWN_LIMIT = 2;

export const chosenServers = storedRecord<readonly Id[]>({
  key: "homeMyServers",
  parse: (ids) => toIds(ids as IdReference[] | null).slice(0, SHOWN_LIMIT),
});

/** Guilds that the user runs, and those that he is merely in. */
export function splitByOwner(guilds: readonly Guild[], userId: Id | null) {
  const isOwn = (guild: Guild): boolean =>
    userId !== null && toId(guild.id) !== null && ownerIdOf(guild) === userId;
  return {
    own: guilds.filter(isOwn),
    others: guilds.filter((guild) => !isOwn(guild)),
  };
}

/** The chosen guilds that the user still runs; without any, the first of his guilds. */
export function shownIdsOf(chosen: readonly Id[], own: readonly Guild[]): Id[] {
  const ownIds = own.map(({ id }) => id);
  const kept = chosen.filter((id) => ownIds.includes(id));
  return kept.length > 0 ? kept : ownIds.slice(0, SHOWN_LIMIT);
}

/** At least one guild stays, and there is no room for a third. */
export function toggled(shown: readonly Id[], guildId: Id): readonly Id[] {
  if (shown.includes(guildId)) {
    return shown.length > 1 ? shown.filter((id) => id !== guildId) : shown;
  }
  return shown.length < SHOWN_LIMIT ? [...shown, guildId] : shown;
}
