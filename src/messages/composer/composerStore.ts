/*
 * Builds the store behind the message field by joining five parts over one set of shared
 * functions. Opening a place first ends whatever followed the last one, then copies that place's
 * draft from the outbox into the state and lets the parts begin their own following. Text and
 * files are written to the outbox rather than set here, so the draft fields in the state only
 * mirror it.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../../core/clock";
import type { Id } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { placeKey, placeOf } from "../outbox/destination";
import { NO_DRAFT } from "../outbox/draft";
import type { Draft } from "../outbox/draft";
import { pageVoiceMedia } from "../sound/voiceRecorder";
import type { ComposerDependencies, PartDependencies } from "./composerPart";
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

export function createComposer(dependencies: ComposerDependencies): StoreApi<ComposerState> {
  const { kind, outbox, feed } = dependencies;
  let openId: Id | null = null;
  // Ends the following of the open place; does nothing while no place is open.
  let leave = (): void => {};

  return createStore<ComposerState>((set, get) => {
    const draftOf = (placeId: Id): Draft => outbox.getState().draftOf(placeKey(kind, placeId));
    const shared: PartDependencies<ComposerState> = {
      clock: pageClock,
      media: pageVoiceMedia,
      ...dependencies,
      get,
      set,
      openId: () => openId,
      // Rights are read at each call, so losing them while a place is open takes effect at once.
      writableId: () => (kind.rights.getState().canWrite ? openId : null),
      draftOf,
      write: (placeId, changes) => outbox.getState().write(placeKey(kind, placeId), changes),
      post(placeId, message) {
        const { placeId: shownId, messages } = feed.getState();
        // An id counts only if the feed shows this very place; for another place, or an empty
        // list, null goes to the outbox.
        const newestId = shownId === placeId ? messages.at(-1)?.id : null;
        outbox.getState().send(placeOf(kind, placeId), message, newestId ?? null);
        // Whoever writes on has read of it.
        set({ undeletedId: null });
      },
      keepBack: (placeId, message) => outbox.getState().keepBack(placeOf(kind, placeId), message),
    };
    const message = nextMessage(shared);
    // Must come before the voice part, which is handed it.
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
        // Runs while openId still names the old place, so the endings see the place they belong
        // to.
        leave();
        // Without this, opening null and then another place would run the old endings twice.
        leave = () => {};
        openId = placeId;
        if (placeId === null) {
          // Resets the draft fields alone; what the parts added is cleared by the endings they
          // returned from enter.
          set(NO_DRAFT);
          return;
        }
        const ends = [
          whenChanged(
            [outbox],
            () => [draftOf(placeId)],
            (draft) => set(draft),
          ),
          ...[message, voice, actions, emojis].map((part) => part.enter(placeId)),
        ];
        leave = () => ends.forEach((end) => end());
      },
      close: () => get().open(null),
    };
  });
}
