/*
 * Keeps the state of the sticker administration and carries out its requests. Packs and stickers
 * are two nested reading stores; around them lie the texts being typed and the set of running
 * tasks. An action takes what it needs from the state at its start, sends it through attemptOnce
 * under a key, and on success clears its form and reads the lists again. Since staff can go on
 * typing meanwhile, each form is compared with what was sent before it is cleared.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import {
  createStickerPack,
  deleteStickerPack,
  getGlobalStickers,
  getStaffStickerPacks,
  removeSticker,
  renameStickerPack,
  updateSticker,
  uploadSticker,
} from "../../core/api/stickers";
import { createEndableUploads } from "../../core/api/endableUploads";
import { addOnce, removeOnce } from "../../core/api/listedOnce";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { sendOnce } from "../../core/api/sendOnce";
import { keepDraft } from "../../core/drafts";
import type { Id, Sticker, StickerPack } from "../../core/records";
import { chosenPack } from "../../core/stickerPacks";
import { withoutSent } from "../../core/withoutSent";

/**
 * The id is what lets load follow a pack whose name has changed.
 */
type StaffPack = Pick<StickerPack, "id" | "name">;

/** A name that is being changed. */
export interface NewName<Key> {
  /**
   * What is being renamed: the id of a sticker, or the present name of a pack.
   */
  readonly key: Key;
  readonly name: string;
}

/** The service's own stickers, which everybody may send. */
export interface StickersState {
  readonly stickers: StoreApi<Reading<readonly Sticker[]>>;
  readonly packs: StoreApi<Reading<readonly StaffPack[]>>;
  /** "create", "upload", "sticker 7" and "pack Реакции" while that is being done. */
  readonly running: ReadonlySet<string>;
  /**
   * As typed, spaces included; createPack trims it for sending.
   */
  readonly newPack: string;
  /**
   * The pack is held by name, and setUpload keeps it to the names in the list.
   */
  readonly upload: { readonly pack: string; readonly name: string; readonly file: File | null };
  /** At most one of each. */
  readonly sticker: NewName<Id> | null;
  readonly pack: NewName<string> | null;

  readonly load: () => void;
  readonly createPack: () => Promise<void>;
  readonly setUpload: (fields: Partial<StickersState["upload"]>) => void;
  readonly submitSticker: () => Promise<void>;
  /** On its way; it stays chosen. */
  readonly takeBackSticker: () => void;
  readonly saveSticker: () => Promise<void>;
  readonly deleteSticker: (id: Id) => Promise<void>;
  readonly renamePack: () => Promise<void>;
  readonly deletePack: (name: string) => Promise<void>;
}

