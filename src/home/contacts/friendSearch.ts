import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { sendFriendRequest } from "../../core/api/friends";
import { refusalMessage } from "../../core/api/refusal";

/** Asks somebody for friendship by his name. */
export interface FriendSearch {
  username: string;
  busy: boolean;
  result: { readonly type: "success" | "error"; readonly message: string } | null;
  setUsername: (username: string) => void;
  submitFriendRequest: () => Promise<void>;
}

export function createFriendSearch(): StoreApi<FriendSearch> {
  return createStore<FriendSearch>((set, get) => ({
    username: "",
    busy: false,
    result: null,
    setUsername: (username) => set({ username }),
    async submitFriendRequest() {
      const username = get().username.trim();
      if (!username || get().busy) return;
      set({ busy: true, result: null });
      try {
        await sendFriendRequest(username);
        const message = `Запрос в друзья ${username} отправлен.`;
        set({ busy: false, username: "", result: { type: "success", message } });
      } catch (refusal) {
        const message = refusalMessage(refusal) ?? "Не удалось отправить запрос.";
        set({ busy: false, result: { type: "error", message } });
      }
    },
  }));
}
