/*
 * Lets members of a guild kick, ban, mute and deafen others, lift those penalties and list the
 * bans. An action on a member first goes through target, which checks the right, the guild and the
 * rank, and only then changes anything. Bans are rows of their own, because the member row goes
 * with the removal, while a mute or deafening is a time on the member row.
 */
import type { PermissionKey } from "../../src/core/records";
import { summaryById } from "../accounts/users";
import type { Api, Call } from "../kernel/api";
import { aTerm, aText } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import { inMinutes } from "../kernel/time";
import { enterGuild, requireAbove } from "./access";
import { bansOf, removeMember } from "./members";
import { punish } from "./penalties";
import { rankOf } from "./permissions";
import { bans, members, type MemberRow } from "./rows";

const reason = aText(500).nullish();

export function moderationEndpoints({ signedIn }: Api): void {
  signedIn.post("/guilds/:id/members/:memberId/kick", { reason }, (call) => {
    removeMember(call.service, target(call, "member.kick"), told("Вас исключили", call.body));
  });
  signedIn.post(
    "/guilds/:id/members/:memberId/ban",
    { reason, durationMinutes: aTerm().nullish() },
    (call) => {
      // Comes before the bans are touched, so a refused call leaves an earlier ban as it was.
      const member = target(call, "member.ban");
      const { guildId, userId } = member;
      const { reason: why, durationMinutes } = call.body;
      // A new ban replaces the old one with its reason and term, so a user has one row in a guild,
      // which unban relies on.
      bans(call.service).deleteWhere((b) => b.guildId === guildId && b.userId === userId);
      bans(call.service).insert({
        guildId,
        userId,
        reason: why || null,
        until: durationMinutes ? inMinutes(call.service, durationMinutes) : null,
      });
      removeMember(call.service, member, told("Вас забанили", call.body));
    },
  );

  // Each row makes two addresses, such as "mute" and "unmute", under the same right. The literal
  // types let key and field fit what target and punish accept.
  const penalties = [
    { key: "member.mute", path: "mute", field: "mutedUntil" },
    { key: "member.deafen", path: "deafen", field: "deafenedUntil" },
  ] as const;
  for (const { key, path, field } of penalties) {
    const member = "/guilds/:id/members/:memberId";
    signedIn.post(`${member}/${path}`, { reason, durationMinutes: aTerm() }, (call) => {
      punish(call.service, target(call, key), field, call.body.durationMinutes);
    });
    signedIn.post(`${member}/un${path}`, (call) => {
      punish(call.service, target(call, key), field, null);
    });
  }

  signedIn.get("/guilds/:id/members/bans", (call) => {
    const anyOf = ["member.kick", "member.ban", "member.mute", "member.deafen"] as const;
    const { guild } = enterGuild(call, call.id("id"), ...anyOf);
    return bansOf(call.service, guild.id).map(({ id, userId, reason: why, until }) => ({
      id,
      user: summaryById(call.service, userId),
      reason: why,
      expiresAt: until,
    }));
  });
  // Takes the user's id, not a member id as the other actions do, since a banned person has no
  // member row here.
  signedIn.post("/guilds/:id/members/bans/:userId/unban", (call) => {
    const { guild } = enterGuild(call, call.id("id"), "member.ban");
    const ban = bansOf(call.service, guild.id).find((row) => row.userId === call.id("userId"));
    bans(call.service).delete(found(ban).id);
  });
}

/** The member whom the call means, if its user may act on him. */
function target(call: Call<unknown>, key: PermissionKey): MemberRow {
  const { guild } = enterGuild(call, call.id("id"), key);
  const member = members(call.service).get(call.id("memberId"));
  // A missing member and one of another guild get the same answer. The check also keeps a right
  // held in one guild from reaching into another.
  if (member?.guildId !== guild.id) throw refuse.unknown();
  if (member.userId === guild.ownerId) throw refuse.right();
  requireAbove(call, guild, rankOf(call.service, guild, member));
  return member;
}

/**
 * An empty reason counts as none: "спам" gives "Вас исключили. Причина: спам", and "" gives "Вас
 * исключили."
 */
function told(what: string, { reason: why }: { reason?: string | null }): string {
  return why ? `${what}. Причина: ${why}` : `${what}.`;
}
