/*
 * Searches guilds for the admin panel and changes the ones found. Typing stores the text and
 * restarts a timer, and when that runs out the search reads the text from the state. A change runs
 * under the guild's id and, once it succeeds, is applied to the list in place without a new
 * search. One pending timer is shared by typing and loading.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { deleteGuildAsAdmin, findGuilds, setGuildOfficial } from "../../core/api/administration";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import { removeOnce } from "../../core/api/listedOnce";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { SERVICE_SILENT } from "../../core/api/refusal";
import type { Clock } from "../../core/clock";
import type { AdminGuild, Id } from "../../core/records";

/** A pause in typing after which the service is asked. */
const PAUSE_MS = 300;

export interface GuildsState {
  readonly query: string;
  readonly found: StoreApi<Reading<readonly AdminGuild[]>>;
  /** Why the last change of a guild was refused. */
  readonly error: string | null;
  /** Guilds that are being changed. */
  readonly running: ReadonlySet<Id>;

  /** The search follows when the typing rests. */
  readonly type: (query: string) => void;
  readonly load: () => Promise<void>;
  readonly toggleOfficial: (guild: AdminGuild) => Promise<void>;
  readonly deleteGuild: (guildId: Id) => Promise<void>;
}

export function createGuilds(clock: Clock): StoreApi<GuildsState> {
  // Does nothing at first, so that `type` and `load` can call it before any timer exists.
  let forgetPause = (): void => {};

  return createStore<GuildsState>((set, get) => {
    const attemptOnce = attemptsByKey<Id>({
      showRunning: (running) => set({ running }),
      showError: (error) => set({ error }),
    });
    const found = createReading<readonly AdminGuild[]>({
      initial: [],
      // Reads the text when the search starts, not when the timer was set.
      read: () => findGuilds(get().query),
      failure: "Не удалось загрузить сервера.",
      isSearch: true,
    });

    const { change } = found.getState();

    return {
      query: "",
      found,
      error: null,
      running: new Set(),

      type(query) {
        set({ query });
        forgetPause();
        // Texts typed at 0, 200 and 400 ms give a single search at 700 ms, as each one cancels the
        // timer before it.
        forgetPause = clock.after(PAUSE_MS, () => void get().load());
      },
      async load() {
        // A search started by hand makes the waiting one needless.
        forgetPause();
        set({ error: null });
        await found.getState().load();
      },
      async toggleOfficial({ id, isOfficial }) {
        // Asks for the opposite of what the card showed when it was pressed.
        await attemptOnce(id, () => setGuildOfficial(id, !isOfficial), {
          failure: "Не удалось обновить статус сервера.",
          silence: SERVICE_SILENT,
          // Takes the mark from the answer rather than assuming the one asked for, and replaces
          // only this guild's entry.
          take: (official) =>
            change((guilds) =>
              guilds.map((one) => (one.id === id ? { ...one, isOfficial: official } : one)),
            ),
        });
      },
      async deleteGuild(id) {
        await attemptOnce(id, () => removeOnce(() => deleteGuildAsAdmin(id)), {
          failure: "Не удалось удалить сервер.",
          // Runs after a successful removal; a refused one leaves the guild in the list.
          take: () => change((guilds) => guilds.filter((one) => one.id !== id)),
        });
      },
    };
  });
}
