/*
 * Joins the guild modules into one section for the rest of the service. It registers their
 * endpoints and events, tells whom a user shares guilds with, and clears up after a deleted
 * account.
 */
import type { Id } from "../../src/core/records";
import type { Api } from "../kernel/api";
import type { Gateway } from "../kernel/gateway";
import type { Service } from "../kernel/service";
import { achievementEndpoints } from "./achievements";
import { memberIds } from "./announce";
import { categoryEndpoints } from "./categories";
import { channelEvents } from "./channelEvents";
import { channelEndpoints } from "./channels";
import { deleteGuild } from "./founding";
import { guildChangeEndpoints } from "./guildChanges";
import { guildEndpoints } from "./guilds";
import { historyEndpoints } from "./history";
import { inviteEndpoints } from "./invites";
import { handOver, memberEndpoints, removeMember } from "./members";
import { moderationEndpoints } from "./moderation";
import { overrideEndpoints } from "./overrides";
import { watchPenalties } from "./penalties";
import { proReminderEndpoints } from "./pro";
import { roleEndpoints } from "./roles";
import { guilds, guildsOf, invitations, members } from "./rows";
import { storeEndpoints } from "./store";

/** Guilds with everything in them. */
export const guildSection = {
  endpoints(api: Api): void {
    guildEndpoints(api);
    guildChangeEndpoints(api);
    memberEndpoints(api);
    moderationEndpoints(api);
    channelEndpoints(api);
    categoryEndpoints(api);
    roleEndpoints(api);
    overrideEndpoints(api);
    inviteEndpoints(api);
    historyEndpoints(api);
    storeEndpoints(api);
    achievementEndpoints(api);
    proReminderEndpoints(api);
  },
  events(gateway: Gateway, service: Service): void {
    channelEvents(gateway);
    watchPenalties(service);
  },
  // Somebody who shares two guilds with the user is in the list twice.
  circle: (service: Service, userId: Id): Id[] =>
    guildsOf(service, userId).flatMap((guild) => memberIds(service, guild.id)),
  /** The guilds of the user pass to whoever has been there longest. */
  accountDeleted(service: Service, userId: Id): void {
    for (const member of members(service).where("userId", userId)) {
      const guild = guilds(service).get(member.guildId)!;
      // The first other member in the order of memberIds inherits. There is none when the user was
      // alone.
      const heirId = memberIds(service, guild.id).find((id) => id !== userId);
      if (guild.ownerId === userId && heirId) handOver(service, guild, heirId);
      // Reads the owner anew, since handOver has just changed it. With an heir, the user now
      // leaves like any other member; without one he still owns the guild, and it is deleted.
      if (guild.ownerId === userId) deleteGuild(service, guild);
      else removeMember(service, member, "Учётная запись удалена.");
    }
    // Invitations to guilds he never joined have no member row, so the loop above doesn't reach
    // them.
    invitations(service).deleteWhere((invitation) => invitation.toId === userId);
  },
};
