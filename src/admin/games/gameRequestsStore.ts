/*
 * Holds the requests for games, the filter over them, and what a moderator has typed for each. A
 * decision takes the typed texts over the stored ones, is sent under the request's id, and on
 * success tidies those texts and reloads the list. An approval also tells the owner through a
 * callback, since the list of games has changed. Refusals of a decision land in `error`, which the
 * next load clears.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import {
  approveGameRequest,
  getGameRequests,
  rejectGameRequest,
} from "../../core/api/gameModeration";
import type { GameRequestFilter } from "../../core/api/gameModeration";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { sendOnce } from "../../core/api/sendOnce";
import type { GameRequest, Id } from "../../core/records";
import { keepCardTexts } from "../panel/keepCardTexts";
import { filled, shownFields } from "./requestFields";
import type { TypedFields } from "./requestFields";

/** Games that users want to be recognised. */
export interface GameRequestsState {
  readonly filter: GameRequestFilter;
  readonly requests: StoreApi<Reading<readonly GameRequest[]>>;
  /** Why the last decision was refused. */
  readonly error: string | null;
  /** By request; it survives reloads and changes of the filter. */
  readonly typed: ReadonlyMap<Id, TypedFields>;
  readonly running: ReadonlySet<Id>;

  readonly load: () => Promise<void>;
  readonly setFilter: (filter: GameRequestFilter) => void;
  readonly type: (requestId: Id, fields: TypedFields) => void;
  readonly approve: (request: GameRequest) => Promise<void>;
  readonly reject: (request: GameRequest) => Promise<void>;
}

/** `onApproved`: an approved game is on the list of games. */
export function createGameRequests(
  onApproved: () => void,
  userId: Id | null,
): StoreApi<GameRequestsState> {
  const store = createStore<GameRequestsState>((set, get) => {
    const attemptOnce = attemptsByKey<Id>({
      showRunning: (running) => set({ running }),
      showError: (error) => set({ error }),
    });
    const requests = createReading<readonly GameRequest[]>({
      initial: [],
      // Takes the filter at the moment of reading, so the filter must be set before a load starts.
      read: () => getGameRequests(get().filter),
      failure: "Не удалось загрузить заявки.",
    });

    function setTyped(requestId: Id, fields: TypedFields): void {
      // A new map each time, because subscribers compare references and would miss a change made
      // in place.
      set({ typed: new Map(get().typed).set(requestId, fields) });
    }

    /** A second decision is refused: without an answer the request itself tells whether the first one holds. */
    const decide = (
      requestId: Id,
      status: GameRequest["status"],
      send: () => Promise<void>,
    ): Promise<unknown> =>
      sendOnce({
        send,
        // Looks in the list of the decided status, whatever filter is shown: an approved request
        // would be missing from the pending ones.
        isDone: async () =>
          (await getGameRequests(status)).some((request) => request.id === requestId),
      });

    return {
      filter: "pending",
      requests,
      error: null,
      typed: new Map(),
      running: new Set(),

      async load() {
        set({ error: null });
        await requests.getState().load();
      },
      setFilter(filter) {
        // The old list is dropped before the filter changes, so that requests of one status don't
        // stand under the name of another.
        requests.getState().forget();
        set({ filter });
        void get().load();
      },
      // Merges into what was typed before: after { exe: "a.exe" }, typing a name keeps the
      // process.
      type: (requestId, fields) =>
        setTyped(requestId, { ...get().typed.get(requestId), ...fields }),
      async approve(request) {
        const typed = get().typed.get(request.id);
        const { exe, name, steamUrl } = shownFields(request, typed);
        // A request carries no process until it is approved, so the moderator has to supply one;
        // without it nothing is sent.
        if (!exe.trim()) {
          set({ error: "Укажите имя процесса (например, game.exe)." });
          return;
        }
        // A blank link or note is left out, but an emptied name goes as an empty text. The note
        // comes from the typed texts alone, so an earlier moderator's note shown in the field is
        // not sent again by itself.
        const approval = { exe, name, steamUrl: filled(steamUrl), note: filled(typed?.note) };
        const send = () => approveGameRequest(request.id, approval);
        await attemptOnce(request.id, () => decide(request.id, "approved", send), {
          failure: "Не удалось одобрить заявку.",
          take() {
            // With nothing typed, the card falls back to the values of the reloaded request.
            setTyped(request.id, {});
            void get().load();
            onApproved();
          },
        });
      },
      async reject(request) {
        // Sets the note apart because it alone is used up by a rejection. From { exe: "x.exe",
        // note: " Нет " } the service gets "Нет", and { exe: "x.exe" } stays. The fallback covers
        // a request in which nothing was typed.
        const { note, ...others } = get().typed.get(request.id) ?? {};
        const send = () => rejectGameRequest(request.id, filled(note));
        await attemptOnce(request.id, () => decide(request.id, "rejected", send), {
          failure: "Не удалось отклонить заявку.",
          take() {
            setTyped(request.id, others);
            void get().load();
          },
        });
      },
    };
  });
  keepCardTexts(store, { userId, cards: "typed", texts: ["name", "exe", "steamUrl", "note"] });
  return store;
}
