import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { deleteAccount } from "../../core/api/account";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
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
      if (get().busy) return;
      const isDeleted = await attempt(deleteAccount, {
        show: set,
        failure: "Не удалось удалить учетную запись.",
        // Of an account that has gone the session knows it too, and ends.
        leaveInDoubt: () => void session.getState().refreshUser(),
      });
      if (isDeleted) await session.getState().logout({ farewell: "Учетная запись удалена." });
    },
  }));
}
