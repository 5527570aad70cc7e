import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { findChats, getChatMessages } from "../../core/api/administration";
import type { AdminChat, AdminChatMessage, ChatMode } from "../../core/api/administration";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";

/** Staff read along in dialogs and channels, and change nothing there. */
export interface ChatsState {
  readonly mode: ChatMode;
  readonly query: string;
  readonly found: StoreApi<Reading<readonly AdminChat[]>>;
  /** Of the mode that shows. */
  readonly activeChat: AdminChat | null;
  readonly messages: StoreApi<Reading<readonly AdminChatMessage[]>>;

  readonly setMode: (mode: ChatMode) => void;
  readonly searchFor: (query: string) => Promise<void>;
  readonly openChat: (chat: AdminChat | null) => void;
}

export function createChats(): StoreApi<ChatsState> {
  return createStore<ChatsState>((set, get) => {
    const found = createReading<readonly AdminChat[]>({
      initial: [],
      read: () => findChats(get().query, get().mode),
      failure: "Не удалось загрузить чаты.",
      isSearch: true,
    });
    const messages = createReading<readonly AdminChatMessage[]>({
      initial: [],
      read: () => getChatMessages(get().activeChat!.id, get().mode),
      failure: "Не удалось загрузить сообщения.",
    });

    return {
      mode: "dialogs",
      query: "",
      found,
      activeChat: null,
      messages,

      setMode(mode) {
        if (mode === get().mode) return;
        found.getState().forget();
        set({ mode });
        get().openChat(null);
        void get().searchFor(get().query);
      },
      async searchFor(query) {
        set({ query });
        await found.getState().load();
      },
      openChat(activeChat) {
        messages.getState().forget();
        set({ activeChat });
        if (activeChat) void messages.getState().load();
      },
    };
  });
}
