/*
 * Holds the user's sticker packs and everything that can be done with them, in three stores: the
 * list as last read, the work in progress and the preview of a shared pack. Nearly all changes go
 * through run, which lets one job through at a time, sends it, then updates the state, tells the
 * user and reads the list again. What the user types stays in the work store while a request is
 * out, so each job removes only what it has sent. Packs are addressed by name here, and a rename
 * therefore has to reach every place that holds the old one.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { sendOnce } from "../../core/api/sendOnce";
import { createEndableUploads } from "../../core/api/endableUploads";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import {
  createStickerPack,
  deleteStickerPack,
  getMyStickerPacks,
  removeSticker,
  renameStickerPack,
  uninstallStickerPack,
  updateSticker,
  uploadSticker,
} from "../../core/api/stickers";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { keepDraft } from "../../core/drafts";
import type { Id, Sticker, StickerPack } from "../../core/records";
import { chosenPack } from "../../core/stickerPacks";
import { editsWithoutSent, withoutSent } from "../../core/withoutSent";
import { createStickerPackPreview } from "../../messages/picker/stickerPackPreview";
import type { StickerPackPreviewState } from "../../messages/picker/stickerPackPreview";

/** The packs that the user has made or added. */
export interface StickerCollection {
  readonly packs: StoreApi<Reading<readonly StickerPack[]>>;
  readonly work: StoreApi<CollectionWork>;
  readonly preview: StoreApi<StickerPackPreviewState>;
}

/** What is being done with them: one thing at a time. */
interface CollectionWork {
  /**
   * Set for the length of a job; run and ask do nothing meanwhile.
   */
  readonly busy: boolean;
  /** A sticker is on its way. */
  readonly isUploading: boolean;
  readonly error: string | null;
  /** What was done last; gone after some seconds. */
  readonly done: string | null;
  readonly newPack: string;
  readonly newSticker: NewSticker;
  /** At most one pack's name and one sticker's emoji are being edited. */
  readonly packName: { readonly of: string; readonly text: string } | null;
  readonly emoji: { readonly of: Id; readonly text: string } | null;
  readonly question: DeletionQuestion | null;

  readonly say: (done: string) => void;
  readonly chooseForSticker: (choice: Partial<NewSticker>) => void;
  readonly createPack: () => Promise<void>;
  readonly renamePack: () => Promise<void>;
  readonly addSticker: () => Promise<void>;
  readonly takeBackSticker: () => void;
  readonly saveEmoji: () => Promise<void>;
  readonly removePack: (shareSlug: string) => Promise<void>;
  /** Not while something is being done. */
  readonly ask: (question: DeletionQuestion | null) => void;
  /** What was asked about is deleted. */
  readonly confirm: () => Promise<void>;
}

interface NewSticker {
  readonly pack: string;
  readonly emoji: string;
  readonly file: File | null;
}

/**
 * Told apart by "pack" in question, so the sticker variant must not get a key of that name.
 */
export type DeletionQuestion = { readonly pack: string } | { readonly sticker: Sticker };

/**
 * What run needs to know about one action. With isSeen a lost answer can be settled by looking at
 * the packs; without it the failure is just reported.
 */
interface Job {
  /** False when it was taken back on its way. */
  send: () => Promise<boolean | void>;
  /** Whether the packs show that it was done, where a second try would be refused or do it twice. */
  isSeen?: (packs: readonly StickerPack[]) => boolean;
  /** Said afterwards. */
  done: string;
  /**
   * Called after success, not when the job is set up, so it can take in what was typed during the
   * request.
   */
  changes?: () => Partial<CollectionWork>;
}

const NO_STICKER: NewSticker = { pack: "", emoji: "", file: null };
const DONE_MS = 2200;

/**
 * The user id only keeps the draft apart from other users' drafts. The clock can be replaced, so
 * that tests need not wait for a note to fade.
 */
