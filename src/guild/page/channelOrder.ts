import type { StoreApi } from "zustand";
import { moveChannel, reorderChannels } from "../../core/api/channels";
import { refusalMessage } from "../../core/api/refusal";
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
  async function change<T>(
    request: Promise<T>,
    { take, fail }: { take?: (answer: T) => void; fail: (refusal: string | null) => void },
  ): Promise<void> {
    const { guildId } = guild.getState();
    const isStillOpen = (): boolean => guild.getState().guildId === guildId;
    await request.then(
      (answer) => {
        if (isStillOpen()) take?.(answer);
      },
      (error: unknown) => {
        if (isStillOpen()) fail(refusalMessage(error));
      },
    );
  }

  return {
    async moveChannel(channelId, categoryId) {
      if (!canManageChannels()) return;
      await change(moveChannel(channelId, categoryId), {
        take({ category = null, position }) {
          guild.setState(({ channels }) => ({
            channels: channels.map((channel) =>
              channel.id === channelId
                ? { ...channel, category, position: position ?? channel.position }
                : channel,
            ),
          }));
        },
        fail: (refusal) => guild.getState().setError(refusal ?? "Не удалось переместить канал."),
      });
    },

    async reorderChannels(orderedIds) {
      const { guildId } = guild.getState();
      if (!canManageChannels() || guildId === null || orderedIds.length === 0) return;
      const items = orderedIds.map((id, index) => ({ id, position: index + 1 }));
      guild.setState(({ channels }) => ({ channels: withPositions(channels, items) }));
      await change(reorderChannels(guildId, items), {
        fail(refusal) {
          guild.getState().setError(refusal ?? "Не удалось сохранить порядок каналов.");
          void guild.getState().refreshGuild();
        },
      });
    },
  };
}
