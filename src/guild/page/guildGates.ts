/*
 * Turns the guild, the open channel and two sets of permission keys into one flat record of yes
 * and no answers. It keeps no state and subscribes to nothing, so the caller has to compute it
 * again when a fact or the user changes.
 */
import { ownerIdOf, toId } from "../../core/recordFields";
import type { Id, PermissionKey } from "../../core/records";
import type { GuildState } from "./guildState";

/**
 * Derived from the returned object, so a gate added there appears in the type by itself.
 */
export type GuildGates = Readonly<ReturnType<typeof guildGates>>;

type Facts = Pick<
  GuildState,
  "guild" | "activeChannel" | "guildPermissions" | "channelPermissions"
>;

/** What the user may do in the open guild and in its open channel. */
export function guildGates(facts: Facts, userId: Id | null) {
  const { guild, activeChannel, guildPermissions, channelPermissions } = facts;
  // Before both the user and the guild are known, nobody is the owner.
  const isOwner = userId !== null && guild !== null && ownerIdOf(guild) === userId;
  // One of the keys is enough: "guild.invite" alone allows inviting. An owner passes without any
  // key.
  const inGuild = (...keys: PermissionKey[]): boolean =>
    isOwner || keys.some((key) => guildPermissions.has(key));
  // The service lists an owner's keys for a channel too, and takes away what nobody may do there.
  const inChannel = (key: PermissionKey): boolean => channelPermissions?.has(key) ?? false;

  const channelId = toId(activeChannel?.id);
  // Without the null test, having no open channel would match a guild that has no system channel.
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
    // Nothing is refused before the rights in the channel are known.
    canSendMessages:
      !isSystemChannel &&
      !isPostChannel &&
      (channelPermissions === null || inChannel("message.send")),
    canManageMessages: inChannel("message.manage"),
    canMentionEveryone: inChannel("mention.everyone"),
    canMentionRoles: inChannel("mention.roles"),
    canPublishPosts: isPostChannel && inChannel("post.publish"),
    canCommentPosts: isPostChannel && inChannel("post.comment"),
    canReactPosts: isPostChannel,
  };
}
