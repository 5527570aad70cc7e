import { useEffect, useRef } from "react";
import { useAuth } from "../core/session/AuthProvider";
import type { AuthContextValue } from "../core/session/AuthProvider";

interface Entrance extends Pick<AuthContextValue, "login" | "register"> {
  /** Nobody is led on from a page that he has left. */
  isHere: () => boolean;
}

/**
 * The ways into an account, for a page with a form. Whoever leaves the page takes back what he has sent with it: a late
 * answer would take him out of the account that he is in by then.
 */
export function useEntrance(): Entrance {
  const login = useAuth((session) => session.login);
  const register = useAuth((session) => session.register);
  const leaving = useRef<AbortSignal>(undefined);
  useEffect(() => {
    const page = new AbortController();
    leaving.current = page.signal;
    return () => page.abort();
  }, []);

  function whileHere(): AbortSignal | undefined {
    leaving.current?.throwIfAborted();
    return leaving.current;
  }
  return {
    login: async (email, password, otp) => login(email, password, otp, whileHere()),
    register: async (email, username, password, code) =>
      register(email, username, password, code, whileHere()),
    isHere: () => !leaving.current?.aborted,
  };
}
