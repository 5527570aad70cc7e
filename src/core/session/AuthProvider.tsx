import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import * as account from "../api/account";
import { onSessionLost } from "../api/apiClient";
import { emptyRequestCaches } from "../api/requestCaches";
import { registerUnauthorizedHandler } from "../gateway/refreshAuth";
import { socket } from "../gateway/socket";
import { pageClock } from "../clock";
import { toId } from "../recordFields";
import type { Id } from "../records";
import { useSlice } from "../useSlice";
import { createSession } from "./sessionStore";
import type { AuthContextValue } from "./sessionStore";
import { createSignedInWork } from "./signedInWork";
import { signInMark } from "./signInMark";
import { followSignOutWish } from "./signOutWish";
import { whileSignedIn } from "./whileSignedIn";

export type { AuthContextValue } from "./sessionStore";

/** Holds the session's store, so that a change redraws only who reads the changed slice. */
export const AuthContext = createContext<StoreApi<AuthContextValue> | null>(null);

/** Keeps the session for as long as the page lives. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [{ session, work }] = useState(() => {
    const session = createSession({ account, emptyRequestCaches, clock: pageClock });
    return { session, work: createSignedInWork(session, socket) };
  });

  useEffect(() => {
    const { begin, endVisit, askAgain, followSignIn, followSignOut, keepNewSession } =
      session.getState();
    registerUnauthorizedHandler(endVisit);
    window.addEventListener("online", askAgain);
    const endFollowing = [
      onSessionLost(endVisit),
      followSignOutWish({ made: followSignOut, gone: keepNewSession }),
      signInMark.follow(followSignIn),
    ];
    const end = whileSignedIn(session, work);
    begin();
    return () => {
      end();
      endFollowing.forEach((end) => end());
      window.removeEventListener("online", askAgain);
    };
  }, [session, work]);

  return <AuthContext value={session}>{children}</AuthContext>;
}

const NO_SESSION: StoreApi<AuthContextValue | null> = createStore(() => null);

/** The whole value, or null outside the provider. With a selector: the selected slice; needs the provider. */
export function useAuth(): AuthContextValue | null;
export function useAuth<T>(selector: (value: AuthContextValue) => T): T;
export function useAuth<T>(selector?: (value: AuthContextValue) => T): T | AuthContextValue | null {
  const session: StoreApi<AuthContextValue | null> | null = useContext(AuthContext);
  return useSlice(session ?? NO_SESSION, (value) => {
    if (!selector) {
      return value;
    }
    if (!value) {
      throw new Error("The session is read outside AuthProvider.");
    }
    return selector(value);
  });
}

/** Whose frame it is. For somebody else there is another one: whatever lives there has one user for all its life. */
export function useUserId(): Id {
  return useAuth((auth) => toId(auth.user?.id)) ?? 0;
}
