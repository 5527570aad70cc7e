/*
 * Keeps a user's game requests and the form for a new one in two stores that work on the same
 * reading. Submitting runs addOnce inside attempt: the first sends the request and checks it
 * against the service's list, the second shows progress and failure in the form. After a success
 * the sent words leave the fields and the shared reading is loaded again. The typed fields are
 * kept as a draft under the user's id.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { getMyGameRequests, submitGameRequest } from "../../core/api/gameRequests";
import { addOnce } from "../../core/api/listedOnce";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { keepDraft } from "../../core/drafts";
import type { GameRequest, Id } from "../../core/records";
import { keptForUser } from "../../core/session/keptForUser";
import { withoutSent } from "../../core/withoutSent";

export interface GameRequestForm extends AttemptState {
  readonly name: string;
  readonly note: string;
  readonly steamUrl: string;
  readonly submit: () => Promise<void>;
}

/** The user's requests and the form for a new one: whoever comes back finds it as he left it, also on its way. */
export const gameRequestsOf = keptForUser((session) => {
  const requests = createReading<readonly GameRequest[]>({
    initial: [],
    read: getMyGameRequests,
    failure: "Не удалось загрузить заявки.",
  });
  return { requests, form: createGameRequestForm(requests, session.getState().user?.id ?? null) };
});

/** Asks for a game to be recognised, and reads the user's requests again. */
export function createGameRequestForm(
  requests: StoreApi<Reading<readonly GameRequest[]>>,
  userId: Id | null,
): StoreApi<GameRequestForm> {
  const store = createStore<GameRequestForm>((set, get) => ({
    name: "",
    note: "",
    steamUrl: "",
    busy: false,
    error: null,
    async submit() {
      const { busy, name, note, steamUrl } = get();
      // A second press while the first is on its way sends nothing.
      if (busy) return;
      if (!name.trim()) {
        set({ error: "Введите название игры." });
        return;
      }
      // Blank extras become undefined, which JSON leaves out: a note of "  " is not sent at all.
      const request = {
        name: name.trim(),
        note: note.trim() || undefined,
        steamUrl: steamUrl.trim() || undefined,
      };
      const addition = {
        add: () => submitGameRequest(request),
        list: getMyGameRequests,
        // Compares with the trimmed name, as that is what was sent: a typed " Сад " is found as
        // "Сад".
        isMeant: ({ requestedName }: GameRequest) => requestedName === request.name,
      };
      const isSent = await attempt(() => addOnce(addition), {
        show: set,
        failure: "Не удалось отправить заявку.",
        // Takes out only what was sent: if " Сад " has meanwhile grown to " Сад и огород", "и
        // огород" stays.
        take: () =>
          set({
            name: withoutSent(get().name, name),
            note: withoutSent(get().note, note),
            steamUrl: withoutSent(get().steamUrl, steamUrl),
          }),
      });
      // That list tells by itself when it can't be read.
      if (isSent) await requests.getState().load();
    },
  }));
  keepDraft(store, { userId, name: "gameRequest", fields: ["name", "note", "steamUrl"] });
  return store;
}
