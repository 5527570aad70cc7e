import { createContext, useContext } from "react";
import type { ReactNode } from "react";
import { createStore, useStore } from "zustand";
import type { StoreApi } from "zustand";
import type { AuthContextValue } from "./sessionStore";

export type { AuthContextValue } from "./sessionStore";

/** Holds the session's store, so that a change redraws only who reads the changed slice. */
export const AuthContext = createContext<StoreApi<AuthContextValue> | null>(null);

export function AuthProvider({ children }: { children: ReactNode }) {
  return children;
}

const NO_SESSION: StoreApi<AuthContextValue | null> = createStore(() => null);

/** The whole value, or null outside the provider. With a selector: the selected slice; needs the provider. */
export function useAuth(): AuthContextValue | null;
export function useAuth<T>(selector: (value: AuthContextValue) => T): T;
export function useAuth<T>(selector?: (value: AuthContextValue) => T): T | AuthContextValue | null {
  const session: StoreApi<AuthContextValue | null> | null = useContext(AuthContext);
  return useStore(session ?? NO_SESSION, (value) => {
    if (!selector) {
      return value;
    }
    if (!value) {
      throw new Error("The session is read outside AuthProvider.");
    }
    return selector(value);
  });
}
