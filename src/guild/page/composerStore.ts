/*
 * Builds a composer store that holds an empty composer: no text, no answer, no file, no recording
 * and a closed picker. Its actions leave that state as it is, so it changes only when somebody
 * calls setState on the returned store. The surroundings are accepted but not read, and nothing is
 * subscribed to or sent.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { Gateway } from "../../core/gateway/listenTo";
import type { AuthUser } from "../../core/records";
import type { ComposerState } from "./composerState";
import type { Clock } from "./feedClock";
import type { FeedState } from "./feedState";
import type { GuildState } from "./guildState";

export interface ComposerSurroundings {
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  /** Tells what the user may do in the open channel. */
  guild: {
    getState(): Pick<
      GuildState,
      "guild" | "activeChannel" | "guildPermissions" | "channelPermissions"
    >;
    /**
     * Follows the zustand convention: the returned function ends the subscription.
     */
    subscribe(listener: () => void): () => void;
  };
  feed: { getState(): Pick<FeedState, "followOwnMessage"> };
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

export function createComposer(_surroundings: ComposerSurroundings): StoreApi<ComposerState> {
  const nothing = (): void => {};
  return createStore<ComposerState>(() => ({
    text: "",
    waitingToSend: false,
    replyTo: null,
    pendingAttachment: null,
    uploading: false,
    uploadError: null,
    recording: false,
    recordingSeconds: 0,
    recordingError: null,
    editingMessageId: null,
    editingValue: "",
    pickerTab: null,
    pickerSearch: "",
    openChannel: nothing,
    close: nothing,
    setText: nothing,
    stopTyping: nothing,
    send: nothing,
    startReply: nothing,
    clearReply: nothing,
    react: nothing,
    pin: nothing,
    deleteMessage: nothing,
    startEditing: nothing,
    setEditingValue: nothing,
    saveEditing: nothing,
    cancelEditing: nothing,
    // Resolves at once with nothing uploaded, so a caller may await it like any other upload.
    attach: async () => {},
    // False tells the caller that no picture was taken, which leaves the text to be pasted into
    // the field as usual.
    paste: () => false,
    clearPendingAttachment: nothing,
    startRecording: async () => {},
    stopRecording: nothing,
    cancelRecording: nothing,
    togglePicker: nothing,
    openPickerTab: nothing,
    setPickerSearch: nothing,
    addEmoji: nothing,
    selectSticker: nothing,
    selectSuggestedSticker: nothing,
  }));
}
