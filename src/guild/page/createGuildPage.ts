/*
 * Builds the stores behind the guild page and wires them together. The guild store is the centre:
 * rights, lookup maps, the chat, stickers and the active channel of the notices all follow from
 * its state, partly mixed with the voice, session and settings stores. Creating the page makes the
 * stores; the ties between them begin with start(), and the function it returns cuts them and
 * closes what is open. Until start() has run, the gates and maps keep the values they were created
 * with.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getGuildStickers } from "../../core/api/guildStickers";
import { getGlobalStickers } from "../../core/api/stickers";
import type { Gateway } from "../../core/gateway/listenTo";
import { appActivity } from "../../core/notices/appActivity";
import type { AppActivity } from "../../core/notices/appActivity";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import { toId } from "../../core/recordFields";
import type { Channel, Id } from "../../core/records";
import type { SessionSource } from "../../core/session/whileSignedIn";
import { whenChanged } from "../../core/whenChanged";
import type { CallUiStore } from "../../voice/callUiStore";
import type { VoiceStore } from "../../voice/voiceStore";
import { createChat } from "../../messages/createChat";
import type { Chat } from "../../messages/createChat";
import type { Outbox } from "../../messages/outbox/outboxStore";
import { createChannelKind } from "../channel/channelKind";
import { createCreationForms } from "../channels/creationForms";
import { createDonation } from "../invites/donation";
import type { DonationDependencies } from "../invites/donation";
import { createComments } from "../posts/commentsStore";
import { newPost } from "../posts/newPost";
import { createChannelChoice } from "./channelChoice";
import type { ChannelLink } from "./channelChoice";
import { forEachGuild } from "./forEachGuild";
import { createGuildDialogs } from "./guildDialogsStore";
import { guildGates } from "./guildGates";
import { peopleMaps, voicePlaces } from "./guildMaps";
import type { GuildMaps, VoiceFacts } from "./guildMaps";
import type { GuildPageStores } from "./guildPageContext";
import { createManagedGuild } from "./managedGuild";
import { createPhoneSheets } from "./phoneSheets";
import { createSettingsWindow } from "./guildSettingsStore";
import { hostVoiceRoom } from "./voiceRoomOnPage";
import { withoutVoiceUser } from "./voiceSeats";

interface GuildPageDependencies {
  session: SessionSource & DonationDependencies["session"];
  notices: {
    getState(): Pick<
      NotificationsContextValue,
      "setActiveChannelId" | "markChannelRead" | "tellChannelRead"
    >;
  };
  gateway: Gateway;
  outbox: StoreApi<Outbox>;
  voice: VoiceStore;
  callUi: CallUiStore;
}

interface OpenedGuildPage {
  stores: GuildPageStores;
  /** The conversation in the open channel. */
  chat: Chat;
  openGuild: (guildId: Id | null) => void;
  /** The channel that the page's address names, or null. */
  followLink: (link: ChannelLink | null) => void;
  /** Ties the stores to each other and to what outlives the page; the result closes the page. */
  start: () => () => void;
}

