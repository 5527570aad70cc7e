/*
 * Keeps the dialogs of the page in one store and brings them up to date from the service. After
 * start(), all pages are read one after another and joined to what is held, while a dialog opened
 * by its address is read alone when the list lacks it. Local changes go through put and drop,
 * which number them, so that an answer asked for earlier can't undo them. Each kind of reading has
 * its own newestReply guard, and whoever calls start must call the function it returns.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import {
  forgetDialog,
  getDialogById,
  getDialogsPage,
  setCachedDialog,
} from "../../core/api/dialogs";
import { newestReply } from "../../core/api/newestReply";
import { createReading } from "../../core/api/reading";
import { refusalStatus } from "../../core/api/refusal";
import type { Clock } from "../../core/clock";
import type { DialogRooms } from "../../core/dialogs/dialogRooms";
import type { Gateway } from "../../core/gateway/listenTo";
import type { CursorPage, Dialog, Id } from "../../core/records";
import type { DialogList } from "./dialogList";
import { withFirstPage, withMessage, withOlderPage, withoutGone, withRecord } from "./dialogOrder";
import { followDialogs } from "./followDialogs";
import { holdRooms } from "./holdRooms";

interface Dependencies {
  gateway: Gateway;
  rooms: { getState(): Pick<DialogRooms, "hold"> };
  clock?: Clock;
}

const LOADING_FAILED = "Не удалось загрузить диалоги.";
const NOT_ASKED: AttemptState = { busy: false, error: null };

type Dialogs = readonly Dialog[];

export function createDialogList(dependencies: Dependencies): StoreApi<DialogList> {
  const { gateway, rooms, clock } = dependencies;
  // Two separate guards: opening another dialog must not stop the reading of the pages, nor the
  // other way round.
  const beginReading = newestReply();
  const beginOpening = newestReply();
  /** The changes made here are counted; each dialog has the number of its last one. */
  let changes = 0;
  // Entries outlive their dialogs, so a dropped dialog still has its number when an old page names
  // it.
  const lastChange = new Map<Id, number>();

  const store = createStore<DialogList>((set, get) => {
    // One reading at a time: what asks for another one meanwhile gets it afterwards.
    const reading = createReading<Dialogs>({
      initial: [],
      read: readPages,
      failure: LOADING_FAILED,
    });
    // Only the state of the reading is copied. The dialogs themselves reach the store page by page
    // in readPage.
    reading.subscribe(({ loading, error }) => set({ loading, error }));

    function change(dialogId: Id, step: (held: Dialogs) => Dialogs): void {
      changes += 1;
      lastChange.set(dialogId, changes);
      set({ dialogs: step(get().dialogs) });
    }

    /** An answer that is asked for now may be older than what changes here until it comes. That stays. */
    function changedFromNow(): (dialog: Dialog) => boolean {
      // With changes at 4 when asking, a dialog put meanwhile gets 5, and 5 > 4 keeps the answer
      // from replacing it. A dialog never changed here counts as 0 and is always taken from the
      // answer.
      const asked = changes;
      return ({ id }) => (lastChange.get(id) ?? 0) > asked;
    }

    /** The list of friends is whole, and each of them wants his dialog: so all pages are read, one by one. */
    async function readPages(): Promise<Dialogs> {
      const isCurrent = beginReading();
      // Taken before the first request, so that the cleaning at the end can tell what was held
      // when the reading began from what was added during it.
      const before = get().dialogs;
      const first = await readPage(getDialogsPage({ force: true }), withFirstPage);
      if (!isCurrent()) return [];
      const { openId, opening } = get();
      // The first page is enough to show the list; the older ones are added behind it.
      set({ isLoaded: true });
      // An open dialog beyond the first page would otherwise wait for the older ones. If it is
      // being read already, it isn't asked for twice. With no open dialog, readOpenDialog returns
      // at once.
      const isListed = first.items.some(({ id }) => id === openId);
      if (!isListed && !opening.busy) void readOpenDialog({ force: true });
      // Dialogs are taken away only after a whole reading: null means that one which wasn't listed
      // may still exist.
      const listed = await readOn(first, isCurrent);
      if (listed) {
        set(({ dialogs, openId: keptId }) => ({
          dialogs: withoutGone(dialogs, { before, listed, keptId }),
        }));
      }
      return get().dialogs;
    }

    /** Gives all that the service lists; null when it was not read to the end. */
    async function readOn(
      first: CursorPage<Dialog>,
      isCurrent: () => boolean,
    ): Promise<Dialogs | null> {
      let page = first;
      let listed = first.items;
      let goesOn = true;
      // Each step needs the cursor of the page before, so the pages can't be read side by side. A
      // refused page makes goesOn false, and "page" stays the last good one, whose hasMore is
      // still true; the result is then null.
      while (goesOn && isCurrent() && page.hasMore && page.nextCursor) {
        const { nextCursor: beforeId } = page;
        goesOn = await attempt(() => readPage(getDialogsPage({ beforeId }), withOlderPage), {
          isCurrent,
          show: (more) => set({ more }),
          failure: LOADING_FAILED,
          take(next) {
            page = next;
            listed = [...listed, ...next.items];
          },
        });
      }
      // The page after a dialog that has just gone is empty, whatever follows.
      const isWhole = !page.hasMore && (page === first || page.items.length > 0);
      return isCurrent() && isWhole ? listed : null;
    }

    // The request has already been started by the caller, and the changes are counted from the
    // same moment, before the first await. The held dialogs are read after it, so the page joins
    // the latest list.
    async function readPage(
      request: Promise<CursorPage<Dialog>>,
      join: (held: Dialogs, items: Dialogs) => Dialogs,
    ): Promise<CursorPage<Dialog>> {
      const hasChanged = changedFromNow();
      const page = await request;
      const news = page.items.filter((dialog) => !hasChanged(dialog));
      set({ dialogs: join(get().dialogs, news) });
      return page;
    }

    async function readOpenDialog({ force }: { force: boolean }): Promise<void> {
      const dialogId = get().openId;
      // Begun before the check below, so that opening a dialog already held also silences the
      // answer about the one opened before.
      const isCurrent = beginOpening();
      if (dialogId === null || (!force && get().dialogOf(dialogId))) return;
      await attempt(() => readRecord(dialogId, { force }), {
        isCurrent,
        // A refusal stands until the next answer: its page would begin anew and ask again, for ever.
        show: ({ busy, error }) =>
          set({ opening: { busy, error: busy ? get().opening.error : error } }),
        failure: "Не удалось открыть диалог.",
      });
    }

    function readMissing(): void {
      if (!get().dialogOf(get().openId)) void readOpenDialog({ force: true });
    }

    // Puts one dialog into the list, unless it was changed here while the answer was on its way.
    // The refusal is thrown on after the clean-up: readOpenDialog shows it, readSilently swallows
    // it.
    async function readRecord(dialogId: Id, options: { force: boolean }): Promise<void> {
      const hasChanged = changedFromNow();
      try {
        const dialog = await getDialogById(dialogId, options);
        if (dialog && !hasChanged(dialog)) set({ dialogs: withRecord(get().dialogs, dialog) });
      } catch (refusal) {
        // It has gone while nobody could tell.
        if ([403, 404].includes(refusalStatus(refusal) ?? 0)) get().drop(dialogId);
        throw refusal;
      }
    }

    function readSilently(dialogId: Id, options: { force: boolean }): void {
      readRecord(dialogId, options).catch(() => {
        // The next reading of the list brings it.
      });
    }

    // The listeners are set up before the first reading is asked for. An openId set earlier gets
    // its own reading if the list lacks it.
    function start(): () => void {
      const ends = [followDialogs(store, gateway, clock), holdRooms(store, rooms)];
      void reading.getState().load();
      readMissing();
      return () => {
        for (const end of ends) end();
        // Makes the running reading outdated, so it asks for no further pages.
        beginReading();
      };
    }

    return {
      dialogs: [],
      isLoaded: false,
      more: NOT_ASKED,
      opening: NOT_ASKED,
      loading: true,
      error: null,
      openId: null,
      dialogOf: (dialogId) => get().dialogs.find(({ id }) => id === dialogId) ?? null,
      open(dialogId) {
        // The refusal of the dialog opened before must not stand on the page of this one.
        set({ openId: dialogId, opening: NOT_ASKED });
        void readOpenDialog({ force: false });
      },
      reload() {
        reading.getState().reload();
        readMissing();
      },
      renew: (dialogId) => readSilently(dialogId, { force: true }),
      put(dialog) {
        // The cache is written as well as the list, so that both hold the same record.
        setCachedDialog(dialog.id, dialog);
        change(dialog.id, (held) => withRecord(held, dialog));
      },
      // Counted as a change even though the dialog is gone: a page asked for before this would
      // bring it back.
      drop(dialogId) {
        forgetDialog(dialogId);
        change(dialogId, (held) => held.filter(({ id }) => id !== dialogId));
      },
      noteMessage(dialogId, at) {
        set({ dialogs: withMessage(get().dialogs, dialogId, at) });
        // A message may come from a dialog that the list doesn't hold yet; its record is then read
        // without showing a failure.
        if (!get().dialogOf(dialogId)) readSilently(dialogId, { force: false });
      },
      start,
    };
  });
  return store;
}
