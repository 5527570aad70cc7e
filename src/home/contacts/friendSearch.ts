/*
 * Holds the state of a friend request: the typed name, whether it is being sent, and the last
 * answer. A request runs through attempt, which reports its progress to show; success is written
 * afterwards, so it replaces whatever show left in result.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import { sendFriendRequest } from "../../core/api/friends";
import { withoutSent } from "../../core/withoutSent";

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
      // The text is kept as typed beside its trimmed form: for " anna " the request and the
      // message say "anna", while withoutSent below gets " anna ".
      const { username: typed } = get();
      const username = typed.trim();
      // A second submit during a request ends here, so one press too many sends nothing.
      if (!username || get().busy) return;
      const isSent = await attempt(() => sendFriendRequest(username), {
        show: ({ busy, error }) =>
          set({ busy, result: error === null ? null : { type: "error", message: error } }),
        failure: "Не удалось отправить запрос.",
      });
      if (!isSent) return;
      const message = `Запрос в друзья ${username} отправлен.`;
      // The name is read from the store anew, as the user may have typed on while the request was
      // under way.
      set({
        username: withoutSent(get().username, typed),
        result: { type: "success", message },
      });
    },
  }));
}
