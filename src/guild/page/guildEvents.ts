import type { StoreApi } from "zustand";
import type { VoiceChannelUsers } from "../../core/api/guildVoice";
import { listenTo } from "../../core/gateway/listenTo";
import type { EventSource } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { Sync } from "../../core/recordFields";
import type { Channel, ChannelCategory, Id, Role } from "../../core/records";
import { changedParts } from "./changedParts";
import { isVisibleChannel, withoutRecord, withPositions, withRecord } from "./guildLists";
import type { ListPosition } from "./guildLists";
import type { GuildState } from "./guildState";

/** Each event carries some of these. */
interface GuildEvent extends Sync, Partial<VoiceChannelUsers> {
  guildId?: Id | null;
  userId?: Id | null;
  channel?: Channel | null;
  category?: ChannelCategory | null;
  categoryId?: Id | null;
  role?: Role | null;
  roleId?: Id | null;
  items?: ListPosition[] | null;
}

interface Followed {
  guildId: Id;
  guild: StoreApi<GuildState>;
  gateway: EventSource;
  userId: () => Id | null;
  /**
   * Asked when an event comes. Who may not manage channels gets to know by a reload which of them are
   * there for him.
   */
  canManageChannels: () => boolean;
  onHistoryCleared: (channelId: Id) => void;
  /** Who sits in one voice channel now. */
  onVoiceUsers: (channel: VoiceChannelUsers) => void;
}

/** Keeps the open guild in step with the service until the returned function is called. */
export function followGuildEvents(followed: Followed): () => void {
  const { guildId, guild, gateway, userId, canManageChannels, onHistoryCleared, onVoiceUsers } =
    followed;
  const { refreshGuild, refreshChanged, refreshPermissions, upsertChannel, removeChannel } =
    guild.getState();
  const { upsertCategory } = guild.getState();

  function takeChannel({ channel }: GuildEvent): void {
    const mayManage = canManageChannels();
    // A right that is withdrawn and given back between two reloads leaves a gap all the same.
    if (channel && (mayManage || !isVisibleChannel(channel))) upsertChannel(channel);
    if (!mayManage) void refreshChanged({ structure: true });
  }

  function takeCategory({ category }: GuildEvent): void {
    if (category) upsertCategory(category);
  }

  function takeRole({ role }: GuildEvent): void {
    if (toId(role?.id) !== null) {
      guild.setState(({ roles }) => ({ roles: withRecord(roles, role!) }));
    }
  }

  const listeners: Record<string, (event: GuildEvent) => void> = {
    "guild.sync": (event) => void refreshChanged(changedParts(event, userId())),
    // Whoever has lost the guild, or finds it deleted, is told here alone.
    "guilds.sync": (event) => void refreshChanged(changedParts(event, userId())),

    "guild.channel.created": takeChannel,
    "guild.channel.moved": takeChannel,
    "guild.channel.updated": takeChannel,
    "guild.channel.deleted"({ channelId }) {
      const id = toId(channelId);
      if (id !== null) removeChannel(id);
    },
    "guild.channel.cleared"({ channelId }) {
      const id = toId(channelId);
      if (id !== null) onHistoryCleared(id);
    },
    "guild.channels.reordered"({ items }) {
      if (!canManageChannels()) void refreshChanged({ structure: true });
      else guild.setState(({ channels }) => ({ channels: withPositions(channels, items) }));
    },

    "guild.category.created": takeCategory,
    "guild.category.updated": takeCategory,
    "guild.category.deleted"({ categoryId }) {
      const id = toId(categoryId);
      if (id === null) return;
      guild.setState(({ categories, channels }) => ({
        categories: withoutRecord(categories, id),
        channels: channels.map((channel) =>
          channel.category?.id === id ? { ...channel, category: null } : channel,
        ),
      }));
    },
    "guild.categories.reordered"({ items }) {
      guild.setState(({ categories }) => ({ categories: withPositions(categories, items) }));
    },

    "guild.role.created": takeRole,
    "guild.role.updated"(event) {
      takeRole(event);
      void refreshPermissions();
    },
    "guild.role.deleted"({ roleId }) {
      const id = toId(roleId);
      if (id === null) return;
      guild.setState(({ roles }) => ({ roles: withoutRecord(roles, id) }));
      void refreshPermissions();
      // They have it no longer.
      void refreshChanged({ people: true });
    },
    "guild.roles.reordered"({ items }) {
      guild.setState(({ roles }) => ({ roles: withPositions(roles, items) }));
    },

    "voice.channel.users"({ channelId, users, userIds }) {
      const id = toId(channelId);
      if (id !== null) onVoiceUsers({ channelId: id, users, userIds });
    },
  };

  /** An event that names no guild is the open one's. */
  function isForThisGuild(event: GuildEvent): boolean {
    return event.guildId == null || toId(event.guildId) === guildId;
  }

  const entries = Object.entries(listeners).map(([name, listener]) => [
    name,
    (event?: GuildEvent | null) => {
      if (isForThisGuild(event ?? {})) listener(event ?? {});
    },
  ]);
  return listenTo(gateway, {
    ...Object.fromEntries(entries),
    // Whatever happened without a connection has been missed.
    connect: () => void refreshGuild(),
  });
}
