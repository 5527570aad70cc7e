import type { GuildMessage, Id, Sticker } from "../../core/records";
import type { ChannelAttachment } from "../../core/api/channelMessages";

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

  openChannel(channelId: Id | null): void;
  close(): void;

  setText(text: string): void;
  stopTyping(): void;
  send(extra?: { stickerId?: Id; content?: string; fileUrl?: string }): void;
  startReply(message: GuildMessage): void;
  clearReply(): void;

  react(messageId: Id, emoji: string): void;
  pin(messageId: Id, pinned: boolean): void;
  deleteMessage(messageId: Id): void;
  startEditing(message: GuildMessage): void;
  setEditingValue(value: string): void;
  saveEditing(): void;
  cancelEditing(): void;

  /** Uploads the first one; it waits there for the next message. */
  attach(files: readonly File[]): Promise<void>;
  /** True when a picture was taken from the clipboard: then nothing is to be pasted into the field. */
  paste(clipboard: DataTransfer | null): boolean;
  clearPendingAttachment(): void;
  startRecording(): Promise<void>;
  stopRecording(): void;
  cancelRecording(): void;

  togglePicker(): void;
  openPickerTab(tab: PickerTab | null): void;
  setPickerSearch(search: string): void;
  addEmoji(emoji: string): void;
  selectSticker(sticker: Sticker): void;
  selectSuggestedSticker(sticker: Sticker): void;
}
