/*
 * Gathers the functions that read a guild, change the order of its channels and fill or empty the
 * message caches into one object, passed through unchanged. A caller can be handed that object
 * whole instead of importing each function.
 */
import { listChannelCategories } from "../../core/api/categories";
import {
  invalidateChannelMessagesCache,
  invalidatePinnedMessagesCache,
  prefetchChannelMessages,
  prefetchPinnedMessages,
} from "../../core/api/channelMessages";
import {
  getChannelsByGuild,
  getMyChannelPermissions,
  moveChannel,
  reorderChannels,
} from "../../core/api/channels";
import { getGuildById, getGuildMembers, getGuildPermissions } from "../../core/api/guilds";
import { getGuildVoiceUsers } from "../../core/api/guildVoice";
import { listPublicRoles } from "../../core/api/roles";

/** What the guild page asks of the service for the guild itself. */
export const guildRequests = {
  getGuildById,
  getGuildMembers,
  getGuildPermissions,
  getGuildVoiceUsers,
  listChannelCategories,
  listPublicRoles,
  getChannelsByGuild,
  getMyChannelPermissions,
  moveChannel,
  reorderChannels,
  prefetchChannelMessages,
  prefetchPinnedMessages,
  invalidateChannelMessagesCache,
  invalidatePinnedMessagesCache,
};
/**
 * Derived from the object, so a function added above needs no second listing here.
 */
export type GuildRequests = typeof guildRequests;
