import { listenTo } from "../../core/gateway/listenTo";
import type { Id, Message } from "../../core/records";
import { messageIdOf } from "../feed/messageOrder";
import type { ComposerPart, PartDependencies } from "./composerPart";
import { NOTICED_AFTER_MS } from "./lostLine";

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
  clock,
  get,
  set,
  openId,
}: PartDependencies<MessageActions>): ComposerPart<MessageActions> {
  const cancelEditing = (): void => set({ editingMessageId: null, editingValue: "" });
  /**
   * New texts that the room has not shown, by the ids of their messages: a dying connection may have
   * carried them nowhere. One that stands has refused them.
   */
  const unseenEdits = new Map<Id, string>();
  function awaitEdit(messageId: Id, content: string): void {
    unseenEdits.delete(messageId);
    // It is kept for the next connection already.
    if (!gateway.connected) return;
    unseenEdits.set(messageId, content);
    clock.after(NOTICED_AFTER_MS, () => {
      const isLatest = unseenEdits.get(messageId) === content;
      if (gateway.connected && isLatest) unseenEdits.delete(messageId);
    });
  }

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
        awaitEdit(messageId, content);
        cancelEditing();
      },
      cancelEditing,
    },
    enter(placeId) {
      const room = `${kind.room.prefix}:${placeId}`;
      function endWith(message?: Message): void {
        if (message && messageIdOf(message) === get().editingMessageId) cancelEditing();
      }
      const endListening = listenTo(gateway, {
        connect() {
          for (const [id, content] of unseenEdits) kind.send.edit(placeId, id, content);
          unseenEdits.clear();
        },
        [`${room}:message.edit`](message?: Message) {
          if (message) unseenEdits.delete(messageIdOf(message) ?? 0);
        },
        [`${room}:message.delete`]: endWith,
        [`${room}:message.hide`]: endWith,
        [`${room}:clear`]: cancelEditing,
      });
      return () => {
        endListening();
        unseenEdits.clear();
      };
    },
  };
}
