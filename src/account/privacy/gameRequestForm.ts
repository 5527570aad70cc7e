import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { submitGameRequest } from "../../core/api/gameRequests";
import type { Reading } from "../../core/api/reading";
import type { GameRequest } from "../../core/records";

export interface GameRequestForm extends AttemptState {
  readonly name: string;
  readonly note: string;
  readonly steamUrl: string;
  readonly submit: () => Promise<void>;
}

/** Asks for a game to be recognised, and reads the user's requests again. */
export function createGameRequestForm(
  requests: StoreApi<Reading<readonly GameRequest[]>>,
): StoreApi<GameRequestForm> {
  return createStore<GameRequestForm>((set, get) => ({
    name: "",
    note: "",
    steamUrl: "",
    busy: false,
    error: null,
    async submit() {
      const { busy, ...typed } = get();
      if (busy) return;
      const name = typed.name.trim();
      if (!name) {
        set({ error: "Введите название игры." });
        return;
      }
      const request = {
        name,
        note: typed.note.trim() || undefined,
        steamUrl: typed.steamUrl.trim() || undefined,
      };
      const isSent = await attempt(() => submitGameRequest(request), {
        show: set,
        failure: "Не удалось отправить заявку.",
        take: () => set({ name: "", note: "", steamUrl: "" }),
      });
      // That list tells by itself when it can't be read.
      if (isSent) await requests.getState().load();
    },
  }));
}
