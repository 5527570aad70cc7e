import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { findChats, getChatMessages } from "../../core/api/administration";
import type { AdminChat, AdminChatMessage, ChatMode } from "../../core/api/administration";
import { NOTHING_READ, listReader } from "../panel/listReader";
import type { ReadList } from "../panel/listReader";

/** Staff read along in dialogs and channels, and change nothing there. */
export interface ChatsState {
  readonly mode: ChatMode;
  readonly query: string;
  readonly found: ReadList<AdminChat>;
  /** Of the mode that shows. */
  readonly activeChat: AdminChat | null;
  readonly messages: ReadList<AdminChatMessage>;

  readonly setMode: (mode: ChatMode) => void;
  readonly searchFor: (query: string) => Promise<void>;
  readonly openChat: (chat: AdminChat | null) => void;
}

export function createChats(): StoreApi<ChatsState> {
  return createStore<ChatsState>((set, get) => {
    const search = listReader<AdminChat>({
      get: () => get().found,
      set: (found) => set({ found }),
      failure: "Не удалось загрузить чаты.",
      isSearch: true,
    });
    const history = listReader<AdminChatMessage>({
      get: () => get().messages,
      set: (messages) => set({ messages }),
      failure: "Не удалось загрузить сообщения.",
    });

    return {
      mode: "dialogs",
      query: "",
      found: NOTHING_READ,
      activeChat: null,
      messages: NOTHING_READ,

      setMode(mode) {
        if (mode === get().mode) return;
        search.clear();
        set({ mode });
        get().openChat(null);
        void get().searchFor(get().query);
      },
      async searchFor(query) {
        set({ query });
        const { mode } = get();
        await search.read(() => findChats(query, mode));
      },
      openChat(activeChat) {
        history.clear();
        set({ activeChat });
        if (activeChat) void history.read(() => getChatMessages(activeChat.id, get().mode));
      },
    };
  });
}
