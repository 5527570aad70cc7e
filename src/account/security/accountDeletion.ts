import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { deleteAccount } from "../../core/api/account";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { forgetDrafts } from "../../core/drafts";
import type { AuthContextValue } from "../../core/session/AuthProvider";

export interface AccountDeletion extends AttemptState {
  /** The question is open. */
  readonly isAsked: boolean;
  readonly ask: () => void;
  /** Not while it is being done. */
  readonly close: () => void;
  readonly confirm: () => Promise<void>;
}

export function createAccountDeletion(
  session: StoreApi<AuthContextValue>,
): StoreApi<AccountDeletion> {
  return createStore<AccountDeletion>((set, get) => ({
    isAsked: false,
    busy: false,
    error: null,
    ask: () => set({ isAsked: true }),
    close() {
      // A failure has been read by then. It would stand beside whatever succeeds next.
      if (!get().busy) set({ isAsked: false, error: null });
    },
    async confirm() {
      const { user } = session.getState();
      if (get().busy || !user) return;
      const isDeleted = await attempt(deleteAccount, {
        show: set,
        failure: "Не удалось удалить учетную запись.",
        // Of an account that has gone the session knows it too, and ends.
        leaveInDoubt: () => void session.getState().refreshUser(),
      });
      if (!isDeleted) return;
      const farewell = "Учетная запись удалена.";
      const now = session.getState();
      if (now.user?.id === user.id) {
        await now.logout({ farewell });
        return;
      }
      // The session has ended before a slow answer came, and somebody else may have signed in.
      forgetDrafts(user.id);
      if (!now.user) session.setState({ farewell });
    },
  }));
}