/** Everything behind the guild page: its stores, and who tells whom what. */
export function createGuildPage(dependencies: GuildPageDependencies): OpenedGuildPage {
  const { session, notices, voice, callUi, gateway, outbox } = dependencies;
  const userId = (): Id | null => toId(session.getState().user?.id);

  // These callbacks use kind, dialogs, chat and comments, constants that are declared further
  // down. They may run only after this function has passed those lines; a call while the guild
  // store is being created would throw.
  const guild = createManagedGuild({
    gateway,
    userId,
    onChannelGone(channelId) {
      kind.history.forget(channelId);
      // It would come up again by itself when the user sees the channel again.
      const { current, close } = dialogs.getState();
      // The dialog store closes a dialog only if it is the very object that shows, so the current
      // one is handed back, not a copy.
      if (current?.name === "channel-settings" && current.channelId === channelId) close(current);
      if (toId(voice.getState().voiceChannel?.id) === channelId) voice.getState().leaveVoice();
    },
    onHistoryCleared(channelId) {
      // The comments belong to a post of the open channel, so clearing another channel leaves them
      // open.
      if (chat.feed.getState().placeId === channelId) comments.getState().close();
      chat.feed.getState().clearHistory(channelId);
    },
  });
  const choice = createChannelChoice({
    guild,
    voice,
    callUi,
    // They would cover it. What is half written in them stays.
    onWanted() {
      settings.getState().close();
      dialogs.setState({ current: null });
    },
  });
  // Computed once here; later values come from updateGates, which start() subscribes to the guild
  // and the session.
  const gates = createStore(() => guildGates(guild.getState(), userId()));
  const kind = createChannelKind({ gateway, session, notices, guild, gates });
  const settings = createSettingsWindow();
  /** Whoever has the settings open sees nothing of the page beneath them. */
  const activity: AppActivity = {
    // Read at each call, so opening the settings makes the page inactive without any event from
    // the app.
    isActive: () => appActivity.isActive() && !settings.getState().isOpen,
    onReturn(listener) {
      // The settings call the listener on every change, opening included. Being called therefore
      // does not prove that the page is active again; isActive() has to be asked.
      const ends = [appActivity.onReturn(listener), settings.subscribe(listener)];
      return () => ends.forEach((end) => end());
    },
  };
  const chat = createChat({ kind, gateway, session, outbox, activity });
  const comments = createComments({ gateway, outbox, posts: chat.feed });
  const sheets = createPhoneSheets();
  const dialogs = createGuildDialogs();
  // Two separate ties fill this store. setState merges, so new people leave the voice map alone
  // and the other way round.
  const maps = createStore<GuildMaps>(() => ({
    ...peopleMaps(guild.getState()),
    voiceChannelByUserId: new Map(),
  }));

  const updateGates = (): void => gates.setState(guildGates(guild.getState(), userId()));

  // start() watches the values of this object, so a field added here also becomes a reason to
  // rebuild the voice map.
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

  // The voice store may already have dropped its channel when the leaving is noticed, so the last
  // known id is kept. With channel 5 joined this becomes 5; when voiceChannel turns null it stays
  // 5, and the user is taken out with that id.
  let lastRoomId: Id | null = null;
  /** Whoever leaves a voice channel sees it at once, before the service has told everybody. */
  function leaveOccupants(): void {
    const { voiceChannel, isInRoom, userId: ownId } = voiceFacts();
    // Must come before the return below: while the user sits in the room, this is the only thing
    // the function has to do.
    lastRoomId = toId(voiceChannel?.id) ?? lastRoomId;
    if (ownId === null || isInRoom) return;
    guild.setState(({ voiceUsersByChannel }) => ({
      voiceUsersByChannel: withoutVoiceUser(voiceUsersByChannel, ownId, lastRoomId),
    }));
  }

  // No channel counts as seen while the settings cover the page. Closing them brings the id back,
  // because start() watches the settings too.
  function seenChannelId(): Id | null {
    return settings.getState().isOpen ? null : (guild.getState().activeChannel?.id ?? null);
  }

  function openChannelChanged(): void {
    const { activeChannel } = guild.getState();
    // A voice channel has no conversation here, so choosing one closes the chat just as having no
    // channel does.
    chat.open(activeChannel && activeChannel.type !== "voice" ? activeChannel.id : null);
    comments.getState().close();
    sheets.getState().close();
  }

  function offerStickers(): void {
    const guildId = guild.getState().guild?.id;
    // These are functions, not requests: nothing is fetched on this line. Without a guild the list
    // is empty, so the global stickers are not offered either.
    const own = guildId && (() => getGuildStickers(guildId));
    chat.stickers.getState().loadFrom(own ? [own, getGlobalStickers] : []);
  }

  // Each entry of the list is a function that ends one tie, so whatever is added here must return
  // its own end.
  function start(): () => void {
    const ends = [
      // First, so that the feed never opens a channel that has to make way for another one.
      choice.follow(),
      hostVoiceRoom(guild, voice, settings),
      whenChanged(
        [guild, settings],
        () => [seenChannelId()],
        (channelId) => notices.getState().setActiveChannelId(channelId),
      ),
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
      whenChanged([guild], () => [guild.getState().guild?.id], offerStickers),
    ];
    // The ties are cut first, so the closing steps no longer set each other off. For the same
    // reason the chat, the comments and the active channel must be reset by hand: nothing follows
    // the guild store any more when it closes last.
    return () => {
      for (const end of ends) end();
      chat.open(null);
      comments.getState().close();
      notices.getState().setActiveChannelId(null);
      guild.getState().close();
    };
  }

  function selectChannel(channel: Channel): void {
    choice.selectChannel(channel);
    // Also when it is the open one, which waits behind the sheet.
    sheets.getState().close();
  }

  // creationForms and donation are functions of the guild id that keep what they made, so
  // half-filled forms are there again when the guild is reopened. The user's id is read when a
  // guild's forms are first asked for.
  return {
    stores: {
      guild,
      gates,
      maps,
      sheets,
      dialogs,
      settings,
      creationForms: forEachGuild((guildId) => createCreationForms(guild, userId(), guildId)),
      donation: forEachGuild((guildId) => createDonation({ guildId, guild, session })),
      newPost: newPost({ chat, gateway, outbox }),
      comments,
      selectChannel,
    },
    chat,
    // The channel choice hears of the new guild before the guild store does, so it is prepared for
    // whatever the store's change sets off.
    openGuild(guildId) {
      dialogs.setState({ current: null });
      choice.enterGuild(guildId);
      guild.getState().openGuild(guildId);
      // Last, or what they have covered would come into sight.
      settings.getState().forget();
    },
    followLink: choice.followLink,
    start,
  };
}
