import { ownerIdOf, toId } from "../../core/recordFields";
import type { Id, PermissionKey } from "../../core/records";
import type { GuildState, PermissionSet } from "./guildState";

/** What the user may do in the open guild and in its open channel. */
export interface GuildGates {
  readonly isOwner: boolean;

  readonly canManageGuild: boolean;
  readonly canInviteMembers: boolean;
  readonly canManageChannels: boolean;
  readonly canDeleteChannels: boolean;
  readonly canOpenChannelSettings: boolean;
  readonly canCreateChannels: boolean;
  readonly canMoveVoiceMembers: boolean;
  readonly canManageRoles: boolean;
  readonly canKickMembers: boolean;
  readonly canBanMembers: boolean;
  readonly canMuteMembers: boolean;
  readonly canDeafenMembers: boolean;

  readonly isSystemChannel: boolean;
  readonly isPostChannel: boolean;
  readonly canSendMessages: boolean;
  readonly canManageMessages: boolean;
  readonly canMentionEveryone: boolean;
  readonly canMentionRoles: boolean;
  readonly canPublishPosts: boolean;
  readonly canCommentPosts: boolean;
  readonly canReactPosts: boolean;
}

type Facts = Pick<
  GuildState,
  "guild" | "activeChannel" | "guildPermissions" | "channelPermissions"
>;

export function guildGates(facts: Facts, userId: Id | null): GuildGates {
  const isOwner = isGuildOwner(facts.guild, userId);
  const inGuild = (...keys: PermissionKey[]): boolean =>
    isOwner || holdsAny(facts.guildPermissions, keys);
  // The service lists an owner's keys for a channel too, and takes away what nobody may do there.
  const inChannel = (key: PermissionKey): boolean => facts.channelPermissions.has(key);

  const { activeChannel, guild } = facts;
  const channelId = toId(activeChannel?.id);
  const isSystemChannel = channelId !== null && channelId === toId(guild?.systemChannelId);
  const isPostChannel = activeChannel?.type === "post";
  const canManageChannels = inGuild("channel.manage");
  const canDeleteChannels = inGuild("channel.delete");
  return {
    isOwner,
    canManageGuild: inGuild("guild.manage"),
    canInviteMembers: inGuild("guild.manage", "guild.invite"),
    canManageChannels,
    canDeleteChannels,
    canOpenChannelSettings: canManageChannels || canDeleteChannels,
    canCreateChannels: inGuild("channel.create"),
    canMoveVoiceMembers: inGuild("voice.move"),
    canManageRoles: inGuild("role.manage"),
    canKickMembers: inGuild("member.kick"),
    canBanMembers: inGuild("member.ban"),
    canMuteMembers: inGuild("member.mute"),
    canDeafenMembers: inGuild("member.deafen"),
    isSystemChannel,
    isPostChannel,
    canSendMessages: inChannel("message.send") && !isSystemChannel && !isPostChannel,
    canManageMessages: inChannel("message.manage"),
    canMentionEveryone: inChannel("mention.everyone"),
    canMentionRoles: inChannel("mention.roles"),
    canPublishPosts: isPostChannel && inChannel("post.publish"),
    canCommentPosts: isPostChannel && inChannel("post.comment"),
    canReactPosts: isPostChannel,
  };
}

function isGuildOwner(guild: GuildState["guild"], userId: Id | null): boolean {
  return guild !== null && userId !== null && ownerIdOf(guild) === userId;
}

function holdsAny(permissions: PermissionSet, keys: readonly PermissionKey[]): boolean {
  return keys.some((key) => permissions.has(key));
}
