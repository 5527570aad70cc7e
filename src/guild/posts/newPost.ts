/*
 * Changes, publishes and restores the new post of whichever channel is open. The draft lives in
 * the outbox under the channel's key, so this code keeps no state of its own and reads the draft
 * afresh at each call. Publishing turns the draft into a letter for the outbox and empties it;
 * taking a letter back does the reverse and merges it with what has been written since.
 */
import type { StoreApi } from "zustand";
import type { Gateway } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";
import type { Chat } from "../../messages/createChat";
import { placeKey, placeOf } from "../../messages/outbox/destination";
import type { Destination, PostFields } from "../../messages/outbox/destination";
import type { Letter } from "../../messages/outbox/letters";
import { hasRoomFor, NO_DRAFT, uploadForDraft } from "../../messages/outbox/draft";
import type { Draft } from "../../messages/outbox/draft";
import type { Outbox } from "../../messages/outbox/outboxStore";

const NEW_POST: PostFields = { title: "", allowComments: true, allowReactions: true };

/** What a half-written post has besides its text, which is the draft's, and its picture, the draft's one file. */
export function postFieldsOf({ post }: Draft): PostFields {
  // A draft has no post fields until one is changed, so readers get the defaults here instead of
  // undefined.
  return post ?? NEW_POST;
}

/** A post needs a title, a text and a picture. */
export function canPublish(draft: Draft): boolean {
  // Blanks alone don't count as a title or a text. A running upload also holds the post back, even
  // if an earlier picture is already there.
  const isWritten = postFieldsOf(draft).title.trim() !== "" && draft.text.trim() !== "";
  return isWritten && draft.pendingFiles.length > 0 && draft.uploading.length === 0;
}

/** What is done to the new post of the open channel. It waits there while its writer is elsewhere. */
export interface NewPost {
  readonly changeDraft: (changes: Partial<Draft>) => void;
  readonly changePost: (changes: Partial<PostFields>) => void;
  readonly choosePicture: (file: File) => Promise<void>;
  readonly publish: () => void;
  /**
   * Puts a refused post back: its words before those of one that is begun, which keeps its own title. One
   * with a picture of its own has to go out first.
   */
  readonly takeBack: (letter: Letter) => void;
}

interface Dependencies {
  chat: Pick<Chat, "kind" | "feed">;
  gateway: Gateway;
  outbox: StoreApi<Outbox>;
}

export function newPost({ chat, gateway, outbox }: Dependencies): NewPost {
  const { kind, feed } = chat;
  // Null while no channel is open; the methods below then do nothing.
  const openId = (): Id | null => feed.getState().placeId;
  const draftOf = (channelId: Id): Draft => outbox.getState().draftOf(placeKey(kind, channelId));
  const write = (channelId: Id, changes: Partial<Draft>): void =>
    outbox.getState().write(placeKey(kind, channelId), changes);

  function postsOf(channelId: Id): Destination {
    return {
      ...placeOf(kind, channelId),
      // Posts and their comments share the channel's room, and a message that answers another is a
      // comment.
      has: ({ replyTo }) => !replyTo,
      send({ content, files, post = NEW_POST }) {
        const { allowComments, allowReactions } = post;
        // The title is trimmed here and not in the draft, so a post taken back shows it as it was
        // typed. A post carries one picture, hence the first file.
        const [title, fileUrl] = [post.title.trim(), files[0]?.key];
        const message = { channelId, title, content, fileUrl, allowComments, allowReactions };
        gateway.emit("message.send", message);
      },
    };
  }

  return {
    changeDraft(changes) {
      const channelId = openId();
      if (channelId !== null) write(channelId, changes);
    },
    changePost(changes) {
      const channelId = openId();
      if (channelId === null) return;
      // The changes are laid over the whole set of fields: changing only the title of a fresh
      // draft also stores both switches as true.
      write(channelId, { post: { ...postFieldsOf(draftOf(channelId)), ...changes } });
    },
    async choosePicture(file) {
      // The channel is fixed before the upload starts. If the writer moves on meanwhile, the
      // picture still lands in the draft it was chosen for.
      const channelId = openId();
      if (channelId === null || draftOf(channelId).uploading.length > 0) return;
      // A browser leaves the type empty when it doesn't know it; such a file goes on to the
      // upload.
      if (file.type && !file.type.startsWith("image/")) {
        write(channelId, { uploadError: "Можно загружать только изображения." });
        return;
      }
      await uploadForDraft((signal) => kind.files.upload(channelId, file, signal), {
        failure: "Не удалось загрузить изображение.",
        read: () => draftOf(channelId),
        write: (changes) => write(channelId, changes),
        // A new picture replaces the former one, and an upload that yields none leaves it in
        // place.
        take: (picture) => picture && write(channelId, { pendingFiles: [picture] }),
      });
    },
    publish() {
      const channelId = openId();
      if (channelId === null || !canPublish(draftOf(channelId))) return;
      const draft = draftOf(channelId);
      const post = postFieldsOf(draft);
      const message = { content: draft.text.trim(), files: draft.pendingFiles, post };
      // The highest id is sought, so the order of the feed doesn't matter. Ids 10 and 11 give 11;
      // an empty feed gives 0, which is sent as null. Without the 0, Math.max of nothing would be
      // -Infinity.
      const newestId = Math.max(0, ...feed.getState().messages.map(({ id }) => id));
      outbox.getState().send(postsOf(channelId), message, newestId || null);
      // The post fields are reset by name, so that postFieldsOf answers with the defaults again.
      write(channelId, { ...NO_DRAFT, post: undefined });
    },
    takeBack(letter) {
      const channelId = openId();
      // This check comes before the letter is dropped: if the draft has no room, the letter stays
      // in the outbox.
      if (channelId === null || !hasRoomFor(letter, draftOf(channelId), 1)) return;
      const { text, pendingFiles, post } = draftOf(channelId);
      const { content, files, post: refused = NEW_POST } = letter.message;
      // A draft counts as begun by its title alone. With one, the refused title becomes the first
      // line of the text; without one, the refused title and switches take over the draft's
      // fields.
      const isBegun = Boolean(post?.title.trim());
      const words = [isBegun ? refused.title.trim() : "", content, text];
      outbox.getState().drop(letter);
      write(channelId, {
        text: words.filter((part) => part.trim()).join("\n"),
        pendingFiles: [...files, ...pendingFiles],
        post: isBegun ? post : refused,
      });
    },
  };
}
