import { listenTo } from "../../core/gateway/listenTo";
import type { Id, Message } from "../../core/records";
import { messageIdOf } from "../feed/messageOrder";
import type { PartDependencies, ComposerPart } from "./composerStore";

/** What the user does to messages in the list; at most one is under edit. */
export interface MessageActions {
  readonly editingMessageId: Id | null;
  readonly editingValue: string;
  readonly react: (messageId: Id, emoji: string) => void;
  readonly pin: (messageId: Id, pinned: boolean) => void;
  readonly deleteMessage: (messageId: Id) => void;
  readonly startEditing: (message: Message) => void;
  readonly setEditingValue: (value: string) => void;
  readonly saveEditing: () => void;
  readonly cancelEditing: () => void;
}

/**
 * The list changes when the service tells it. While there is no connection the gateway keeps these
 * events, and sends them once it is back.
 */
export function messageActions({
  kind,
  gateway,
  get,
  set,
  openId,
}: PartDependencies): ComposerPart<MessageActions> {
  const cancelEditing = (): void => set({ editingMessageId: null, editingValue: "" });

  return {
    state: {
      editingMessageId: null,
      editingValue: "",
      react(messageId, emoji) {
        const placeId = openId();
        if (placeId !== null) kind.send.react(placeId, messageId, emoji);
      },
      pin(messageId, pinned) {
        const placeId = openId();
        if (placeId !== null) kind.send.pin(placeId, messageId, pinned);
      },
      deleteMessage(messageId) {
        const placeId = openId();
        if (placeId === null) return;
        kind.send.remove(placeId, messageId);
        if (get().editingMessageId === messageId) cancelEditing();
      },
      startEditing: ({ id, content }) => set({ editingMessageId: id, editingValue: content ?? "" }),
      setEditingValue: (editingValue) => set({ editingValue }),
      saveEditing() {
        const { editingMessageId: messageId, editingValue } = get();
        const placeId = openId();
        const content = editingValue.trim();
        if (messageId === null || placeId === null || !content) return;
        kind.send.edit(placeId, messageId, content);
        cancelEditing();
      },
      cancelEditing,
    },
    enter(placeId) {
      const room = `${kind.room.prefix}:${placeId}`;
      function endWith(message?: Message): void {
        if (message && messageIdOf(message) === get().editingMessageId) cancelEditing();
      }
      return listenTo(gateway, {
        [`${room}:message.delete`]: endWith,
        [`${room}:message.hide`]: endWith,
        [`${room}:clear`]: cancelEditing,
      });
    },
  };
}
