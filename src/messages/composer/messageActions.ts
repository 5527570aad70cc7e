import { listenTo } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { GuildMessage, Id } from "../../core/records";
import type { PartDependencies, ComposerPart } from "./composerStore";

/** What the user does to messages in the list; at most one is under edit. */
export interface MessageActions {
  readonly editingMessageId: Id | null;
  readonly editingValue: string;
  readonly react: (messageId: Id, emoji: string) => void;
  readonly pin: (messageId: Id, pinned: boolean) => void;
  readonly deleteMessage: (messageId: Id) => void;
  readonly startEditing: (message: GuildMessage) => void;
  readonly setEditingValue: (value: string) => void;
  readonly saveEditing: () => void;
  readonly cancelEditing: () => void;
}

/**
 * The list changes when the service tells it. While there is no connection the gateway keeps these
 * events, and sends them once it is back.
 */
export function messageActions({
  gateway,
  get,
  set,
  openChannelId,
}: PartDependencies): ComposerPart<MessageActions> {
  const cancelEditing = (): void => set({ editingMessageId: null, editingValue: "" });

  return {
    state: {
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
    },
    enter: (channelId) =>
      listenTo(gateway, {
        [`channel:${channelId}:message.delete`](message?: GuildMessage) {
          if (toId(message?.id) === get().editingMessageId) cancelEditing();
        },
      }),
  };
}
