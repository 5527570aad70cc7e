import type { ChannelAttachment } from "../../core/api/channelMessages";
import type { GuildMessage, Id, Sticker } from "../../core/records";

export type PickerTab = "emoji" | "stickers";

/**
 * What the user is about to say in the open channel: text, answer, file, voice message, and the
 * message under edit. Everything is sent as an event; the feed shows the result when it comes back.
 */
export interface ComposerState {
  readonly text: string;
  /**
   * Sent while the gateway is down: everything stays in the field until the connection is back, and
   * goes out then, unless the user changes it meanwhile.
   */
  readonly waitingToSend: boolean;
  readonly replyTo: GuildMessage | null;
  /** Belongs to the channel it was chosen in, and waits there while another one is open. */
  readonly pendingAttachment: ChannelAttachment | null;
  /** Of the open channel, like the file itself. */
  readonly uploading: boolean;
  readonly uploadError: string | null;
  readonly recording: boolean;
  readonly recordingSeconds: number;
  readonly recordingError: string | null;
  readonly editingMessageId: Id | null;
  readonly editingValue: string;
  readonly pickerTab: PickerTab | null;
  readonly pickerSearch: string;

  readonly openChannel: (channelId: Id | null) => void;
  readonly close: () => void;

  readonly setText: (text: string) => void;
  readonly stopTyping: () => void;
  readonly send: (extra?: { stickerId?: Id; content?: string; fileUrl?: string }) => void;
  readonly startReply: (message: GuildMessage) => void;
  readonly clearReply: () => void;

  readonly react: (messageId: Id, emoji: string) => void;
  readonly pin: (messageId: Id, pinned: boolean) => void;
  readonly deleteMessage: (messageId: Id) => void;
  readonly startEditing: (message: GuildMessage) => void;
  readonly setEditingValue: (value: string) => void;
  readonly saveEditing: () => void;
  readonly cancelEditing: () => void;

  /** Uploads the first one; it waits there for the next message. */
  readonly attach: (files: readonly File[]) => Promise<void>;
  /** True when a picture was taken from the clipboard: then nothing is to be pasted into the field. */
  readonly paste: (clipboard: DataTransfer | null) => boolean;
  readonly clearPendingAttachment: () => void;
  readonly startRecording: () => Promise<void>;
  readonly stopRecording: () => void;
  readonly cancelRecording: () => void;

  readonly togglePicker: () => void;
  readonly openPickerTab: (tab: PickerTab | null) => void;
  readonly setPickerSearch: (search: string) => void;
  readonly addEmoji: (emoji: string) => void;
  readonly selectSticker: (sticker: Sticker) => void;
  readonly selectSuggestedSticker: (sticker: Sticker) => void;
}
