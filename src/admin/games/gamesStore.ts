/*
 * Holds the list of recognised games, the form for a new one and the one entry being edited.
 * Adding, saving and removing share one pattern: check the input where there is any, send under
 * the game's id, then on success adjust the local state and reload. The list is a store of its
 * own, and a successful load also writes it to the storage of the moderator's client. All three
 * changes report to the same `error`, which a load clears.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import { addGame, deleteGame, getAllGames, updateGame } from "../../core/api/gameModeration";
import { addOnce, removeOnce } from "../../core/api/listedOnce";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { keepDraft } from "../../core/drafts";
import type { Id, RecognizedGame } from "../../core/records";
import { syncRecognizedStorage } from "../../core/session/recognizedGames";
import { editsWithoutSent, withoutSent } from "../../core/withoutSent";

/** The three fields of a game, as typed. */
export interface GameFields {
  readonly name: string;
  readonly exe: string;
  readonly steamUrl: string;
}

/**
 * The key for an addition, which has no id yet. The form in the tab looks for the same 0 in
 * `running`.
 */
const NEW_GAME = 0;

/** The games that clients recognise while they are played, and the fields of a new one. */
export interface GamesState extends GameFields {
  readonly games: StoreApi<Reading<readonly RecognizedGame[]>>;
  /** Why the last change was refused. */
  readonly error: string | null;
  /** The one entry that is being edited. */
  readonly edited: (GameFields & { readonly id: Id; readonly before: GameFields }) | null;
  /** Games that are being changed; 0 stands for a new one. */
  readonly running: ReadonlySet<Id>;

  readonly load: () => Promise<void>;
  readonly add: () => Promise<void>;
  /** Null ends the editing. */
  readonly edit: (game: RecognizedGame | null) => void;
  readonly typeEdited: (fields: Partial<GameFields>) => void;
  readonly save: () => Promise<void>;
  readonly remove: (game: RecognizedGame) => Promise<void>;
}

export function createGames(userId: Id | null): StoreApi<GamesState> {
  const store = createStore<GamesState>((set, get) => {
    const attemptOnce = attemptsByKey<Id>({
      showRunning: (running) => set({ running }),
      showError: (error) => set({ error }),
    });
    const games = createReading<readonly RecognizedGame[]>({
      initial: [],
      read: getAllGames,
      failure: "Не удалось загрузить список игр.",
    });

    /** The fields without blanks around them; null, and a word about it, when one is missing. */
    function complete({ name, exe, steamUrl }: GameFields): GameFields | null {
      // The link may stay empty; only the name and the process are required.
      const fields = { name: name.trim(), exe: exe.trim(), steamUrl: steamUrl.trim() };
      if (fields.name && fields.exe) return fields;
      set({ error: "Укажите название и процесс игры." });
      return null;
    }

    return {
      games,
      error: null,
      name: "",
      exe: "",
      steamUrl: "",
      edited: null,
      running: new Set(),

      async load() {
        set({ error: null });
        // The staff member's own client recognises them at once.
        if (await games.getState().load()) syncRecognizedStorage(games.getState().value);
      },
      async add() {
        // A snapshot with the blanks still in it; `take` compares the fields with these raw texts,
        // not with the trimmed ones.
        const sent = get();
        const game = complete(sent);
        if (!game) return;
        const addition = {
          // An empty link is left out here, whereas `save` sends null to clear a link that may
          // already exist.
          add: () => addGame({ ...game, steamUrl: game.steamUrl || undefined }),
          list: getAllGames,
          // Tells whether a listed game is the one being added, by the trimmed name and process,
          // as the new id is not known. The link is not compared.
          isMeant: ({ name, exe }: RecognizedGame) => name === game.name && exe === game.exe,
        };
        await attemptOnce(NEW_GAME, () => addOnce(addition), {
          failure: "Не удалось добавить игру.",
          take() {
            // Read again after the answer, because the moderator may have typed on while the game
            // was being sent.
            const { name, exe, steamUrl } = get();
            set({
              name: withoutSent(name, sent.name),
              exe: withoutSent(exe, sent.exe),
              steamUrl: withoutSent(steamUrl, sent.steamUrl),
            });
            void get().load();
          },
        });
      },
      edit(game) {
        // Null closes the editor, and so does an entry without an id, which could not be saved; 0
        // already means a new game.
        if (!game?.id) {
          set({ edited: null });
          return;
        }
        // Kept beside the typed texts, so that `save` can tell which fields the moderator changed.
        const before = fieldsOf(game);
        set({ edited: { id: game.id, before, ...before }, error: null });
      },
      typeEdited(fields) {
        const { edited } = get();
        // Makes a new object for each change while `before` and the id stay; `save` relies on that
        // to notice later typing.
        if (edited) set({ edited: { ...edited, ...fields } });
      },
      async save() {
        const { edited } = get();
        // `complete` reports a missing field itself, so nothing more is needed here than to stop.
        const game = edited && complete(edited);
        if (!game) return;
        const request = async (): Promise<void> => {
          // The service wants all fields together, and a colleague may have changed the others.
          const newest = (await getAllGames()).find(({ id }) => id === edited.id);
          // Fields changed in the editor win, the others come from the service. If the name went
          // from "Гавань" to "Порт" while the service got the process "harbour64.exe", "Порт" goes
          // out with "harbour64.exe". A game no longer in the list is sent as typed.
          const fields = newest
            ? { ...fieldsOf(newest), ...editsWithoutSent(game, edited.before) }
            : game;
          await updateGame(edited.id, { ...fields, steamUrl: fields.steamUrl || null });
        };
        await attemptOnce(edited.id, request, {
          failure: "Не удалось сохранить игру.",
          silence: SERVICE_SILENT,
          take() {
            // The same object means nothing was typed or reopened since sending; otherwise the
            // editor stays open with the newer texts.
            if (get().edited === edited) set({ edited: null });
            void get().load();
          },
        });
      },
      async remove({ id }) {
        await attemptOnce(id, () => removeOnce(() => deleteGame(id)), {
          failure: "Не удалось удалить игру.",
          take() {
            // Closes the editor if it shows the removed game; editing another one goes on.
            if (get().edited?.id === id) set({ edited: null });
            // The card goes at once, without waiting for the reload below.
            games.getState().change((known) => known.filter((game) => game.id !== id));
            void get().load();
          },
        });
      },
    };
  });
  // Only the form for a new game is kept as a draft; an open edit is not.
  keepDraft(store, { userId, name: "admin.newGame", fields: ["name", "exe", "steamUrl"] });
  return store;
}

/**
 * Inputs need texts, so missing values become empty ones.
 */
function fieldsOf({ name, exe, steamUrl }: RecognizedGame): GameFields {
  return { name: name ?? "", exe: exe ?? "", steamUrl: steamUrl ?? "" };
}
