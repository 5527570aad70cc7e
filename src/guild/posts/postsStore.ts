/*
 * Builds the store for what is being written in an open post channel. The state of a new post is
 * spread in from newPost, and beside it stands one draft of an existing post. The draft is a copy:
 * starting fills it, changes merge into it, and saving emits it through the gateway and closes it.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Gateway } from "../../core/gateway/listenTo";
import type { GuildMessage, Id } from "../../core/records";
import type { Chat } from "../../messages/createChat";
import type { Outbox } from "../../messages/outbox/outboxStore";
import { newPost } from "./newPost";
import type { NewPost } from "./newPost";

interface EditedPost {
  readonly id: Id;
  readonly title: string;
  readonly content: string;
}

/** What is written in the open post channel: a new post, and one that is changed. */
export interface PostsState extends NewPost {
  readonly edited: EditedPost | null;
  readonly startEditing: (post: GuildMessage) => void;
  readonly changeEdited: (changes: Partial<EditedPost>) => void;
  readonly saveEdited: () => void;
  readonly stopEditing: () => void;
}

interface Dependencies {
  chat: Pick<Chat, "kind" | "feed">;
  gateway: Gateway;
  outbox: StoreApi<Outbox>;
}

export function createPosts(dependencies: Dependencies): StoreApi<PostsState> {
  const { chat, gateway } = dependencies;
  return createStore<PostsState>((set, get) => ({
    ...newPost(dependencies),
    edited: null,
    // A post without a title starts with "", so it cannot be saved until a title is typed.
    startEditing: ({ id, title, content }) =>
      set({ edited: { id, title: title ?? "", content: content ?? "" } }),
    // With no draft open the result stays null, so a late change cannot bring a closed draft back.
    changeEdited: (changes) =>
      set(({ edited }) => ({ edited: edited && { ...edited, ...changes } })),
    // An incomplete draft, or no open channel, leaves the draft as it is. After the emit it closes
    // at once, without waiting for an answer.
    saveEdited() {
      const { edited } = get();
      const channelId = chat.feed.getState().placeId;
      if (!edited || channelId === null || !isComplete(edited)) return;
      const [title, content] = [edited.title.trim(), edited.content.trim()];
      gateway.emit("message.edit", { messageId: edited.id, content, title, channelId });
      set({ edited: null });
    },
    stopEditing: () => set({ edited: null }),
  }));
}

export function isComplete({ title, content }: EditedPost): boolean {
  return title.trim() !== "" && content.trim() !== "";
}
