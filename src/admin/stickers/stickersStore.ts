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
import type { Id, Sticker } from "../../core/records";
import { chosenPack } from "../../core/stickerPacks";
import type { PackName } from "../../core/stickerPacks";
import { NOTHING_READ, listReader } from "../panel/listReader";
import type { ReadList } from "../panel/listReader";

/** A name that is being changed. */
export interface NewName<Key> {
  readonly key: Key;
  readonly name: string;
}

/** The service's own stickers, which everybody may send. */
export interface StickersState {
  readonly stickers: ReadList<Sticker>;
  readonly packs: ReadList<PackName>;
  /** "create", "upload", "sticker 7" and "pack Реакции" while that is being done. */
  readonly running: ReadonlySet<string>;
  readonly newPack: string;
  readonly upload: { readonly pack: string; readonly name: string; readonly file: File | null };
  /** At most one of each. */
  readonly sticker: NewName<Id> | null;
  readonly pack: NewName<string> | null;

  readonly load: () => void;
  readonly createPack: () => Promise<void>;
  readonly setUpload: (fields: Partial<StickersState["upload"]>) => void;
  readonly submitSticker: () => Promise<void>;
  readonly saveSticker: () => Promise<void>;
  readonly deleteSticker: (id: Id) => Promise<void>;
  readonly renamePack: () => Promise<void>;
  readonly deletePack: (name: string) => Promise<void>;
}

export function createStickers(showError: (error: string | null) => void): StoreApi<StickersState> {
  return createStore<StickersState>((set, get) => {
    const attemptOnce = attemptsByKey<string>({
      showRunning: (running) => set({ running }),
      showError,
    });
    const stickerList = listReader<Sticker>({
      get: () => get().stickers,
      set: (stickers) => set({ stickers }),
      failure: "Не удалось загрузить стикеры.",
    });
    const packList = listReader<PackName>({
      get: () => get().packs,
      set: (packs) => set({ packs }),
      failure: "Не удалось загрузить паки.",
      onRead: () => get().setUpload({}),
    });

    const loadStickers = (): Promise<void> => stickerList.read(getGlobalStickers);
    const loadPacks = (): Promise<void> => packList.read(getStaffStickerPacks);

    return {
      stickers: NOTHING_READ,
      packs: NOTHING_READ,
      running: new Set(),
      newPack: "",
      upload: { pack: "", name: "", file: null },
      sticker: null,
      pack: null,

      load() {
        void loadStickers();
        void loadPacks();
      },
      async createPack() {
        const { newPack } = get();
        const name = newPack.trim();
        if (!name) return;
        await attemptOnce("create", () => createStickerPack(name), {
          failure: "Не удалось создать стикер-пак.",
          take() {
            if (get().newPack === newPack) set({ newPack: "" });
            void loadPacks().then(() => get().setUpload({ pack: name }));
          },
        });
      },
      setUpload(fields) {
        const upload = { ...get().upload, ...fields };
        set({ upload: { ...upload, pack: chosenPack(get().packs.items, upload.pack) } });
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
        const sticker = { name: upload.name.trim(), packName, file };
        await attemptOnce("upload", () => uploadSticker(sticker), {
          failure: "Не удалось загрузить стикер.",
          take() {
            if (get().upload === upload) get().setUpload({ name: "", file: null });
            void loadStickers();
          },
        });
      },
      async saveSticker() {
        const { sticker } = get();
        if (!sticker) return;
        const { key: id, name } = sticker;
        await attemptOnce(`sticker ${id}`, () => updateSticker(id, { name }), {
          failure: "Не удалось сохранить стикер.",
          take() {
            if (get().sticker === sticker) set({ sticker: null });
            void loadStickers();
          },
        });
      },
      async deleteSticker(id) {
        await attemptOnce(`sticker ${id}`, () => removeSticker(id), {
          failure: "Не удалось удалить стикер.",
          take: () => void loadStickers(),
        });
      },
      async renamePack() {
        const { pack } = get();
        if (!pack?.name.trim()) return;
        await attemptOnce(`pack ${pack.key}`, () => renameStickerPack(pack.key, pack.name), {
          failure: "Не удалось переименовать пак.",
          take() {
            if (get().pack === pack) set({ pack: null });
            get().load();
          },
        });
      },
      async deletePack(name) {
        await attemptOnce(`pack ${name}`, () => deleteStickerPack(name), {
          failure: "Не удалось удалить пак.",
          take: () => get().load(),
        });
      },
    };
  });
}
