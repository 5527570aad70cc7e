/*
 * Handles two ways of asking people into a guild: links with a code, which may be limited in uses
 * and time, and invitations addressed to one user. Using either ends in addMember, which refuses
 * banned users and clears the newcomer's invitations to that guild. goodInvite and ownInvitation
 * decide whether a link or an invitation may be used, and throw before anything is changed.
 * Managing links needs rights in the guild, while answering an invitation needs only that it is
 * addressed to the caller.
 */
import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { GuildInvite, Id, PendingGuildInvite } from "../../src/core/records";
import { friendIds } from "../accounts/friends";
import { summaryById } from "../accounts/users";
import type { Api, Call } from "../kernel/api";
import { anId, aTerm } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { inMinutes, isoNow, isOver } from "../kernel/time";
import { pick } from "../kernel/world";
import { enterGuild, memberOf } from "./access";
import { syncGuildLists } from "./announce";
import { addMember } from "./members";
import {
  guilds,
  invitations,
  invites,
  type GuildRow,
  type InvitationRow,
  type InviteRow,
} from "./rows";

const HOW_MANY_USES = "Укажите, сколько раз можно войти: целое число, 0 без ограничения.";
/**
 * Both may be missing or null. A missing maxUses is stored as 0, which means no limit, and a
 * missing term as no end.
 */
const limits = {
  maxUses: z.int(HOW_MANY_USES).min(0, HOW_MANY_USES).nullish(),
  expiresInMinutes: aTerm(0).nullish(),
};

/** A link for whoever has it. */
export function createInvite(
  service: Service,
  guild: GuildRow,
  given: Partial<InviteRow> = {},
): InviteRow {
  // What is given is spread last and wins over the defaults. A key present with the value
  // undefined would win too, so callers should leave it out or fill it in. Six random bytes give a
  // code of 8 characters.
  return invites(service).insert({
    guildId: guild.id,
    code: randomBytes(6).toString("base64url"),
    createdAt: isoNow(service),
    usedCount: 0,
    maxUses: 0,
    expiresAt: null,
    ...given,
  });
}

/** Asks one user in; asking twice changes nothing. */
export function inviteUser(service: Service, guild: GuildRow, fromId: Id, toId: Id): void {
  const rows = invitations(service);
  // The sender isn't compared: when a second friend invites the same user to the same guild, the
  // first invitation stays with its first sender and no new event goes out.
  if (rows.find((row) => row.guildId === guild.id && row.toId === toId)) return;
  const createdAt = isoNow(service);
  const row = rows.insert({ guildId: guild.id, fromId, toId, createdAt });
  // In the event the invitation's id is called inviteId, while the pending list calls it id.
  const { id: inviteId, ...invitation } = invitationRecord(service, row);
  service.gateway.toUser(toId, "guild.invite", { inviteId, ...invitation });
  syncGuildLists(service, [toId], guild.id, "invite-created");
}