export function createStickerCollection(
  userId: Id | null,
  { after }: Pick<Clock, "after"> = pageClock,
): StickerCollection {
  const packs = createReading<readonly StickerPack[]>({
    initial: [],
    read: getMyStickerPacks,
    failure: "Не удалось загрузить стикер-паки.",
  });
  const uploads = createEndableUploads<"sticker">();
  // Does nothing at first, so that say can call it before there is any timer.
  let cancelFading = (): void => {};

  const work = createStore<CollectionWork>((set, get) => {
    // The single way for a job to the service. A refused job keeps its typed text, because changes
    // is applied only in take.
    async function run({ send, isSeen, done, changes }: Job): Promise<void> {
      if (get().busy) return;
      set({ done: null });
      // Must be read before sending. If an own pack "Лесные" is already in the list, finding that
      // name afterwards proves nothing about this request, so isDone then answers null instead of
      // yes or no.
      const wasSeen = isSeen?.(packs.getState().value);
      const isDone = async () => (wasSeen ? null : isSeen!(await getMyStickerPacks()));
      await attempt(() => (isSeen ? sendOnce({ send, isDone }) : send()), {
        show: ({ busy, error }) => set({ busy, error }),
        failure: "Не удалось выполнить действие со стикерами.",
        silence: isSeen ? undefined : SERVICE_SILENT,
        take(reply) {
          // Taken back by the user: no note, no changes and no new read. Jobs that answer with
          // nothing give undefined and go on.
          if (reply === false) return;
          set(changes?.() ?? {});
          get().say(done);
          // Not awaited: the job is over while the list is still being read.
          void packs.getState().load();
        },
      });
    }

    return {
      busy: false,
      isUploading: false,
      error: null,
      done: null,
      newPack: "",
      newSticker: NO_STICKER,
      packName: null,
      emoji: null,
      question: null,

      say(done) {
        // Without this, a note said 2000 ms after another would be wiped by the older timer after
        // 200 ms.
        cancelFading();
        set({ done });
        cancelFading = after(DONE_MS, () => set({ done: null }));
      },
      chooseForSticker: (choice) => set({ newSticker: { ...get().newSticker, ...choice } }),
      async createPack() {
        // The untrimmed text is kept beside the name, since that is what has to be taken out of
        // the field later.
        const typed = get().newPack;
        const name = typed.trim();
        if (!name) return;
        await run({
          send: () => createStickerPack(name),
          isSeen: (all) => ownPacks(all).some((pack) => pack.name === name),
          done: "Стикер-пак создан.",
          // Reads the field anew: text added during the request stays. An open rename is closed.
          changes: () => ({ newPack: withoutSent(get().newPack, typed), packName: null }),
        });
      },
      async renamePack() {
        const { packName } = get();
        const name = packName?.text.trim();
        // Nothing to rename: the editor closes and no request is made.
        if (!packName || !name || name === packName.of) {
          set({ packName: null });
          return;
        }
        await run({
          send: () => renameStickerPack(packName.of, name),
          isSeen: (all) => ownPacks(all).some((pack) => pack.name === name),
          done: "Стикер-пак переименован.",
          // With "Чайные" renamed to "Кофейные", the loaded list, the pack chosen for the next
          // sticker and an edit still open all move to "Кофейные".
          changes() {
            const named = (known: string): string => (known === packName.of ? name : known);
            // At once: the next sticker looks for its pack by this name.
            packs.setState(({ value }) => ({
              value: value.map((pack) => ({ ...pack, name: named(pack.name) })),
            }));
            const { newSticker, packName: edited } = get();
            // The same object means that nothing was typed since sending, so the editor closes. A
            // newer edit stays open with its text, and its "of" takes the new name so that it
            // still finds its pack.
            return {
              packName: edited === packName ? null : edited && { ...edited, of: named(edited.of) },
              newSticker: { ...newSticker, pack: named(newSticker.pack) },
            };
          },
        });
      },
      async addSticker() {
        const sent = get().newSticker;
        const { file, emoji } = sent;
        const own = ownPacks(packs.getState().value);
        const packName = chosenPack(own, sent.pack);
        // busy is checked here as well as in run, because isUploading is set before run is
        // reached: a second press would otherwise clear the flag of an upload still on its way.
        if (!file || !emoji || !packName || get().busy) return;
        // The ids from before the upload. An older sticker with the same emoji is thereby not
        // mistaken for the new one when the answer is lost.
        const known = new Set(stickersIn(own, packName).map(({ id }) => id));
        const sticker = { name: emoji, emoji, packName, file };
        const upload = (signal: AbortSignal) => uploadSticker(sticker, signal);
        set({ isUploading: true });
        await run({
          // null stands for an upload that was taken back, which run has to see as false.
          send: async () => (await uploads.send("sticker", upload)) !== null,
          isSeen: (all) =>
            stickersIn(ownPacks(all), packName).some(
              (sticker) => !known.has(sticker.id) && sticker.emoji === emoji,
            ),
          done: "Стикер добавлен.",
          // The order counts: blank fields first, then the pack that was used, then whatever was
          // chosen while the upload ran.
          changes: () => ({
            newSticker: {
              ...NO_STICKER,
              pack: packName,
              ...editsWithoutSent<Partial<NewSticker>>(get().newSticker, sent),
            },
          }),
        });
        set({ isUploading: false });
      },
      takeBackSticker: () => uploads.takeBack("sticker"),
      async saveEmoji() {
        const { emoji } = get();
        const text = emoji?.text.trim();
        if (!emoji || !text) return;
        await run({
          // The emoji serves as the sticker's name too, as in addSticker.
          send: () => updateSticker(emoji.of, { name: text, emoji: text }),
          done: "Эмодзи стикера обновлён.",
          // An edit begun or continued during the save is another object and stays open.
          changes: () => ({ emoji: get().emoji === emoji ? null : get().emoji }),
        });
      },
      removePack: (shareSlug) =>
        run({
          send: () => uninstallStickerPack(shareSlug),
          done: "Стикер-пак убран из вашей коллекции.",
        }),
      // Opening or closing a question also drops the error of an earlier try.
      ask(question) {
        if (!get().busy) set({ question, error: null });
      },
      async confirm() {
        const { question } = get();
        if (!question) return;
        const changes = () => ({ question: null });
        if ("pack" in question) {
          await run({
            send: () => deleteStickerPack(question.pack),
            // Turned round for a deletion: it is done when no own pack has the name any more.
            isSeen: (all) => !ownPacks(all).some(({ name }) => name === question.pack),
            done: "Стикер-пак удалён.",
            changes,
          });
          return;
        }
        const { id } = question.sticker;
        await run({
          send: () => removeSticker(id),
          isSeen: (all) => !all.some(({ stickers }) => stickers.some((one) => one.id === id)),
          done: "Стикер удалён.",
          changes,
        });
      },
    };
  });

  // Only the new pack's name is kept as a draft; a chosen sticker or an open edit is not.
  keepDraft(work, { userId, name: "newPack", fields: ["newPack"] });

  // Installing from the preview does not pass through run, so the note and the new read are
  // started here.
  const preview = createStickerPackPreview({
    async onChange(change) {
      work
        .getState()
        .say(
          change === "installed"
            ? "Стикер-пак добавлен в вашу коллекцию."
            : "Стикер-пак убран из вашей коллекции.",
        );
      await packs.getState().load();
    },
  });
  return { packs, work, preview };
}

/** Those that can be filled and named anew. */
export function ownPacks(packs: readonly StickerPack[]): readonly StickerPack[] {
  return packs.filter(({ isOwned }) => isOwned);
}

/**
 * An unknown name gives an empty list, so callers need no check of their own.
 */
function stickersIn(packs: readonly StickerPack[], name: string): readonly Sticker[] {
  return packs.find((pack) => pack.name === name)?.stickers ?? [];
}

/**
 * An own pack that is also installed counts as own, so none is listed twice.
 */
export function addedPacks(packs: readonly StickerPack[]): readonly StickerPack[] {
  return packs.filter(({ isOwned, isInstalled }) => !isOwned && isInstalled);
}
