import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import { createChannelCategory } from "../../core/api/categories";
import {
  createChannel,
  deleteChannel,
  moveChannel,
  reorderChannels,
} from "../../core/api/channels";
import { refusalMessage } from "../../core/api/refusal";
import { ordersInTurn } from "../../core/guilds/ordersInTurn";
import type { Places } from "../../core/guilds/ordersInTurn";
import type { Channel, ChannelCategory, ChannelType, Id } from "../../core/records";
import type { GuildGates } from "./guildGates";
import { withPositions } from "./guildLists";
import type { GuildState } from "./guildState";

export interface NewChannel {
  name: string;
  type: ChannelType;
  categoryId: Id;
}

/** How managers change the guild's channels. */
export interface ChannelChanges {
  // Refused, these two tell so in the line above the page.
  /** Into another category, where the service finds it a place. */
  readonly moveChannel: (channelId: Id, categoryId: Id) => Promise<void>;
  /** Gives the channels of one group the order of the ids; shown at once. */
  readonly reorderChannels: (orderedIds: readonly Id[]) => Promise<void>;

  // These fail, for the dialog that asks for them. A name that exists is a failure too.
  readonly createChannel: (channel: NewChannel) => Promise<Channel>;
  readonly createCategory: (name: string) => Promise<ChannelCategory>;
  readonly deleteChannel: (channelId: Id) => Promise<void>;
}

export interface ChangeDependencies {
  guild: StoreApi<GuildState>;
  gates: () => GuildGates;
}

export function channelChanges({ guild, gates }: ChangeDependencies): ChannelChanges {
  /** Of the guild whose channels were arranged last. */
  let order: { guildId: Id; change: (places: Places) => Promise<boolean> } | null = null;

  function beginOrder(guildId: Id) {
    const ifOpen = (change: () => void): void => {
      if (guild.getState().guildId === guildId) change();
    };
    const change = ordersInTurn({
      send: (places) => reorderChannels(guildId, [...places]),
      show: (wantedPlaces) => ifOpen(() => guild.setState({ wantedPlaces })),
      take: (places) =>
        ifOpen(() =>
          guild.setState(({ channels }) => ({ channels: withPositions(channels, places) })),
        ),
      refuse: (refusal) =>
        ifOpen(() => {
          const { setRefusal, refreshGuild } = guild.getState();
          setRefusal(refusalMessage(refusal) ?? "Не удалось сохранить порядок каналов.");
          void refreshGuild();
        }),
    });
    return { guildId, change };
  }

  return {
    async moveChannel(channelId, categoryId) {
      if (!gates().canManageChannels) return;
      await attempt(() => moveChannel(channelId, categoryId), {
        isCurrent: whileOpen(guild),
        take({ category = null, position }) {
          guild.setState(({ channels }) => ({
            channels: channels.map((channel) =>
              channel.id === channelId
                ? { ...channel, category, position: position ?? channel.position }
                : channel,
            ),
          }));
        },
        failure: "Не удалось переместить канал.",
        show: ({ error }) => guild.setState({ refusal: error }),
      });
    },

    async reorderChannels(orderedIds) {
      const { guildId, wantedPlaces, setRefusal } = guild.getState();
      if (!gates().canManageChannels || guildId === null || orderedIds.length === 0) return;
      setRefusal(null);
      if (order?.guildId !== guildId) order = beginOrder(guildId);
      // Another group's order may still be on its way.
      const others = wantedPlaces?.filter(({ id }) => !orderedIds.includes(id)) ?? [];
      await order.change([
        ...others,
        ...orderedIds.map((id, index) => ({ id, position: index + 1 })),
      ]);
    },

    async createChannel({ name, type, categoryId }) {
      const isOpen = whileOpen(guild);
      const { guildId, channels, upsertChannel } = guild.getState();
      const namesakes = channels.filter(
        (channel) => channel.type === type && channel.category?.id === categoryId,
      );
      requireNewName(name, namesakes);
      const channel = await createChannel(guildId!, name, type, categoryId);
      if (isOpen()) upsertChannel(channel);
      return channel;
    },

    async createCategory(name) {
      const isOpen = whileOpen(guild);
      const { guildId, categories, upsertCategory } = guild.getState();
      requireNewName(name, categories);
      const category = await createChannelCategory(guildId!, name);
      if (isOpen()) upsertCategory(category);
      return category;
    },

    async deleteChannel(channelId) {
      const isOpen = whileOpen(guild);
      await deleteChannel(channelId);
      if (isOpen()) guild.getState().removeChannel(channelId);
    },
  };
}

function requireNewName(name: string, existing: readonly { name: string }[]): void {
  const isTaken = existing.some((one) => one.name.toLowerCase() === name.toLowerCase());
  if (isTaken) throw new Error("The name is taken.");
}

/** Neither answer nor refusal concerns a guild that was opened meanwhile. */
export function whileOpen(guild: StoreApi<GuildState>): () => boolean {
  const { guildId } = guild.getState();
  return () => guild.getState().guildId === guildId;
}
