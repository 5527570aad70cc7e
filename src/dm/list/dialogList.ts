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
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { DialogRooms } from "../../core/dialogs/dialogRooms";
import type { Gateway } from "../../core/gateway/listenTo";
import { listenTo } from "../../core/gateway/listenTo";
import { createPacer } from "../../core/pacer";
import { pageOf, toId } from "../../core/recordFields";
import type { CursorPage, Dialog, Id, Time } from "../../core/records";
import type { SessionSource } from "../../core/session/whileSignedIn";
import { whileSignedIn } from "../../core/session/whileSignedIn";
import { withFirstPage, withMessage, withOlderPage, withRecord } from "./dialogOrder";
import { holdRooms } from "./holdRooms";

/**
 * The user's dialogs, for all views of the direct messages. Every dialog has one record here, the open one
 * too, however far down it stands; the service's events keep it current. The room of each is held.
 */
export interface DialogList {
  /** Those read so far, from the latest message down. */
  dialogs: readonly Dialog[];
  /** Whether the first page has come, and how its reading stands. */
  isLoaded: boolean;
  loading: boolean;
  error: string | null;
  /** Whether the service has more of them, and how the reading of the next page stands. */
  hasMore: boolean;
  more: AttemptState;
  /** How the reading of the open dialog stands, as long as it has no record. */
  opening: AttemptState;
  dialogOf: (dialogId: Id | null) => Dialog | null;
  /** Sees to it that the dialog of this address has a record; null on pages without a dialog. */
  open: (dialogId: Id | null) => void;
  /** Reads the first page and the open dialog anew. */
  reload: () => void;
  loadMore: () => void;
  /** A record that the service has answered a change with. */
  put: (dialog: Dialog) => void;
  /** Follows the session and the gateway until the result is called. */
  start: () => () => void;
}

interface Dependencies {
  gateway: Gateway;
  session: SessionSource;
  rooms: { getState(): Pick<DialogRooms, "hold"> };
  clock?: Clock;
}

const LOADING_FAILED = "Не удалось загрузить диалоги.";
const NOT_ASKED: AttemptState = { busy: false, error: null };
/** Groups change in bursts, and one reading tells of all. */
const RELOAD_PERIOD_MS = 1000;

