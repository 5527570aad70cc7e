import { getGuildMembers } from "../api/guildMembers";
import { shownName } from "../people/shownName";
import { formatDisplayName } from "../people/userTag";
import { listOf, toId, userImageOf, userOf } from "../recordFields";
import type { Id } from "../records";
import type { KnownGuild } from "./knownGuilds";
import type { NoticeDependencies } from "./raiseNotice";

/** Tells the owner of a guild who has joined it, unless he has left again. `since`: he was there by then. */
export async function tellOfNewMember(
  { notices }: NoticeDependencies,
  guild: KnownGuild,
  joinedId: Id,
  since: number,
): Promise<void> {
  const people = await getGuildMembers(guild.id, since).then(
    (members) => listOf(members).map(userOf),
    // He has joined all the same.
    () => null,
  );
  const joined = people?.find(({ id }) => toId(id) === joinedId);
  if (people && !joined) return;
  notices.getState().pushSystemNotification({
    title: "Новый участник на сервере",
    text: `${joined ? formatDisplayName(joined) : "Новый участник"} присоединился к «${shownName(guild.name)}».`,
    actionPath: `/guilds/${guild.id}`,
    collapseKey: `guild-member:${guild.id}`,
    avatar: guild.image ?? (joined && userImageOf(joined)),
    label: guild.name,
    category: "guild-member",
  });
}
