import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { attempt } from "../../core/api/attempt";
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
      const changeAndRead = async (): Promise<void> => {
        await request(shareSlug);
        const pack = await getStickerPackPreview(shareSlug);
        if (subject === changed) set({ pack });
        await onChange?.(kind);
      };
      await attempt(changeAndRead, {
        failure,
        // A second try does no harm.
        silence: failure,
        // One change at a time, also when another pack is open by then.
        show: ({ busy, error }) => set(subject === changed ? { busy, error } : { busy }),
      });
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
        await attempt(() => getStickerPackPreview(slug), {
          isCurrent: () => subject === opened,
          take: (pack) => set({ pack }),
          failure: "Не удалось загрузить стикер-пак.",
          show({ busy: loading, error }) {
            set({ loading, error });
            if (error !== null) set({ pack: { shareSlug: slug, stickers: [] } });
          },
        });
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
