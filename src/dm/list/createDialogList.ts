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
import { isRefused } from "../../core/api/refusal";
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
/** `told` is what the answer says itself that this is laid over; nothing, where there is none. */
type Change = (held: Dialogs, told: Dialogs) => Dialogs;

export function createDialogList(dependencies: Dependencies): StoreApi<DialogList> {
  const { gateway, rooms, clock } = dependencies;
  const beginReading = newestReply();
  const beginOpening = newestReply();
  /** For each answer that is awaited, what has changed here since it was asked for. */
  const awaited = new Set<Change[]>();

  const store = createStore<DialogList>((set, get) => {
    // One reading at a time: what asks for another one meanwhile gets it afterwards.
    const reading = createReading<Dialogs>({
      initial: [],
      read: readPages,
      failure: LOADING_FAILED,
    });
    reading.subscribe(({ loading, error }) => set({ loading, error }));

    /** Also for the answers that are awaited: they may be older than this. */
    function change(step: Change): void {
      for (const since of awaited) since.push(step);
      set({ dialogs: step(get().dialogs, []) });
    }

    /** Puts an answer into the list, and on top of it what has changed since it was asked for. */
    async function take<Answer>(
      request: Promise<Answer>,
      toldBy: (answer: Answer) => Dialogs,
      join: (told: Dialogs) => Dialogs,
    ): Promise<Answer> {
      const since: Change[] = [];
      awaited.add(since);
      try {
        const answer = await request;
        const told = toldBy(answer);
        set({ dialogs: since.reduce((held, step) => step(held, told), join(told)) });
        return answer;
      } finally {
        awaited.delete(since);
      }
    }

    /** The list of friends is whole, and each of them wants his dialog: so all pages are read, one by one. */
    async function readPages(): Promise<Dialogs> {
      const isCurrent = beginReading();
      const before = get().dialogs;
      const first = await readPage(getDialogsPage({ force: true }), withFirstPage);
      if (!isCurrent()) return [];
      const { openId, opening } = get();
      set({ isLoaded: true });
      const isListed = first.items.some(({ id }) => id === openId);
      if (!isListed && !opening.busy) void readOpenDialog({ force: true });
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

    function readPage(
      request: Promise<CursorPage<Dialog>>,
      join: (held: Dialogs, items: Dialogs) => Dialogs,
    ): Promise<CursorPage<Dialog>> {
      const held = get().dialogs;
      return take(
        request,
        ({ items }) => items,
        (items) => join(held, items),
      );
    }

    async function readOpenDialog({ force }: { force: boolean }): Promise<void> {
      const dialogId = get().openId;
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

    async function readRecord(dialogId: Id, options: { force: boolean }): Promise<void> {
      try {
        await take(
          getDialogById(dialogId, options),
          (dialog) => (dialog ? [dialog] : []),
          ([dialog]) => (dialog ? withRecord(get().dialogs, dialog) : get().dialogs),
        );
        // A page that is still on its way may be from before this dialog, and what it tells of it newer.
        const known = get().dialogOf(dialogId);
        if (known) {
          change((held, told) =>
            told.some(({ id }) => id === dialogId) ? held : withRecord(held, known),
          );
        }
      } catch (refusal) {
        // It has gone while nobody could tell.
        if (isRefused(refusal)) get().drop(dialogId);
        throw refusal;
      }
    }

    function readSilently(dialogId: Id, options: { force: boolean }): void {
      readRecord(dialogId, options).catch(() => {
        // The next reading of the list brings it.
      });
    }

    function start(): () => void {
      const ends = [followDialogs(store, gateway, clock), holdRooms(store, rooms)];
      void reading.getState().load();
      readMissing();
      return () => {
        for (const end of ends) end();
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
        set({ openId: dialogId, opening: NOT_ASKED });
        void readOpenDialog({ force: false });
      },
      reload() {
        reading.getState().reload();
        readMissing();
      },
      renew: (dialogId) => readSilently(dialogId, { force: true }),
      put(dialog) {
        setCachedDialog(dialog.id, dialog);
        change((held) => withRecord(held, dialog));
      },
      drop(dialogId) {
        forgetDialog(dialogId);
        change((held) => held.filter(({ id }) => id !== dialogId));
      },
      noteMessage(dialogId, at) {
        change((held) => withMessage(held, dialogId, at));
        if (!get().dialogOf(dialogId)) readSilently(dialogId, { force: false });
      },
      start,
    };
  });
  return store;
}