export function createDialogList(dependencies: Dependencies): StoreApi<DialogList> {
  const { gateway, session, rooms, clock = pageClock } = dependencies;
  let lastPage: CursorPage<Dialog> = pageOf<Dialog>(null);
  const list = createServiceList(async (options) => {
    lastPage = await getDialogsPage(options);
    // Another list each time, which tells that it was read.
    return [...lastPage.items];
  }, LOADING_FAILED);
  const beginMore = newestReply();
  const beginOpening = newestReply();
  let openId: Id | null = null;

  const store = createStore<DialogList>((set, get) => {
    function takeFirstPage(): void {
      const { hasMore } = lastPage;
      // The next page goes on from here: one asked for before would leave a gap.
      beginMore();
      set({ dialogs: withFirstPage(get().dialogs, lastPage, openId), hasMore, more: NOT_ASKED });
      const isListed = lastPage.items.some(({ id }) => id === openId);
      if (!isListed && !get().opening.busy) void readOpenDialog({ force: true });
    }

    list.subscribe((next, last) => {
      const { isLoaded, loading, error } = next;
      if (next.isLoaded && next.items !== last.items) takeFirstPage();
      set({ isLoaded, loading, error });
    });

    async function readOpenDialog({ force }: { force: boolean }): Promise<void> {
      const dialogId = openId;
      const isCurrent = beginOpening();
      // Asked for again, a refused dialog stays refused until the service says otherwise.
      const refusal = force ? get().opening.error : null;
      set({ opening: { busy: false, error: refusal } });
      if (dialogId === null) return;
      await attempt(() => requestRecord(dialogId, force), {
        isCurrent,
        show: ({ busy, error }) => set({ opening: { busy, error: busy ? refusal : error } }),
        failure: "Не удалось открыть диалог.",
        take: (dialog) => dialog && keep(dialog),
      });
    }

    async function requestRecord(dialogId: Id, force: boolean): Promise<Dialog | null> {
      try {
        return await getDialogById(dialogId, { force });
      } catch (refusal) {
        // It has gone while nobody could tell.
        if (isRefused(refusal)) drop(dialogId);
        throw refusal;
      }
    }

    function keep(dialog: Dialog): void {
      set({ dialogs: withRecord(get().dialogs, dialog) });
    }

    function drop(dialogId: Id): void {
      forgetDialog(dialogId);
      set({ dialogs: get().dialogs.filter(({ id }) => id !== dialogId) });
      askAgainIfReading();
    }

    /** What is being read may be older than what has just become known. */
    function askAgainIfReading(): void {
      if (list.getState().loading) list.getState().reload();
    }

    function noteMessage(dialogId: Id, at: Time | null | undefined): void {
      const dialogs = withMessage(get().dialogs, dialogId, at);
      if (dialogs === get().dialogs) return;
      set({ dialogs });
      askAgainIfReading();
    }

    function follow(): () => void {
      let wasCut = false;
      const pacer = createPacer(clock, RELOAD_PERIOD_MS, () => get().reload());
      const onAnyEvent = (event: string, payload?: unknown): void => {
        const dialogId = toId(/^dm:(\d+):message$/.exec(event)?.[1]);
        if (dialogId !== null) noteMessage(dialogId, (payload as { createdAt?: Time }).createdAt);
      };
      gateway.onAny(onAnyEvent);
      const ends = [
        listenTo(gateway, {
          "dm.notify"(event?: { dialogId?: Id; createdAt?: Time }) {
            const dialogId = toId(event?.dialogId);
            if (dialogId === null) return;
            if (get().dialogOf(dialogId)) noteMessage(dialogId, event?.createdAt);
            else pacer.ask();
          },
          "dm.dialogs.refresh": () => pacer.ask(),
          "dm.dialog.removed"(event?: { dialogId?: Id }) {
            const dialogId = toId(event?.dialogId);
            if (dialogId !== null) drop(dialogId);
          },
          // Events sent while the connection was cut are lost.
          disconnect: () => (wasCut = true),
          connect: () => wasCut && pacer.ask(),
        }),
        () => gateway.offAny(onAnyEvent),
        () => pacer.end(),
        holdRooms(store, rooms),
        () => list.getState().forget(),
        () => set({ dialogs: [], hasMore: false, more: NOT_ASKED, opening: NOT_ASKED }),
      ];
      get().reload();
      return () => ends.forEach((end) => end());
    }

    return {
      dialogs: [],
      isLoaded: false,
      loading: false,
      error: null,
      hasMore: false,
      more: NOT_ASKED,
      opening: NOT_ASKED,
      dialogOf: (dialogId) => get().dialogs.find(({ id }) => id === dialogId) ?? null,
      open(dialogId) {
        openId = dialogId;
        if (get().dialogOf(dialogId)) set({ opening: NOT_ASKED });
        else void readOpenDialog({ force: false });
      },
      reload() {
        void list.getState().load({ force: true });
        if (!get().dialogOf(openId)) void readOpenDialog({ force: true });
      },
      loadMore() {
        const { hasMore, more, loading } = get();
        if (!hasMore || more.busy || loading) return;
        void attempt(() => getDialogsPage({ beforeId: lastPage.nextCursor }), {
          isCurrent: beginMore(),
          show: (state) => set({ more: state }),
          failure: LOADING_FAILED,
          take(page) {
            lastPage = page;
            set({ dialogs: withOlderPage(get().dialogs, page.items), hasMore: page.hasMore });
          },
        });
      },
      put(dialog) {
        setCachedDialog(dialog.id, dialog);
        keep(dialog);
        askAgainIfReading();
      },
      start: () => whileSignedIn(session, follow),
    };
  });
  return store;
}
