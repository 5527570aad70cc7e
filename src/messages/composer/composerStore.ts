import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { AuthUser, Id } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import type { ChatKind } from "../chatKind";
import type { FeedState } from "../feed/feedStore";
import { placeKey, placeOf } from "../outbox/destination";
import type { Outgoing } from "../outbox/destination";
import { NO_DRAFT } from "../outbox/outboxStore";
import type { Draft, Outbox } from "../outbox/outboxStore";
import { pageVoiceMedia } from "../sound/voiceRecorder";
import type { VoiceMedia } from "../sound/voiceRecorder";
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
  extends Draft, NextMessage, WaitingFiles, VoiceMessages, MessageActions, Picker {
  readonly open: (placeId: Id | null) => void;
  readonly close: () => void;
}

interface ComposerDependencies {
  kind: Pick<ChatKind, "room" | "history" | "send" | "rights" | "files">;
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  feed: { getState(): Pick<FeedState, "placeId" | "messages" | "followOwnMessage"> };
  outbox: StoreApi<Outbox>;
  /** The page's own unless a test says otherwise, like the one below. */
  clock?: Clock;
  media?: VoiceMedia;
}

/** What every part of the composer works with. */
export interface PartDependencies extends Required<ComposerDependencies> {
  get: () => ComposerState;
  set: (changes: Partial<ComposerState>) => void;
  openId: () => Id | null;
  /** The open place, or null where the user may not write. */
  writableId: () => Id | null;
  draftOf: (placeId: Id) => Draft;
  /** A draft belongs to its place: this never writes into another one. */
  write: (placeId: Id, changes: Partial<Draft>) => void;
  /** The outbox sees it through from here. */
  post: (placeId: Id, message: Outgoing) => void;
}

/** One subject of the composer. */
export interface ComposerPart<State> {
  state: State;
  /** Begins with a place; the result ends that when another one opens. */
  enter: (placeId: Id) => () => void;
}

export function createComposer(dependencies: ComposerDependencies): StoreApi<ComposerState> {
  const { kind, outbox, feed } = dependencies;
  let openId: Id | null = null;
  let leave = (): void => {};

  return createStore<ComposerState>((set, get) => {
    const draftOf = (placeId: Id): Draft => outbox.getState().draftOf(placeKey(kind, placeId));
    const shared: PartDependencies = {
      clock: pageClock,
      media: pageVoiceMedia,
      ...dependencies,
      get,
      set,
      openId: () => openId,
      writableId: () => (kind.rights.getState().canWrite ? openId : null),
      draftOf,
      write: (placeId, changes) => outbox.getState().write(placeKey(kind, placeId), changes),
      post(placeId, message) {
        const { placeId: shownId, messages } = feed.getState();
        const newestId = shownId === placeId ? messages.at(-1)?.id : null;
        outbox.getState().send(placeOf(kind, placeId), message, newestId ?? null);
      },
    };
    const message = nextMessage(shared);
    const files = waitingFiles(shared);
    const voice = voiceMessages(shared, files);
    const actions = messageActions(shared);
    const emojis = picker(shared);

    return {
      ...NO_DRAFT,
      ...message.state,
      ...files.state,
      ...voice.state,
      ...actions.state,
      ...emojis.state,
      open(placeId) {
        if (placeId === openId) return;
        leave();
        leave = () => {};
        openId = placeId;
        if (placeId === null) {
          set(NO_DRAFT);
          return;
        }
        const ends = [
          whenChanged(
            [outbox],
            () => [draftOf(placeId)],
            () => set(draftOf(placeId)),
          ),
          ...[message, voice, actions, emojis].map((part) => part.enter(placeId)),
        ];
        leave = () => ends.forEach((end) => end());
      },
      close: () => get().open(null),
    };
  });
}
