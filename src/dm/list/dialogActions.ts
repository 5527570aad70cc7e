/*
 * Holds the state of the dialog menu and its questions, and carries out what is chosen there.
 * Preferences and the removal of a friend go out as requests with a key each, and their refusals
 * land in "error". Clearing, leaving and deleting are sent through the gateway and count as done
 * when the matching event comes back; blocking is a request. These four answer a question, so
 * their progress is in "asked", and beginAsking ties it to the question that stands now.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { DmCallContextValue } from "../../calls/dmCallStore";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import { updateDialogPreferences } from "../../core/api/dialogs";
import { blockUser, removeFriend } from "../../core/api/friends";
import { removeOnce } from "../../core/api/listedOnce";
import { newestReply } from "../../core/api/newestReply";
import { SERVICE_SILENT } from "../../core/api/refusal";
import type { Clock } from "../../core/clock";
import { attemptEvent } from "../../core/gateway/attemptEvent";
import type { Gateway } from "../../core/gateway/listenTo";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import type { FriendsState } from "../../core/people/friendsStore";
import { toId } from "../../core/recordFields";
import type { Dialog, Id, UserSummary } from "../../core/records";
import type { MenuPoint } from "../../ui/menu/menuPlace";
import type { DialogList } from "./dialogList";

/** What is asked before it is done. */
export type DialogQuestion =
  | { readonly about: "clear"; readonly dialog: Dialog; readonly friend: UserSummary | null }
  | { readonly about: "leave" | "delete"; readonly dialog: Dialog }
  | { readonly about: "block"; readonly friend: UserSummary };

/** What the menu of a listed dialog does. */
export interface DialogActions {
  /**
   * Only the id is kept, so the menu looks up the record itself and can't show an old one.
   */
  menu: { readonly at: MenuPoint; readonly dialogId: Id } | null;
  openMenu: (at: MenuPoint, dialogId: Id) => void;
  closeMenu: () => void;
  /** Why the last change was refused. */
  error: string | null;
  question: DialogQuestion | null;
  /** How the answered question stands. */
  asked: AttemptState;
  setPinned: (dialogId: Id, pinned: boolean) => void;
  setMuted: (dialogId: Id, muted: boolean) => void;
  removeFriend: (friendId: Id) => void;
  ask: (question: DialogQuestion | null) => void;
  /** The list changes, and the question goes, when the service says that it is done. */
  clear: (dialogId: Id, scope: "all" | "self") => Promise<void>;
  leave: (dialogId: Id) => Promise<void>;
  deleteGroup: (dialogId: Id) => Promise<void>;
  /** Whether the service has done it, and the question still stands. */
  block: (friendId: Id) => Promise<boolean>;
}

/**
 * Each store is given by its getState, so the actions read the state at the moment of use, and a
 * test can pass a small object.
 */
interface Dependencies {
  gateway: Gateway;
  dialogs: { getState(): Pick<DialogList, "dialogOf" | "put" | "reload"> };
  friends: { getState(): Pick<FriendsState, "reload"> };
  notices: { getState(): Pick<NotificationsContextValue, "setDialogMuted"> };
  call: { getState(): Pick<DmCallContextValue, "endCallWith"> };
  clock?: Clock;
}

const NOT_ASKED: AttemptState = { busy: false, error: null };

