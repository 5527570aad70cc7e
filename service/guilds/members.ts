/*
 * Carries people into and out of guilds and keeps everything tied to membership in step:
 * invitations, penalties, voice, live rooms and reading marks. The other ways in, such as links
 * and invitations, call addMember, which checks bans, stores the row through enlist and only then
 * announces it. removeMember undoes this and sets running penalties aside in leavers, where enlist
 * picks them up if the user returns. An owner who leaves must first go through handOver, so the
 * guild doesn't lose its owner.
 */
import { shownName } from "../../src/core/people/shownName";
import type { GuildMember, Id, Time } from "../../src/core/records";
import { greet } from "../accounts/presence";
import { summaryById } from "../accounts/users";
import type { Api } from "../kernel/api";
import { anId } from "../kernel/inputs";
import { found, Refusal, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow, isOver } from "../kernel/time";
import { forgetReads } from "../messages/reads";
import { enterGuild, memberOf } from "./access";
import { memberIds, roomOf, syncGuild, syncGuildLists } from "./announce";
import { tellGuildUpdated } from "./guildRecord";
import { postMessage } from "./messages";
import { watchPenalties } from "./penalties";
import { isRunning, rolesOf } from "./permissions";
import { rightsChanged } from "./rightsChanged";
import { roleRecord } from "./roles";
import {
  bans,
  channels,
  guilds,
  invitations,
  leavers,
  members,
  type BanRow,
  type GuildRow,
  type LeaverRow,
  type MemberRow,
} from "./rows";
import { expelFromVoice } from "./voiceRooms";

/** Every way into a guild ends here. Who is a member already stays as he is. */
export function addMember(
  service: Service,
  guild: GuildRow,
  userId: Id,
  joinedAt = isoNow(service),
): MemberRow {
  // Looked up before the bans and before any writing, so a repeated join sends no second notice or
  // event.
  const present = memberOf(service, guild.id, userId);
  if (present) return present;
  // Throws before anything is stored, so a refused user keeps his invitations and nobody is told.
  if (bansOf(service, guild.id).some((ban) => ban.userId === userId)) {
    throw new Refusal(403, "Вы забанены на этом сервере.");
  }
  const member = enlist(service, guild, userId, joinedAt);
  // Whichever way he came in, open invitations to this guild have no purpose now.
  invitations(service).deleteWhere((i) => i.guildId === guild.id && i.toId === userId);
  welcome(service, guild, member);
  // The guild hears who came; the next call tells the newcomer that his own list of guilds has
  // changed. Both need the member row to be stored already.
  syncGuild(service, guild.id, "member-added", userId);
  syncGuildLists(service, [userId], guild.id, "member-added");
  greet(service, memberIds(service, guild.id));
  return member;
}

/** Without a word to anybody, for the founder. */
export function enlist(service: Service, guild: GuildRow, userId: Id, joinedAt: Time): MemberRow {
  const isMeant = (row: LeaverRow) => row.guildId === guild.id && row.userId === userId;
  // Taking the row out of leavers also returns it, so the penalties move back into the membership
  // and no stale copy is left. Somebody who left without a running penalty has no row, and both
  // ends become null.
  const [left] = leavers(service).deleteWhere(isMeant);
  const { mutedUntil = null, deafenedUntil = null } = left ?? {};
  // Roles are not restored: whoever comes back starts without any.
  const values = { guildId: guild.id, userId, roleIds: [], joinedAt, mutedUntil, deafenedUntil };
  const member = members(service).insert(values);
  // A restored penalty needs its end watched again; a plain newcomer brings nothing to watch.
  if (left) watchPenalties(service);
  return member;
}

