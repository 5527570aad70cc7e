/*
 * Sends a manager's changes of channels and categories to the service and brings the answers into
 * the guild store. Moving and reordering check the user's rights first and put a refusal into the
 * store; creating and deleting let the failure through to their caller. The guild may be switched
 * while a request runs, so each change remembers the guild it began in and leaves the store alone
 * once another is open. Reorderings of one guild share a single queue.
 */
import type { StoreApi } from "zustand";
import { attempt, wordsFor } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { createChannelCategory, listChannelCategories } from "../../core/api/categories";
import {
  createChannel,
  deleteChannel,
  getChannelsByGuild,
  moveChannel,
  reorderChannels,
} from "../../core/api/channels";
import { createOnce, removeOnce } from "../../core/api/listedOnce";
import { SERVICE_SILENT } from "../../core/api/refusal";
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

  /** In one category there are no two channels of one name and type. */
  readonly isNameTaken: (channel: NewChannel) => boolean;

  // These fail, for the dialog that asks for them.
  readonly createChannel: (channel: NewChannel) => Promise<Channel>;
  /** A name that exists is a failure too. */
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

  // The callbacks are bound to the guild they began with, not to the one open when they run. If
  // guild 2 is opened before the answer for guild 1 comes, ifOpen drops it, and neither places nor
  // a refusal of guild 1 reach the page of guild 2.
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
      // After a refusal the page can no longer tell which order the service holds, so besides
      // showing the words it reads the guild again.
      refuse: (refusal) =>
        ifOpen(() => {
          const { setRefusal, refreshGuild } = guild.getState();
          const failure = "Не удалось сохранить порядок каналов.";
          setRefusal(wordsFor(refusal, { failure, silence: SERVICE_SILENT }));
          void refreshGuild();
        }),
    });
    return { guildId, change };
  }

  return {
    async moveChannel(channelId, categoryId) {
      if (!gates().canManageChannels) return;
      // The moveChannel called here is the imported request, since a method's name is not in scope
      // in its own body. The same goes for the other methods that share a name with their request.
      await attempt(() => moveChannel(channelId, categoryId), {
        isCurrent: whileOpen(guild),
        take({ category = null, position }) {
          // The list is taken from the store when the answer comes, so channels that changed
          // meanwhile are kept. An answer without a category puts the channel in none, and one
          // without a position leaves the old number.
          guild.setState(({ channels }) => ({
            channels: channels.map((channel) =>
              channel.id === channelId
                ? { ...channel, category, position: position ?? channel.position }
                : channel,
            ),
          }));
        },
        failure: "Не удалось переместить канал.",
        silence: SERVICE_SILENT,
        show: refusalOn(guild),
      });
    },

    async reorderChannels(orderedIds) {
      const { guildId, wantedPlaces, setRefusal } = guild.getState();
      if (!gates().canManageChannels || guildId === null || orderedIds.length === 0) return;
      setRefusal(null);
      if (order?.guildId !== guildId) order = beginOrder(guildId);
      // Another group's order may still be on its way.
      const others = wantedPlaces?.filter(({ id }) => !orderedIds.includes(id)) ?? [];
      // Places count from 1 within a group. With 7 at 1 and 8 at 2 still wanted, the order [6, 5]
      // sends 7 at 1, 8 at 2, 6 at 1 and 5 at 2; without the others, the new wish would drop
      // theirs.
      await order.change([
        ...others,
        ...orderedIds.map((id, index) => ({ id, position: index + 1 })),
      ]);
    },

    isNameTaken: (meant) => guild.getState().channels.some((channel) => isNamesake(channel, meant)),
    async createChannel(meant) {
      // Taken before the request, as whileOpen remembers the guild that is open at this moment.
      // After the await it would compare the new guild with itself.
      const isOpen = whileOpen(guild);
      const { channels, upsertChannel } = guild.getState();
      const guildId = guild.getState().guildId!;
      const channel = await createOnce({
        create: () => createChannel(guildId, meant.name, meant.type, meant.categoryId),
        list: () => getChannelsByGuild(guildId, { force: true }),
        known: channels,
        isMeant: (one) => isNamesake(one, meant),
      });
      // The caller gets the channel in either case; only the list on the page depends on the guild
      // still being open.
      if (isOpen()) upsertChannel(channel);
      return channel;
    },

    async createCategory(name) {
      const isOpen = whileOpen(guild);
      const { categories, upsertCategory } = guild.getState();
      const guildId = guild.getState().guildId!;
      const isMeant = (one: ChannelCategory): boolean => isSameName(one.name, name);
      // Thrown before anything is sent, so a name that the page already knows costs no request.
      if (categories.some(isMeant)) throw new Error("The name is taken.");
      const category = await createOnce({
        create: () => createChannelCategory(guildId, name),
        list: () => listChannelCategories(guildId),
        known: categories,
        isMeant,
      });
      if (isOpen()) upsertCategory(category);
      return category;
    },

    async deleteChannel(channelId) {
      const isOpen = whileOpen(guild);
      // The channel leaves the list only after this has succeeded. A failure skips the next line
      // and goes to the dialog.
      await removeOnce(() => deleteChannel(channelId));
      if (isOpen()) guild.getState().removeChannel(channelId);
    },
  };
}

/**
 * A channel without a category has undefined here, which equals no category id, so it is nobody's
 * namesake.
 */
function isNamesake(channel: Channel, { name, type, categoryId }: NewChannel): boolean {
  const isBeside = channel.type === type && channel.category?.id === categoryId;
  return isBeside && isSameName(channel.name, name);
}

/**
 * Only case is overlooked: "Chat" is the same name as "chat", but "chat " with a space at its end
 * is another.
 */
function isSameName(one: string, other: string): boolean {
  return one.toLowerCase() === other.toLowerCase();
}

/** Shows a change's refusal above the page. That one has succeeded says nothing of another. */
export function refusalOn(guild: StoreApi<GuildState>): (state: AttemptState) => void {
  // Busy with no error wipes the old line when a change begins, and an error replaces it. The
  // state of neither is passed over, because the line may by then belong to another change.
  return ({ busy, error }) => {
    if (busy || error !== null) guild.setState({ refusal: error });
  };
}

/** Neither answer nor refusal concerns a guild that was opened meanwhile. */
export function whileOpen(guild: StoreApi<GuildState>): () => boolean {
  // Compares ids only, so going from guild 1 to 2 and back to 1 counts as still open.
  const { guildId } = guild.getState();
  return () => guild.getState().guildId === guildId;
}
