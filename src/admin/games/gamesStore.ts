import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import { addGame, deleteGame, getAllGames, updateGame } from "../../core/api/gameModeration";
import { addOnce, removeOnce } from "../../core/api/listedOnce";
import { SERVICE_SILENT } from "../../core/api/refusal";
import type { Id, RecognizedGame } from "../../core/records";
import { syncRecognizedStorage } from "../../core/session/recognizedGames";
import { withoutSent } from "../../core/withoutSent";
import { NOTHING_READ, listReader } from "../panel/listReader";
import type { ReadList } from "../panel/listReader";

/** The three fields of a game, as typed. */
export interface GameFields {
  readonly name: string;
  readonly exe: string;
  readonly steamUrl: string;
}

const EMPTY: GameFields = { name: "", exe: "", steamUrl: "" };
const NEW_GAME = 0;

/** The games that clients recognise while they are played. */
export interface GamesState {
  readonly games: ReadList<RecognizedGame>;
  /** Why the last change was refused. */
  readonly error: string | null;
  readonly newGame: GameFields;
  /** The one entry that is being edited. */
  readonly edited: (GameFields & { readonly id: Id; readonly before: GameFields }) | null;
  /** Games that are being changed; 0 stands for a new one. */
  readonly running: ReadonlySet<Id>;

  readonly load: () => Promise<void>;
  readonly typeNew: (fields: Partial<GameFields>) => void;
  readonly add: () => Promise<void>;
  /** Null ends the editing. */
  readonly edit: (game: RecognizedGame | null) => void;
  readonly typeEdited: (fields: Partial<GameFields>) => void;
  readonly save: () => Promise<void>;
  readonly remove: (game: RecognizedGame) => Promise<void>;
}

export function createGames(): StoreApi<GamesState> {
  return createStore<GamesState>((set, get) => {
    const attemptOnce = attemptsByKey<Id>({
      showRunning: (running) => set({ running }),
      showError: (error) => set({ error }),
    });
    const list = listReader<RecognizedGame>({
      get: () => get().games,
      set: (games) => set({ games }),
      failure: "Не удалось загрузить список игр.",
      // The staff member's own client recognises them at once.
      onRead: syncRecognizedStorage,
    });

    /** The fields without blanks around them; null, and a word about it, when one is missing. */
    function complete({ name, exe, steamUrl }: GameFields): GameFields | null {
      const fields = { name: name.trim(), exe: exe.trim(), steamUrl: steamUrl.trim() };
      if (fields.name && fields.exe) return fields;
      set({ error: "Укажите название и процесс игры." });
      return null;
    }

    return {
      games: NOTHING_READ,
      error: null,
      newGame: EMPTY,
      edited: null,
      running: new Set(),

      async load() {
        set({ error: null });
        await list.read(getAllGames);
      },
      typeNew: (fields) => set({ newGame: { ...get().newGame, ...fields } }),
      async add() {
        const { newGame } = get();
        const game = complete(newGame);
        if (!game) return;
        const addition = {
          add: () => addGame({ ...game, steamUrl: game.steamUrl || undefined }),
          list: getAllGames,
          isMeant: ({ name, exe }: RecognizedGame) => name === game.name && exe === game.exe,
        };
        await attemptOnce(NEW_GAME, () => addOnce(addition), {
          failure: "Не удалось добавить игру.",
          take() {
            const { name, exe, steamUrl } = get().newGame;
            get().typeNew({
              name: withoutSent(name, newGame.name),
              exe: withoutSent(exe, newGame.exe),
              steamUrl: withoutSent(steamUrl, newGame.steamUrl),
            });
            void get().load();
          },
        });
      },
      edit(game) {
        if (!game?.id) {
          set({ edited: null });
          return;
        }
        const before = fieldsOf(game);
        set({ edited: { id: game.id, before, ...before }, error: null });
      },
      typeEdited(fields) {
        const { edited } = get();
        if (edited) set({ edited: { ...edited, ...fields } });
      },
      async save() {
        const { edited } = get();
        const game = edited && complete(edited);
        if (!game) return;
        const request = async (): Promise<void> => {
          // The service wants all fields together, and a colleague may have changed the others.
          const newest = (await getAllGames()).find(({ id }) => id === edited.id);
          const fields = newest ? withChanges(fieldsOf(newest), edited.before, game) : game;
          await updateGame(edited.id, { ...fields, steamUrl: fields.steamUrl || null });
        };
        await attemptOnce(edited.id, request, {
          failure: "Не удалось сохранить игру.",
          silence: SERVICE_SILENT,
          take() {
            if (get().edited === edited) set({ edited: null });
            void get().load();
          },
        });
      },
      async remove({ id }) {
        const removal = {
          remove: () => deleteGame(id),
          list: getAllGames,
          isMeant: (game: RecognizedGame) => game.id === id,
        };
        await attemptOnce(id, () => removeOnce(removal), {
          failure: "Не удалось удалить игру.",
          take() {
            if (get().edited?.id === id) set({ edited: null });
            void get().load();
          },
        });
      },
    };
  });
}

function fieldsOf({ name, exe, steamUrl }: RecognizedGame): GameFields {
  return { name: name ?? "", exe: exe ?? "", steamUrl: steamUrl ?? "" };
}

/** The newest fields with those that were typed over. */
function withChanges(newest: GameFields, before: GameFields, typed: GameFields): GameFields {
  const changed = Object.entries(typed).filter(
    ([name, text]) => text !== before[name as keyof GameFields],
  );
  return { ...newest, ...Object.fromEntries(changed) };
}
