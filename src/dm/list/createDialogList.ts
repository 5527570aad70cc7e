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
import { isRefused } from "../../core/api/refusal";
import { createServiceList } from "../../core/api/serviceList";
import type { Clock } from "../../core/clock";
import type { DialogRooms } from "../../core/dialogs/dialogRooms";
import type { Gateway } from "../../core/gateway/listenTo";
import { pageOf } from "../../core/recordFields";
import type { CursorPage, Dialog, Id } from "../../core/records";
import type { SessionSource } from "../../core/session/whileSignedIn";
import { whileSignedIn } from "../../core/session/whileSignedIn";
import type { DialogList } from "./dialogList";
import { withFirstPage, withMessage, withOlderPage, withRecord } from "./dialogOrder";
import { followDialogs } from "./followDialogs";
import { holdRooms } from "./holdRooms";

interface Dependencies {
  gateway: Gateway;
  session: SessionSource;
  rooms: { getState(): Pick<DialogRooms, "hold"> };
  clock?: Clock;
}

const LOADING_FAILED = "Не удалось загрузить диалоги.";
const NOT_ASKED: AttemptState = { busy: false, error: null };
const NOTHING_KNOWN = { dialogs: [], more: NOT_ASKED, opening: NOT_ASKED };

export function createDialogList(dependencies: Dependencies): StoreApi<DialogList> {
  const { gateway, session, rooms, clock } = dependencies;
  let firstPage: CursorPage<Dialog> = pageOf<Dialog>(null);
  const list = createServiceList(async (options) => {
    firstPage = await getDialogsPage(options);
    // Another list each time, which tells that it was read.
    return [...firstPage.items];
  }, LOADING_FAILED);
  const beginReadingOn = newestReply();
  const beginOpening = newestReply();

  const store = createStore<DialogList>((set, get) => {
    function takeFirstPage(): void {
      const { dialogs, openId, opening } = get();
      set({ dialogs: withFirstPage(dialogs, firstPage, openId) });
      void readOn(firstPage);
      const isListed = firstPage.items.some(({ id }) => id === openId);
      if (!isListed && !opening.busy) void readOpenDialog({ force: true });
    }

    /** The list of friends is whole, and each of them wants his dialog: so all pages are read, one by one. */
    async function readOn(first: CursorPage<Dialog>): Promise<void> {
      const isCurrent = beginReadingOn();
      let page = first;
      let goesOn = true;
      while (goesOn && isCurrent() && page.hasMore && page.nextCursor) {
        const { nextCursor: beforeId } = page;
        goesOn = await attempt(() => getDialogsPage({ beforeId }), {
          isCurrent,
          show: (more) => set({ more }),
          failure: LOADING_FAILED,
          take(next) {
            page = next;
            set({ dialogs: withOlderPage(get().dialogs, next.items) });
          },
        });
      }
    }

    list.subscribe((next, last) => {
      const { isLoaded, loading, error } = next;
      if (isLoaded && next.items !== last.items) takeFirstPage();
      set({ isLoaded, loading, error });
    });

    async function readOpenDialog({ force }: { force: boolean }): Promise<void> {
      const dialogId = get().openId;
      const isCurrent = beginOpening();
      if (dialogId === null || (!force && get().dialogOf(dialogId))) return;
      await attempt(() => requestRecord(dialogId, force), {
        isCurrent,
        // A refusal stands until the next answer: its page would begin anew and ask again, for ever.
        show: ({ busy, error }) =>
          set({ opening: { busy, error: busy ? get().opening.error : error } }),
        failure: "Не удалось открыть диалог.",
        take: (dialog) => dialog && set({ dialogs: withRecord(get().dialogs, dialog) }),
      });
    }

    async function requestRecord(dialogId: Id, force: boolean): Promise<Dialog | null> {
      try {
        return await getDialogById(dialogId, { force });
      } catch (refusal) {
        // It has gone while nobody could tell. A list without it need not be read again, which would lead
        // back here, and so on without end.
        if (isRefused(refusal) && get().dialogOf(dialogId)) get().drop(dialogId);
        throw refusal;
      }
    }

    /** What is being read may be older than this. */
    function change(dialogs: readonly Dialog[]): void {
      if (dialogs === get().dialogs) return;
      set({ dialogs });
      if (list.getState().loading) list.getState().reload();
    }

    function follow(): () => void {
      const ends = [followDialogs(store, gateway, clock), holdRooms(store, rooms)];
      get().reload();
      return () => {
        for (const end of ends) end();
        list.getState().forget();
        beginReadingOn();
        set(NOTHING_KNOWN);
      };
    }

    return {
      ...NOTHING_KNOWN,
      isLoaded: false,
      loading: false,
      error: null,
      openId: null,
      dialogOf: (dialogId) => get().dialogs.find(({ id }) => id === dialogId) ?? null,
      open(dialogId) {
        set({ openId: dialogId, opening: NOT_ASKED });
        void readOpenDialog({ force: false });
      },
      reload() {
        void list.getState().load({ force: true });
        if (!get().dialogOf(get().openId)) void readOpenDialog({ force: true });
      },
      put(dialog) {
        setCachedDialog(dialog.id, dialog);
        change(withRecord(get().dialogs, dialog));
      },
      drop(dialogId) {
        forgetDialog(dialogId);
        change(get().dialogs.filter(({ id }) => id !== dialogId));
      },
      noteMessage: (dialogId, at) => change(withMessage(get().dialogs, dialogId, at)),
      start: () => whileSignedIn(session, follow),
    };
  });
  return store;
}
