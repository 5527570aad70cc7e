/*
 * Carries out reactions, pins, deletions and edits in the open place, each doing nothing when no
 * place is open. An edit lives in the outbox as a correction: the setters change it there, and the
 * watcher begun in enter copies it back into the editing fields. Deletion is the one action that
 * waits for its outcome, and it leaves undeletedId behind when that fails.
 */
import { attemptEvent } from "../../core/gateway/attemptEvent";
import { toId } from "../../core/recordFields";
import type { Id, Message } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { messageIdOf } from "../feed/messageOrder";
import { isChanged, openIn, wordsOf } from "../outbox/corrections";
import { commentsKey, placeKey } from "../outbox/destination";
import type { ComposerPart, PartDependencies } from "./composerPart";

/** What the user does to messages in the list; at most one is under edit. */
export interface MessageActions {
  readonly editingMessageId: Id | null;
  readonly editingValue: string;
  /** Posts have one. */
  readonly editingTitle: string;
  readonly react: (messageId: Id, emoji: string) => void;
  readonly pin: (messageId: Id, pinned: boolean) => void;
  readonly deleteMessage: (messageId: Id) => Promise<void>;
  /** The service has not told that it is gone. */
  readonly undeletedId: Id | null;
  readonly startEditing: (message: Message) => void;
  readonly setEditingValue: (value: string) => void;
  readonly setEditingTitle: (title: string) => void;
  readonly saveEditing: () => void;
  readonly cancelEditing: () => void;
}

export const NOT_DELETED = "Сообщение не удалено: сервис не ответил. Попробуйте ещё раз.";
/**
 * Used at the start, when the outbox has no open correction for the place, and on leaving it.
 */
const NOTHING_EDITED = { editingMessageId: null, editingValue: "", editingTitle: "" };

/**
 * The list changes when the service tells it. While there is no connection the gateway keeps reactions and
 * pins, and sends them once it is back; new words go by the outbox.
 */
export function messageActions({
  kind,
  gateway,
  clock,
  outbox,
  set,
  openId,
}: PartDependencies<MessageActions>): ComposerPart<MessageActions> {
  const roomOf = (placeId: Id): string => placeKey(kind, placeId);

  // Takes only the words that changed, so typing in the title leaves the content as it is.
  function change(words: { content?: string; title?: string }): void {
    const placeId = openId();
    if (placeId !== null) outbox.getState().changeCorrection(roomOf(placeId), words);
  }

  function cancelEditing(): void {
    const placeId = openId();
    const open = placeId && openIn(outbox.getState().corrections, roomOf(placeId));
    if (open) outbox.getState().dropCorrection(open);
  }

  return {
    state: {
      ...NOTHING_EDITED,
      undeletedId: null,
      react(messageId, emoji) {
        const placeId = openId();
        if (placeId !== null) kind.send.react(placeId, messageId, emoji);
      },
      pin(messageId, pinned) {
        const placeId = openId();
        if (placeId !== null) kind.send.pin(placeId, messageId, pinned);
      },
      async deleteMessage(messageId) {
        const placeId = openId();
        if (placeId === null) return;
        // The awaited result is named by room, so isMeant is needed to tell this message's
        // deletion from others in the same room.
        const errand = {
          send: () => kind.send.remove?.(placeId, messageId),
          result: `${roomOf(placeId)}:message.delete`,
          isMeant: (gone: Message) => messageIdOf(gone) === messageId,
        };
        // Clears the mark of an earlier failure before the new attempt.
        set({ undeletedId: null });
        const isDone = await attemptEvent(gateway, errand, { show() {} }, clock);
        // The user may have moved on during the wait; a failure in the old place must not be shown
        // in the new one.
        if (!isDone && openId() === placeId) set({ undeletedId: messageId });
      },
      startEditing(message) {
        const placeId = openId();
        if (placeId === null) return;
        const room = roomOf(placeId);
        const hasPosts = Boolean(kind.history.postsAfter?.(placeId));
        // Where a place has posts, a message that answers nothing is itself a post and may have a
        // title, while one that answers 7 is a comment under post 7. The first gets the room as
        // its place, the second commentsKey of 7. Without posts, postId stays null and the room is
        // used, but no title is asked for.
        const postId = hasPosts ? toId(message.replyTo?.id) : null;
        const was = wordsOf(message, hasPosts && postId === null);
        const place = postId === null ? room : commentsKey(postId);
        // The words go in twice: was keeps the original for comparison on saving, and the spread
        // copy is what the user edits.
        outbox.getState().openCorrection({ messageId: message.id, room, place, was, ...was });
      },
      setEditingValue: (content) => change({ content }),
      setEditingTitle: (title) => change({ title }),
      saveEditing() {
        const placeId = openId();
        const open = placeId && openIn(outbox.getState().corrections, roomOf(placeId));
        if (!open) return;
        const { messageId, was } = open;
        const [content, title] = [open.content.trim(), open.title?.trim()];
        // Empty content or an emptied title leaves the edit open and sends nothing. An undefined
        // title passes, since such a message has none.
        if (!content || title === "") return;
        if (!isChanged(open)) {
          cancelEditing();
          return;
        }
        // With "News" before and " News " now, both trim to the same, so undefined is passed and
        // only the content is given as new.
        const newTitle = title === was.title?.trim() ? undefined : title;
        outbox
          .getState()
          .sendCorrection(open, () => kind.send.edit(placeId, messageId, content, newTitle));
      },
      cancelEditing,
    },
    // The only writer of the editing fields while the place is open, so an edit begun, changed or
    // dropped in the outbox shows without the actions setting them.
    enter(placeId) {
      const endFollowing = whenChanged(
        [outbox],
        () => [openIn(outbox.getState().corrections, roomOf(placeId))],
        (open) =>
          set(
            open
              ? {
                  editingMessageId: open.messageId,
                  editingValue: open.content,
                  editingTitle: open.title ?? "",
                }
              : NOTHING_EDITED,
          ),
      );
      return () => {
        endFollowing();
        set({ ...NOTHING_EDITED, undeletedId: null });
      };
    },
  };
}
