/*
 * Answers the reading requests about guilds: the user's own list, the ranking of public guilds,
 * and one guild with the caller's rights and voice rooms. Requests that name a guild pass
 * enterGuild first, while the ranking needs no membership and filters by isPublic instead. Both
 * answers about voice go through visibleVoiceRooms, so a channel the member can't view doesn't
 * give away who is talking in it.
 */
import { summaryById } from "../accounts/users";
import type { Api } from "../kernel/api";
import type { Service } from "../kernel/service";
import { limitOf } from "../messages/pages";
import { enterGuild } from "./access";
import { guildRecord } from "./guildRecord";
import { channelRights } from "./permissions";
import { guilds, members, type MemberRow } from "./rows";
import { voiceRoomsOf } from "./voiceRooms";

export function guildEndpoints({ signedIn }: Api): void {
  signedIn.get("/guilds", ({ service, user }) =>
    members(service)
      .where("userId", user.id)
      .map((member) => {
        const guild = guilds(service).get(member.guildId)!;
        const talking = visibleVoiceRooms(service, member).flatMap(([, users]) => users);
        const voiceUsers = talking.map(({ userId }) => summaryById(service, userId));
        return { ...guildRecord(service, guild, user), voiceUsers };
      }),
  );
  signedIn.get("/guilds/top", (call) => {
    const category = call.query("category");
    const list = guilds(call.service)
      .filter((guild) => guild.isPublic && (!category || guild.publicCategory === category))
      .map((guild) => guildRecord(call.service, guild));
    // Any value but "coins" ranks by memberCount. That count exists only in the finished record,
    // so the records are built before sorting.
    const metric = call.query("metric") === "coins" ? "coinsBalance" : "memberCount";
    // The sign turns only the metric. Guilds 3 and 7 with equal values stay in the order 3, 7
    // whichever way the list is sorted.
    const sign = call.query("sort") === "asc" ? 1 : -1;
    return list
      .toSorted((a, b) => sign * ((a[metric] ?? 0) - (b[metric] ?? 0)) || a.id - b.id)
      .slice(0, limitOf(call, 100));
  });
  signedIn.get("/guilds/:id", (call) =>
    guildRecord(call.service, enterGuild(call, call.id("id")).guild, call.user),
  );
  signedIn.get("/guilds/:id/permissions", (call) => [...enterGuild(call, call.id("id")).rights]);
  signedIn.get("/voice/guild/:guildId/users", (call) => {
    const { member } = enterGuild(call, call.id("guildId"));
    return visibleVoiceRooms(call.service, member).map(([{ id }, users]) => ({
      channelId: id,
      users,
    }));
  });
}

/** The rooms with people in them, as far as the member sees the channels. */
function visibleVoiceRooms(service: Service, member: MemberRow) {
  return voiceRoomsOf(service, member.guildId).filter(([channel]) =>
    channelRights(service, channel)(member).has("channel.view"),
  );
}
