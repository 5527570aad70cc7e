import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { refusalMessage } from "../../core/api/refusal";
import {
  getStickerPackPreview,
  installStickerPack,
  uninstallStickerPack,
} from "../../core/api/stickers";
import type { StickerPack } from "../../core/records";

/** As much of a pack as is known: only its slug when it couldn't be loaded. */
export type PreviewedPack = Partial<StickerPack>;

/** The sticker pack that someone looks at, from a sticker in a message or from a link. */
export interface StickerPackPreviewState {
  /** The preview is open while there is one. */
  readonly pack: PreviewedPack | null;
  readonly loading: boolean;
  readonly busy: boolean;
  readonly error: string | null;

  open(shareSlug: string | null | undefined): Promise<void>;
  install(): Promise<void>;
  uninstall(): Promise<void>;
  close(): void;
}

interface Options {
  /** After a pack was added or removed; what it does is part of the action and may fail it. */
  onChange?: (change: "installed" | "uninstalled") => void | Promise<void>;
}

export function createStickerPackPreview({
  onChange,
}: Options = {}): StoreApi<StickerPackPreviewState> {
  /** Closing and opening another pack make the answers under way pointless. */
  let subject = {};

  return createStore<StickerPackPreviewState>((set, get) => {
    async function change(
      kind: "installed" | "uninstalled",
      request: (shareSlug: string) => Promise<void>,
      failure: string,
    ): Promise<void> {
      const shareSlug = get().pack?.shareSlug?.trim();
      if (!shareSlug || get().busy) {
        return;
      }
      const changed = subject;
      const ifStillShown = (state: Partial<StickerPackPreviewState>): void => {
        if (subject === changed) set(state);
      };
      set({ busy: true, error: null });
      try {
        await request(shareSlug);
        ifStillShown({ pack: await getStickerPackPreview(shareSlug) });
        await onChange?.(kind);
      } catch (error) {
        ifStillShown({ error: refusalMessage(error) ?? failure });
      } finally {
        set({ busy: false });
      }
    }

    return {
      pack: null,
      loading: false,
      busy: false,
      error: null,
      async open(shareSlug) {
        const slug = shareSlug?.trim();
        if (!slug) {
          return;
        }
        const opened = {};
        subject = opened;
        set({ loading: true, error: null });
        let shown: Partial<StickerPackPreviewState>;
        try {
          shown = { pack: await getStickerPackPreview(slug) };
        } catch (error) {
          shown = {
            pack: { shareSlug: slug, stickers: [] },
            error: refusalMessage(error) ?? "Не удалось загрузить стикер-пак.",
          };
        }
        if (subject === opened) set({ ...shown, loading: false });
      },
      install: () => change("installed", installStickerPack, "Не удалось добавить стикер-пак."),
      uninstall: () => change("uninstalled", uninstallStickerPack, "Не удалось убрать стикер-пак."),
      close() {
        subject = {};
        set({ pack: null, error: null, loading: false });
      },
    };
  });
}
