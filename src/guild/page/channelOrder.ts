/*
 * Moves one channel to a category or renumbers a whole list, changing the guild store and the
 * service together. A move waits for the answer before it touches the store; a reorder shows at
 * once and reloads the guild if the request fails. Both return without a request when the user may
 * not manage channels.
 */
import type { StoreApi } from "zustand";
import { moveChannel, reorderChannels } from "../../core/api/channels";
import { attempt } from "../../core/api/attempt";
import { withPositions } from "./guildLists";
import type { GuildState } from "./guildState";

interface Dependencies {
  guild: StoreApi<GuildState>;
  canManageChannels: () => boolean;
}

/** How managers arrange the channels. */
export function createChannelOrder({
  guild,
  canManageChannels,
}: Dependencies): Pick<GuildState, "moveChannel" | "reorderChannels"> {
  /** Neither answer nor refusal concerns a guild that was opened meanwhile. */
  function whileStillOpen(): () => boolean {
    // The id is read now, and the returned function compares it with the store's later one.
    const { guildId } = guild.getState();
    return () => guild.getState().guildId === guildId;
  }

  return {
    async moveChannel(channelId, categoryId) {
      if (!canManageChannels()) return;
      await attempt(() => moveChannel(channelId, categoryId), {
        isCurrent: whileStillOpen(),
        // An answer without a category puts the channel outside all categories; one without a
        // position leaves the old number.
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
        show: ({ error }) => error && guild.getState().setError(error),
      });
    },

    async reorderChannels(orderedIds) {
      const { guildId } = guild.getState();
      if (!canManageChannels() || guildId === null || orderedIds.length === 0) return;
      // Positions count from 1: [7, 3] gives channel 7 position 1 and channel 3 position 2. The
      // store and the request share these items.
      const items = orderedIds.map((id, index) => ({ id, position: index + 1 }));
      guild.setState(({ channels }) => ({ channels: withPositions(channels, items) }));
      await attempt(() => reorderChannels(guildId, items), {
        isCurrent: whileStillOpen(),
        failure: "Не удалось сохранить порядок каналов.",
        show({ error }) {
          if (!error) return;
          guild.getState().setError(error);
          void guild.getState().refreshGuild();
        },
      });
    },
  };
}
