import { createStore, useStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { SERVICE_SILENT } from "../core/api/refusal";
import type { AuthUser } from "../core/records";
import { useAuth } from "../core/session/AuthProvider";
import type { AuthContextValue } from "../core/session/AuthProvider";

/** A setting that the service keeps. It shows as chosen at once, and as it was when the service refuses. */
export interface AccountChoice<T> extends AttemptState {
  /** On its way; undefined while the account's own value shows. */
  readonly chosen: T | undefined;
  readonly choose: (value: T) => Promise<void>;
}

interface Dependencies<T> {
  session: Pick<StoreApi<AuthContextValue>, "getState">;
  /** Ends once the account has the new value. */
  send: (value: T) => Promise<unknown>;
  failure: string;
}

export function createAccountChoice<T>({
  session,
  send,
  failure,
}: Dependencies<T>): StoreApi<AccountChoice<T>> {
  return createStore<AccountChoice<T>>((set, get) => ({
    chosen: undefined,
    busy: false,
    error: null,
    async choose(value) {
      if (get().busy) return;
      set({ chosen: value });
      await attempt(() => send(value), {
        show: set,
        failure,
        silence: SERVICE_SILENT,
        // The account tells which of the two is in force.
        leaveInDoubt: () => void session.getState().refreshUser(),
      });
      set({ chosen: undefined });
    },
  }));
}

/** The choice together with the value that shows. */
export function useAccountChoice<T>(
  store: StoreApi<AccountChoice<T>>,
  inForce: (account: Partial<AuthUser>) => T,
): AccountChoice<T> & { readonly value: T } {
  const choice = useStore(store);
  const value = useAuth(({ user }) => inForce(user ?? {}));
  return { ...choice, value: choice.chosen === undefined ? value : choice.chosen };
}
