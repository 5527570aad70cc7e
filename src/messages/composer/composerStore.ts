import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { AuthUser, Id } from "../../core/records";
import type { FeedState } from "../feed/feedStore";
import { pageVoiceMedia } from "../sound/voiceRecorder";
import type { VoiceMedia } from "../sound/voiceRecorder";
import { guildGates } from "../../guild/page/guildGates";
import type { GuildState } from "../../guild/page/guildState";
import { channelFiles } from "./waitingFiles";
import type { ChannelFiles } from "./waitingFiles";
import { messageActions } from "./messageActions";
import type { MessageActions } from "./messageActions";
import { nextMessage } from "./nextMessage";
import type { NextMessage } from "./nextMessage";
import { picker } from "./pickerActions";
import type { Picker } from "./pickerActions";
import { voiceMessages } from "./voiceMessages";
import type { VoiceMessages } from "./voiceMessages";

/**
 * What the user is about to say in the open channel, and does to its messages. Everything is sent as
 * an event; the feed shows the result when it comes back.
 */
export interface ComposerState
  extends NextMessage, ChannelFiles, VoiceMessages, MessageActions, Picker {
  readonly openChannel: (channelId: Id | null) => void;
  readonly close: () => void;
}

interface ComposerDependencies {
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  /** Tells what the user may do in the open channel. */
  guild: {
    getState(): Pick<
      GuildState,
      "guild" | "activeChannel" | "guildPermissions" | "channelPermissions"
    >;
    subscribe(listener: () => void): () => void;
  };
  feed: { getState(): Pick<FeedState, "followOwnMessage"> };
  /** The page's own unless a test says otherwise, like the one below. */
  clock?: Clock;
  media?: VoiceMedia;
}

/** What every part of the composer works with. */
export interface PartDependencies
  extends Required<ComposerDependencies>, Pick<StoreApi<ComposerState>, "subscribe"> {
  get: () => ComposerState;
  set: (changes: Partial<ComposerState>) => void;
  openChannelId: () => Id | null;
  /** The open channel, or null where the user may not write. */
  writableChannelId: () => Id | null;
}

/** One subject of the composer. */
export interface ComposerPart<State> {
  state: State;
  /** Begins with a channel; the result ends that when another one opens. */
  enter: (channelId: Id) => () => void;
}

export function createComposer(dependencies: ComposerDependencies): StoreApi<ComposerState> {
  const { session, guild } = dependencies;
  let openId: Id | null = null;
  let leave = (): void => {};

  function writableChannelId(): Id | null {
    const userId = toId(session.getState().user?.id);
    return guildGates(guild.getState(), userId).canSendMessages ? openId : null;
  }

  return createStore<ComposerState>((set, get, { subscribe }) => {
    const shared: PartDependencies = {
      clock: pageClock,
      media: pageVoiceMedia,
      ...dependencies,
      get,
      set,
      subscribe,
      openChannelId: () => openId,
      writableChannelId,
    };
    const files = channelFiles(shared);
    const message = nextMessage(shared, files);
    const voice = voiceMessages(shared, files);
    const actions = messageActions(shared);
    const emojis = picker(shared);

    return {
      ...files.state,
      ...message.state,
      ...voice.state,
      ...actions.state,
      ...emojis.state,
      openChannel(channelId) {
        if (channelId === openId) return;
        leave();
        leave = () => {};
        openId = channelId;
        if (channelId === null) return;
        const parts = [files, message, voice, actions, emojis];
        const ends = parts.map((part) => part.enter(channelId));
        leave = () => ends.forEach((end) => end());
      },
      close: () => get().openChannel(null),
    };
  });
}