export function inviteEndpoints({ signedIn }: Api): void {
  signedIn.get("/invites/info/:code", (call) => {
    const invite = goodInvite(call);
    return { guild: { name: guilds(call.service).get(invite.guildId)!.name } };
  });
  signedIn.post("/invites/join/:code", (call) => {
    const { service, user } = call;
    const invite = goodInvite(call);
    const { guildId } = invite;
    // A member who opens the link again gets the guild's id without using the link up.
    if (!memberOf(service, guildId, user.id)) {
      // Must come before the count: addMember throws for a banned user, and his attempt then costs
      // the link no use.
      addMember(service, guilds(service).get(guildId)!, user.id);
      invite.usedCount += 1;
    }
    return { guildId };
  });

  signedIn.post("/invites/:guildId/create", limits, (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "guild.invite", "guild.manage");
    const { maxUses, expiresInMinutes } = call.body;
    // The loose comparison catches null and undefined but lets 0 through to inMinutes.
    const expiresAt = expiresInMinutes == null ? null : inMinutes(call.service, expiresInMinutes);
    return inviteRecord(createInvite(call.service, guild, { maxUses: maxUses ?? 0, expiresAt }));
  });
  signedIn.get("/invites/:guildId/list", (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "guild.manage");
    return invites(call.service)
      .filter((invite) => invite.guildId === guild.id)
      .map(inviteRecord);
  });
  signedIn.delete("/invites/:guildId/:inviteId", (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "guild.manage");
    const invite = invites(call.service).get(call.id("inviteId"));
    // Covers two cases at once: no such link, where the left side is undefined, and a link of
    // another guild, whose id would otherwise let a manager here delete it.
    if (invite?.guildId !== guild.id) throw refuse.unknown();
    invites(call.service).delete(invite.id);
  });

  signedIn.post("/invites/:guildId/invite-friend", { friendId: anId }, (call) => {
    const { service, user, body } = call;
    const { guild } = enterGuild(call, call.id("guildId"), "guild.invite", "guild.manage");
    const { friendId } = body;
    // Only friends can be invited this way, whatever rights the caller has in the guild.
    if (!friendIds(service, user.id).includes(friendId)) throw refuse.unknown();
    // Somebody who is already inside gets no invitation, and the answer tells the client so.
    const alreadyMember = memberOf(service, guild.id, friendId) !== undefined;
    if (!alreadyMember) inviteUser(service, guild, user.id, friendId);
    return { alreadyMember };
  });
  signedIn.get("/invites/pending", ({ service, user }) =>
    invitations(service)
      .filter((row) => row.toId === user.id)
      .map((row) => invitationRecord(service, row)),
  );
  signedIn.post("/invites/:inviteId/accept", (call) => {
    // The invitation isn't deleted here, because addMember removes it when the user joins.
    const { guildId } = ownInvitation(call);
    addMember(call.service, guilds(call.service).get(guildId)!, call.user.id);
  });
  signedIn.post("/invites/:inviteId/reject", (call) => {
    const { id, guildId } = ownInvitation(call);
    invitations(call.service).delete(id);
    // Only the user who refused is told, so that his other open clients drop the invitation; the
    // sender hears nothing from here.
    syncGuildLists(call.service, [call.user.id], guildId, "invite-rejected");
  });
}

/** Members may open a link again that has no use left. */
function goodInvite({ service, user, text }: Call): InviteRow {
  const invite = invites(service).find((row) => row.code === text("code"));
  // Stands before the checks of uses and time, so an expired link works for members too.
  if (invite && memberOf(service, invite.guildId, user.id)) return invite;
  // With maxUses 5 the link is spent once usedCount reaches 5; with maxUses 0 it is not spent at
  // any count.
  const isSpent = invite && invite.maxUses > 0 && invite.usedCount >= invite.maxUses;
  if (!invite || isSpent || isOver(service, invite.expiresAt))
    throw refuse.unknown("Приглашение недействительно.");
  return invite;
}

function ownInvitation(call: Call): InvitationRow {
  const row = invitations(call.service).get(call.id("inviteId"));
  // Somebody else's invitation is refused exactly like a missing one, so ids can't be tried out to
  // learn which exist.
  if (row?.toId !== call.user.id) throw refuse.unknown();
  return row;
}

function inviteRecord(row: InviteRow): GuildInvite {
  // The fields are named one by one, so a new column of the row stays inside until it is added
  // here.
  return pick(row, "id", "code", "usedCount", "maxUses", "expiresAt", "createdAt");
}

function invitationRecord(service: Service, row: InvitationRow): PendingGuildInvite {
  // The invited user isn't a member yet, so he gets a few describing fields instead of the whole
  // guildRecord.
  const { id, name, image, isOfficial, description } = guilds(service).get(row.guildId)!;
  return {
    id: row.id,
    guild: { id, name, image, isOfficial, description },
    fromUser: summaryById(service, row.fromId),
    createdAt: row.createdAt,
  };
}