export function createStickers(
  showError: (error: string | null) => void,
  userId: Id | null,
): StoreApi<StickersState> {
  const store = createStore<StickersState>((set, get) => {
    // Requests with the same key belong to the same thing, and the components look up these keys
    // in running to hold their buttons.
    const attemptOnce = attemptsByKey<string>({
      showRunning: (running) => set({ running }),
      showError,
    });
    const uploads = createEndableUploads<"sticker">();
    const stickers = createReading<readonly Sticker[]>({
      initial: [],
      read: getGlobalStickers,
      failure: "Не удалось загрузить стикеры.",
    });
    const packs = createReading<readonly StaffPack[]>({
      initial: [],
      read: getStaffStickerPacks,
      failure: "Не удалось загрузить паки.",
    });
    const { load: loadStickers } = stickers.getState();
    const { load: loadPacks } = packs.getState();

    /** Each name stands for one pack. */
    const hasPack = async (name: string): Promise<boolean> =>
      (await getStaffStickerPacks()).some((pack) => pack.name === name);

    // The nested stores are handed out as they are, so a component can subscribe to one list
    // without the other.
    return {
      stickers,
      packs,
      running: new Set(),
      newPack: "",
      upload: { pack: "", name: "", file: null },
      sticker: null,
      pack: null,

      load() {
        // Taken before the reading replaces the list: the old list knows which id the chosen name
        // had.
        const { value: known } = packs.getState();
        void loadStickers();
        void loadPacks().then(() => {
          // The chosen one may have got another name.
          const id = known.find(({ name }) => name === get().upload.pack)?.id;
          const renamed = id && packs.getState().value.find((pack) => pack.id === id);
          // Also called with nothing to change, because setUpload then checks the choice against
          // the new list: a pack that was deleted gives way to another.
          get().setUpload(renamed ? { pack: renamed.name } : {});
        });
      },
      async createPack() {
        const { newPack, upload } = get();
        const name = newPack.trim();
        if (!name) return;
        // If the name was in the list before, finding it there later says nothing about this
        // request, so isDone answers null instead of true.
        const wasThere = packs.getState().value.some((pack) => pack.name === name);
        const errand = {
          send: () => createStickerPack(name),
          isDone: async () => (wasThere ? null : hasPack(name)),
        };
        await attemptOnce("create", () => sendOnce(errand), {
          failure: "Не удалось создать стикер-пак.",
          take() {
            // Another one may have been chosen meanwhile for the next sticker.
            const { pack } = get().upload;
            // With "Ночь" chosen at the start and still now, the new pack is chosen. If it is
            // "Утро" by now, that stays.
            const next = pack === upload.pack ? name : pack;
            // Compared with the text as it was typed, not the trimmed one, so that what was added
            // since is left in the field.
            set({ newPack: withoutSent(get().newPack, newPack) });
            // Only after the reading: until the new pack is in the list, setUpload would replace
            // its name with another.
            void loadPacks().then(() => get().setUpload({ pack: next }));
          },
        });
      },
      // The one way to change the upload form, since each change passes through chosenPack here. A
      // direct set could leave a pack chosen that isn't in the list.
      setUpload(fields) {
        const upload = { ...get().upload, ...fields };
        set({ upload: { ...upload, pack: chosenPack(packs.getState().value, upload.pack) } });
      },
      async submitSticker() {
        const { upload } = get();
        const { file } = upload;
        const packName = upload.pack.trim();
        if (!file) return;
        if (!packName) {
          showError("Сначала создайте стикер-пак и выберите его.");
          return;
        }
        const name = upload.name.trim();
        const sticker = { name, packName, file };
        const send = (signal: AbortSignal): Promise<void> => uploadSticker(sticker, signal);
        // Set by add and read by take: an upload that was taken back ends without an error, so
        // take has to tell it from one that arrived.
        let isTakenBack = false;
        const addition = {
          add: async () => void (isTakenBack = (await uploads.send("sticker", send)) === null),
          list: getGlobalStickers,
          // Compares with the trimmed values, since these are what was sent.
          isMeant: (one: Sticker) => one.name === name && one.packName === packName,
        };
        await attemptOnce("upload", () => addOnce(addition), {
          failure: "Не удалось загрузить стикер.",
          take() {
            if (isTakenBack) return;
            const now = get().upload;
            // The form may be ready for the next sticker by now, so only what was sent is cleared.
            // The pack isn't touched and serves the next one too.
            get().setUpload({
              name: withoutSent(now.name, upload.name),
              // Another one was chosen for the next.
              file: now.file === file ? null : now.file,
            });
            void loadStickers();
          },
        });
      },
      takeBackSticker: () => uploads.takeBack("sticker"),
      async saveSticker() {
        const { sticker } = get();
        if (!sticker) return;
        const { key: id, name } = sticker;
        await attemptOnce(`sticker ${id}`, () => updateSticker(id, { name }), {
          failure: "Не удалось сохранить стикер.",
          silence: SERVICE_SILENT,
          take() {
            // Compared as an object: each keystroke puts a new one into the state, so a name typed
            // on during the request keeps its field open.
            if (get().sticker === sticker) set({ sticker: null });
            void loadStickers();
          },
        });
      },
      async deleteSticker(id) {
        await attemptOnce(`sticker ${id}`, () => removeOnce(() => removeSticker(id)), {
          failure: "Не удалось удалить стикер.",
          take() {
            // An impatient press would delete it again, and be told that there is none.
            stickers.getState().change((known) => known.filter((one) => one.id !== id));
            void loadStickers();
          },
        });
      },
      async renamePack() {
        const { pack } = get();
        // Nothing to do when no pack is being renamed or the new name is blank; the field then
        // stays open.
        if (!pack?.name.trim()) return;
        const errand = {
          send: () => renameStickerPack(pack.key, pack.name),
          // The rename counts as done once no pack has the old name any more.
          isDone: async () => !(await hasPack(pack.key)),
        };
        await attemptOnce(`pack ${pack.key}`, () => sendOnce(errand), {
          failure: "Не удалось переименовать пак.",
          take() {
            if (get().pack === pack) set({ pack: null });
            // Both lists, as stickers carry the name of their pack. It also moves the choice in
            // the upload form to the new name.
            get().load();
          },
        });
      },
      async deletePack(name) {
        const errand = {
          send: () => deleteStickerPack(name),
          // A pack that is gone is what was wanted, so a lost reply to a deletion that worked can
          // be told from one that never arrived.
          isDone: async () => !(await hasPack(name)),
        };
        await attemptOnce(`pack ${name}`, () => sendOnce(errand), {
          failure: "Не удалось удалить пак.",
          take: () => get().load(),
        });
      },
    };
  });
  // Of all the forms only the name of a new pack is kept as a draft.
  keepDraft(store, { userId, name: "admin.newPack", fields: ["newPack"] });
  return store;
}