export function createDialogActions(dependencies: Dependencies): StoreApi<DialogActions> {
  const { gateway, dialogs, friends, notices, call, clock } = dependencies;
  /** Another question, or none, hears nothing of the answer to the last one. */
  const beginAsking = newestReply();

  return createStore<DialogActions>((set) => {
    // Nothing shows that a preference is being saved, so the running keys are ignored and only the
    // error is kept.
    const change = attemptsByKey<string>({
      showRunning: () => {},
      showError: (error) => set({ error }),
    });

    async function savePreference(
      dialogId: Id,
      preference: { pinned: boolean } | { muted: boolean },
    ): Promise<void> {
      // The key is the field and the dialog, such as "muted 5". A second press of the same switch
      // meets the running request, while "pinned 5" may run beside it.
      await change(
        `${Object.keys(preference)[0]} ${dialogId}`,
        () => updateDialogPreferences(dialogId, preference),
        {
          failure: "Не удалось изменить настройки диалога.",
          silence: SERVICE_SILENT,
          take(saved) {
            const dialog = dialogs.getState().dialogOf(dialogId);
            // The dialog may have left the list during the request; putting it now would bring it
            // back.
            if (!dialog || !saved) return;
            const { pinnedAt, muted } = saved;
            // Only what was asked for: the other may be older in the reply than it is here.
            const changed = "muted" in preference ? { muted } : { pinnedAt };
            // A record without preferences takes the reply whole as its base. Otherwise the other
            // field stays as it is here: held pinned and not muted, a reply to muting changes only
            // muted.
            const known = dialog.preference ?? saved;
            dialogs.getState().put({ ...dialog, preference: { ...known, ...changed } });
            // The rows and the menu ask the notices about muting before the record, so without
            // this they could go on showing the old state.
            if ("muted" in preference) notices.getState().setDialogMuted(dialogId, Boolean(muted));
          },
        },
      );
    }

    // Friends and dialogs are read together, because the list is built from both.
    function readAnew(): void {
      friends.getState().reload();
      dialogs.getState().reload();
    }

    // Sends an event and waits for the one that confirms it. The promise ends after a failure too,
    // which is then found in "asked", so callers needn't catch anything.
    async function tell(
      event: string,
      payload: { dialogId: Id; scope?: "all" | "self" },
      result: string,
    ): Promise<void> {
      const errand = {
        send: () => void gateway.emit(event, payload),
        result,
        // "dm.dialog.removed" is told of any dialog, so the id decides: while 5 is being left, the
        // removal of 6 doesn't count as the answer.
        isMeant: (told: { dialogId?: Id | null }) => toId(told.dialogId) === payload.dialogId,
      };
      const work = {
        isCurrent: beginAsking(),
        show: (asked: AttemptState) => set({ asked }),
        // Closing the question is all that is done here; the list isn't touched.
        take: () => set({ question: null }),
      };
      await attemptEvent(gateway, errand, work, clock);
    }

    // Leaving and deleting are confirmed by the same event, so only the name of what is sent
    // differs.
    const part = (event: string) => (dialogId: Id) =>
      tell(event, { dialogId }, "dm.dialog.removed");

    return {
      menu: null,
      openMenu: (at, dialogId) => set({ menu: { at, dialogId } }),
      closeMenu: () => set({ menu: null }),
      error: null,
      question: null,
      asked: NOT_ASKED,
      setPinned: (dialogId, pinned) => void savePreference(dialogId, { pinned }),
      setMuted: (dialogId, muted) => void savePreference(dialogId, { muted }),
      removeFriend: (friendId) =>
        void change(`friend ${friendId}`, () => removeOnce(() => removeFriend(friendId)), {
          failure: "Не удалось удалить друга.",
          take: readAnew,
        }),
      // Also closes, with null. Beginning anew cuts off the answer to the question before, and
      // resetting "asked" keeps its error out of the next one.
      ask(question) {
        beginAsking();
        set({ question, asked: NOT_ASKED });
      },
      // The awaited event has the dialog in its name, such as "dm:5:clear" for dialog 5.
      clear: (dialogId, scope) => tell("dm.clear", { dialogId, scope }, `dm:${dialogId}:clear`),
      leave: part("dm.dialog.leave"),
      deleteGroup: part("dm.dialog.delete"),
      async block(friendId) {
        const isCurrent = beginAsking();
        // The steps after the block sit inside the attempt and not in "take": they have to follow
        // a done block even when the question has been replaced. A refused block throws before
        // them, so the call goes on and nothing is read.
        const blockAndRead = async (): Promise<void> => {
          await blockUser(friendId);
          call.getState().endCallWith(friendId);
          readAnew();
        };
        const isDone = await attempt(blockAndRead, {
          isCurrent,
          show: (asked) => set({ asked }),
          failure: "Не удалось заблокировать пользователя.",
          silence: SERVICE_SILENT,
          take: () => set({ question: null }),
        });
        // Asked again at the end: the block may be done while the user has turned to another
        // question, and the caller must not lead him away then.
        return isDone && isCurrent();
      },
    };
  });
}