/** Every way out of a guild ends here; `reason` is what somebody in a voice room reads. */
export function removeMember(service: Service, member: MemberRow, reason: string): void {
  const { guildId, userId, mutedUntil, deafenedUntil } = member;
  expelFromVoice(service, guildId, reason, (_, id) => id === userId);
  members(service).delete(member.id);
  // What is kept is the time of the end, not what remains. Somebody muted for 10 minutes who
  // leaves after 3 and returns after 5 is muted for 5 more, so leaving gains him nothing.
  if (isRunning(service, mutedUntil) || isRunning(service, deafenedUntil)) {
    leavers(service).insert({ guildId, userId, mutedUntil, deafenedUntil });
  }
  // Leaving the live rooms stops further channel events to him. Forgetting the reading marks lets
  // unread counts start from the new joining time if he returns.
  for (const { id } of channels(service).where("guildId", guildId)) {
    service.gateway.leaveRoom(userId, roomOf(id));
    forgetReads(service, roomOf(id), userId);
  }
  syncGuild(service, guildId, "member-removed", userId);
  // He is no longer among the members, so he is addressed by his own id.
  syncGuildLists(service, [userId], guildId, "member-removed");
}

/** To another member, who holds every right from then on. */
export function handOver(service: Service, guild: GuildRow, heirId: Id): void {
  guild.ownerId = heirId;
  // The heir must already be a member; callers check that before they call.
  const heir = memberOf(service, guild.id, heirId)!;
  // Nobody may act on an owner, so that nobody could lift them.
  Object.assign(heir, { mutedUntil: null, deafenedUntil: null });
  rightsChanged(service, guild.id, "member-updated", heirId);
  tellGuildUpdated(service, guild);
}

export function bansOf(service: Service, guildId: Id): BanRow[] {
  // Bans that have run out are filtered at each reading, so one stops working on time even while
  // its row still exists.
  return bans(service).filter((ban) => ban.guildId === guildId && !isOver(service, ban.until));
}

export function memberEndpoints({ signedIn }: Api): void {
  signedIn.get("/guilds/:id/members", (call) => {
    const { guild } = enterGuild(call, call.id("id"));
    return memberRecords(call.service, guild);
  });
  signedIn.post("/guilds/:id/join", (call) => {
    const guild = found(guilds(call.service).get(call.id("id")));
    // A private guild answers like a missing one, so its id gives nothing away.
    if (!guild.isPublic) throw refuse.unknown();
    addMember(call.service, guild, call.user.id);
  });
  signedIn.post("/guilds/:id/leave", { newOwnerId: anId.nullish() }, (call) => {
    const { guild, member } = enterGuild(call, call.id("id"));
    if (guild.ownerId === call.user.id) {
      // A missing choice becomes 0, which matches no member. Comparing with member also refuses an
      // owner who names himself, and it works because both lookups give the same stored object.
      const heir = memberOf(call.service, guild.id, call.body.newOwnerId ?? 0);
      if (!heir || heir === member) throw refuse.input("Выберите нового владельца сервера.");
      // Must precede the removal: handOver looks the heir up among the members and gives him the
      // guild while the old owner is still there.
      handOver(call.service, guild, heir.userId);
    }
    removeMember(call.service, member, "Вы покинули сервер.");
  });
}

function memberRecords(service: Service, guild: GuildRow): GuildMember[] {
  // Role records are built once for the whole list. Each member's roles come out in the order of
  // rolesOf, not in the order they were assigned.
  const roles = rolesOf(service, guild).map(roleRecord);
  // An end that has passed goes out as null, even if the row still holds it.
  const running = (until: Time | null) => (isRunning(service, until) ? until : null);
  return members(service)
    .where("guildId", guild.id)
    .map(({ id, userId, roleIds, mutedUntil, deafenedUntil }) => ({
      id,
      user: summaryById(service, userId),
      roles: roles.filter((role) => roleIds.includes(role.id)),
      mutedUntil: running(mutedUntil),
      deafenedUntil: running(deafenedUntil),
    }));
}

function welcome(service: Service, guild: GuildRow, { userId, joinedAt }: MemberRow): void {
  // Without a system channel, or when its id leads to no channel, the newcomer joins without a
  // notice.
  const channel = guild.systemChannelId && channels(service).get(guild.systemChannelId);
  if (!channel) return;
  const { username } = summaryById(service, userId);
  const content = `${shownName(username)} теперь на сервере.`;
  // The notice carries the joining time itself, not the moment of posting, so the two agree
  // exactly.
  postMessage(service, channel, userId, { content, system: true, createdAt: joinedAt });
}
