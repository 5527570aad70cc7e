import { createStore } from "zustand";
import {
  invalidateChannelMessagesCache,
  invalidatePinnedMessagesCache,
} from "../../core/api/channelMessages";
import { toId } from "../../core/recordFields";
import type { Channel, Id } from "../../core/records";
import type { SessionSource } from "../../core/session/whileSignedIn";
import { whenChanged } from "../../core/whenChanged";
import type { CallUiStore } from "../../voice/callUiStore";
import type { VoiceStore } from "../../voice/voiceStore";
import { createComposer } from "../../messages/composer/composerStore";
import { createFeed } from "../../messages/feed/feedStore";
import type { FeedDependencies } from "../../messages/feed/feedStore";
import { pickerRecentsOf } from "../../messages/picker/pickerRecents";
import { createSendableStickers } from "../../messages/picker/sendableStickers";
import { createStickerPackPreview } from "../../messages/picker/stickerPackPreview";
import { createChannelChoice } from "./channelChoice";
import type { ChannelLink } from "./channelChoice";
import { guildGates } from "./guildGates";
import { peopleMaps, voicePlaces } from "./guildMaps";
import type { GuildMaps, VoiceFacts } from "./guildMaps";
import type { GuildPageStores } from "./guildPageContext";
import { createGuildStore } from "./guildStore";
import { createOverlays } from "../../messages/overlaysStore";
import { withoutVoiceUser } from "./voiceOccupants";

interface GuildPageDependencies extends Pick<FeedDependencies, "gateway" | "notices"> {
  session: SessionSource;
  voice: VoiceStore;
  callUi: CallUiStore;
  connectGateway: () => void;
}

interface OpenedGuildPage {
  stores: GuildPageStores;
  openGuild: (guildId: Id | null) => void;
  /** The channel that the page's address names, or null. */
  followLink: (link: ChannelLink | null) => void;
  /** Ties the stores to each other and to what outlives the page; the result closes the page. */
  start: () => () => void;
}

/** Everything behind the guild page: its stores, and who tells whom what. */
export function createGuildPage(dependencies: GuildPageDependencies): OpenedGuildPage {
  const { session, notices, voice, callUi, gateway, connectGateway } = dependencies;
  const userId = (): Id | null => toId(session.getState().user?.id);

  const guild = createGuildStore({
    gateway,
    connectGateway,
    userId,
    onChannelGone(channelId) {
      invalidateChannelMessagesCache(channelId);
      invalidatePinnedMessagesCache(channelId);
      if (toId(voice.getState().voiceChannel?.id) === channelId) voice.getState().leaveVoice();
    },
    onHistoryCleared: (channelId) => feed.getState().clearHistory(channelId),
  });
  const feed = createFeed({ gateway, session, notices, guild });
  const composer = createComposer({ gateway, session, guild, feed });
  const overlays = createOverlays();
  const stickers = createSendableStickers();
  const stickerPack = createStickerPackPreview({
    onChange: () => stickers.getState().load({ force: true }),
  });
  const choice = createChannelChoice({ guild, voice, callUi });
  const gates = createStore(() => guildGates(guild.getState(), userId()));
  const maps = createStore<GuildMaps>(() => ({
    ...peopleMaps(guild.getState()),
    voiceChannelByUserId: new Map(),
  }));

  const updateGates = (): void => gates.setState(guildGates(guild.getState(), userId()));

  function voiceFacts(): VoiceFacts {
    const { guild: record, channels, voiceUsersByChannel } = guild.getState();
    const { voiceChannel, voiceConnected, voiceLeft } = voice.getState();
    const isInRoom = voiceConnected && !voiceLeft;
    return {
      guild: record,
      channels,
      voiceUsersByChannel,
      voiceChannel,
      isInRoom,
      userId: userId(),
    };
  }

  let lastRoomId: Id | null = null;
  /** Whoever leaves a voice channel sees it at once, before the service has told everybody. */
  function leaveOccupants(): void {
    const { voiceChannel, isInRoom, userId: ownId } = voiceFacts();
    lastRoomId = toId(voiceChannel?.id) ?? lastRoomId;
    if (ownId === null || isInRoom) return;
    guild.setState(({ voiceUsersByChannel }) => ({
      voiceUsersByChannel: withoutVoiceUser(voiceUsersByChannel, ownId, lastRoomId),
    }));
  }

  /** The picker doesn't go on offering what the user can't send any more. */
  function pruneRecentStickers(): void {
    const ids = stickers.getState().stickers.map(({ id }) => id);
    if (ids.length > 0) pickerRecentsOf(userId()).getState().pruneStickers(ids);
  }

  function openChannelChanged(): void {
    const { activeChannel } = guild.getState();
    feed.getState().openChannel(activeChannel);
    composer.getState().openChannel(activeChannel?.id ?? null);
    overlays.getState().channelChanged();
  }

  function start(): () => void {
    const ends = [
      // First, so that the feed never opens a channel that has to make way for another one.
      choice.follow(),
      whenChanged([guild], () => [guild.getState().activeChannel?.id], openChannelChanged),
      guild.subscribe(updateGates),
      session.subscribe(updateGates),
      whenChanged(
        [guild],
        () => [guild.getState().members, guild.getState().roles],
        () => maps.setState(peopleMaps(guild.getState())),
      ),
      whenChanged(
        [guild, voice, session],
        () => Object.values(voiceFacts()),
        () => maps.setState({ voiceChannelByUserId: voicePlaces(voiceFacts()) }),
      ),
      whenChanged(
        [voice, session],
        () => [toId(voice.getState().voiceChannel?.id), voiceFacts().isInRoom, userId()],
        leaveOccupants,
      ),
      whenChanged(
        [guild],
        () => [guild.getState().guild?.id],
        () => stickers.getState().openGuild(guild.getState().guild?.id ?? null),
      ),
      stickers.subscribe(pruneRecentStickers),
    ];
    return () => {
      for (const end of ends) end();
      feed.getState().close();
      composer.getState().close();
      guild.getState().close();
    };
  }

  function selectChannel(channel: Channel): void {
    choice.selectChannel(channel);
    // Also when it is the open one, which waits behind the sheet.
    overlays.getState().closeChannelsSheet();
  }

  return {
    stores: { guild, gates, maps, feed, composer, overlays, stickers, stickerPack, selectChannel },
    openGuild(guildId) {
      choice.enterGuild(guildId);
      guild.getState().openGuild(guildId);
    },
    followLink: choice.followLink,
    start,
  };
}
