import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { AuthUser, Id } from "../../core/records";
import type { ChatKind } from "../chatKind";
import type { FeedState } from "../feed/feedStore";
import { pageVoiceMedia } from "../sound/voiceRecorder";
import type { VoiceMedia } from "../sound/voiceRecorder";
import type { Outbox } from "../outbox";
import { messageActions } from "./messageActions";
import type { MessageActions } from "./messageActions";
import { nextMessage } from "./nextMessage";
import type { NextMessage } from "./nextMessage";
import { picker } from "./pickerActions";
import type { Picker } from "./pickerActions";
import { voiceMessages } from "./voiceMessages";
import type { VoiceMessages } from "./voiceMessages";
import { waitingFiles } from "./waitingFiles";
import type { WaitingFiles } from "./waitingFiles";

/**
 * What the user is about to say in the open place, and does to its messages. Everything is sent as
 * an event; the feed shows the result when it comes back.
 */
export interface ComposerState
  extends NextMessage, WaitingFiles, VoiceMessages, MessageActions, Picker {
  readonly open: (placeId: Id | null) => void;
  readonly close: () => void;
}

interface ComposerDependencies {
  kind: Pick<ChatKind, "room" | "send" | "rights" | "files">;
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  feed: { getState(): Pick<FeedState, "followOwnMessage"> };
  outbox: { getState(): Outbox };
  /** The page's own unless a test says otherwise, like the one below. */
  clock?: Clock;
  media?: VoiceMedia;
}

/** What every part of the composer works with. */
export interface PartDependencies
  extends Required<ComposerDependencies>, Pick<StoreApi<ComposerState>, "subscribe"> {
  get: () => ComposerState;
  set: (changes: Partial<ComposerState>) => void;
  openId: () => Id | null;
  /** The open place, or null where the user may not write. */
  writableId: () => Id | null;
}

/** One subject of the composer. */
export interface ComposerPart<State> {
  state: State;
  /** Begins with a place; the result ends that when another one opens. */
  enter: (placeId: Id) => () => void;
}

export function createComposer(dependencies: ComposerDependencies): StoreApi<ComposerState> {
  const { rights } = dependencies.kind;
  let openId: Id | null = null;
  let leave = (): void => {};

  return createStore<ComposerState>((set, get, { subscribe }) => {
    const shared: PartDependencies = {
      clock: pageClock,
      media: pageVoiceMedia,
      ...dependencies,
      get,
      set,
      subscribe,
      openId: () => openId,
      writableId: () => (rights.getState().canWrite ? openId : null),
    };
    const files = waitingFiles(shared);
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
      open(placeId) {
        if (placeId === openId) return;
        leave();
        leave = () => {};
        openId = placeId;
        if (placeId === null) return;
        const parts = [files, message, voice, actions, emojis];
        const ends = parts.map((part) => part.enter(placeId));
        leave = () => ends.forEach((end) => end());
      },
      close: () => get().open(null),
    };
  });
}
