import type { ComposerDesk } from "./composerDesk";
import type { ComposerState } from "./composerState";

type MessageActions = Pick<
  ComposerState,
  | "editingMessageId"
  | "editingValue"
  | "react"
  | "pin"
  | "deleteMessage"
  | "startEditing"
  | "setEditingValue"
  | "saveEditing"
  | "cancelEditing"
>;

/**
 * What the user does to messages in the list. The list changes when the service tells it; while there
 * is no connection the gateway keeps these events, and sends them once it is back.
 */
export function messageActions({ gateway, get, set, openChannelId }: ComposerDesk): MessageActions {
  const cancelEditing = (): void => set({ editingMessageId: null, editingValue: "" });

  return {
    editingMessageId: null,
    editingValue: "",
    react(messageId, emoji) {
      gateway.emit("message.react", {
        messageId,
        emoji,
        channelId: openChannelId() ?? undefined,
      });
    },
    pin(messageId, pinned) {
      const channelId = openChannelId();
      if (channelId !== null) gateway.emit("message.pin", { messageId, pinned, channelId });
    },
    deleteMessage(messageId) {
      const channelId = openChannelId();
      if (channelId === null) return;
      gateway.emit("message.delete", { messageId, channelId });
      if (get().editingMessageId === messageId) cancelEditing();
    },
    startEditing: ({ id, content }) => set({ editingMessageId: id, editingValue: content ?? "" }),
    setEditingValue: (editingValue) => set({ editingValue }),
    saveEditing() {
      const { editingMessageId: messageId, editingValue } = get();
      const channelId = openChannelId();
      const content = editingValue.trim();
      if (messageId === null || channelId === null || !content) return;
      gateway.emit("message.edit", { messageId, content, channelId });
      cancelEditing();
    },
    cancelEditing,
  };
}
