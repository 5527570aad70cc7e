import type { GuildInvite, Id, PendingGuildInvite } from "../records";
import { apiClient } from "./apiClient";
import { linkForOthers } from "./baseAddresses";
import { changingMyGuilds } from "./guilds";
import { pathSegment } from "./pathSegment";

const DEFAULT_INVITE_MINUTES = 60;

/** Values may come straight from input fields. */
export interface InviteOptions {
  /** Without a lifetime above 0 the invitation has no end. */
  expiresInMinutes?: number | string | null;
  /** 0, or anything that is no number above it: no limit. */
  maxUses?: number | string | null;
}

/** A bare number is the lifetime in minutes. */
export async function createInvite(
  guildId: Id,
  options: number | InviteOptions = DEFAULT_INVITE_MINUTES,
): Promise<GuildInvite> {
  const { expiresInMinutes, maxUses } =
    typeof options === "number" ? { expiresInMinutes: options, maxUses: undefined } : options;
  return (
    await apiClient.post<GuildInvite>(`/invites/${guildId}/create`, {
      expiresInMinutes: wholeAboveZero(expiresInMinutes),
      maxUses: maxUses == null ? undefined : (wholeAboveZero(maxUses) ?? 0),
    })
  ).data;
}

/** The page that opens it leads into the guild. */
export function buildGuildInviteLink(code: string | null | undefined): string {
  return code ? linkForOthers(`/invite/${code}`) : "";
}

function wholeAboveZero(value: number | string | null | undefined): number | undefined {
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? Math.floor(number) : undefined;
}

/** What may be known of the invitation before joining. */
export async function getInviteInfo(code: string): Promise<{ guild: { name: string } }> {
  return (await apiClient.get<{ guild: { name: string } }>(`/invites/info/${pathSegment(code)}`))
    .data;
}

export async function joinByInvite(code: string): Promise<{ guildId: Id }> {
  const join = apiClient.post<{ guildId: Id }>(`/invites/join/${pathSegment(code)}`);
  return (await changingMyGuilds(join)).data;
}

export async function inviteFriendToGuild(
  guildId: Id,
  friendId: Id,
): Promise<{ alreadyMember: boolean }> {
  return (
    await apiClient.post<{ alreadyMember: boolean }>(`/invites/${guildId}/invite-friend`, {
      friendId,
    })
  ).data;
}

export async function getGuildInvites(guildId: Id): Promise<GuildInvite[]> {
  return (await apiClient.get<GuildInvite[]>(`/invites/${guildId}/list`)).data;
}

export async function revokeGuildInvite(guildId: Id, inviteId: Id): Promise<void> {
  await apiClient.delete(`/invites/${guildId}/${inviteId}`);
}

/** The invitations addressed to the signed-in user. */
export async function getPendingGuildInvites(): Promise<PendingGuildInvite[]> {
  return (await apiClient.get<PendingGuildInvite[]>("/invites/pending")).data;
}

export async function acceptGuildInvite(inviteId: Id): Promise<void> {
  await changingMyGuilds(apiClient.post(`/invites/${inviteId}/accept`));
}

export async function rejectGuildInvite(inviteId: Id): Promise<void> {
  await apiClient.post(`/invites/${inviteId}/reject`);
}
