import type { ReactNode } from "react";
import { Navigate } from "react-router";
import { useAuth } from "../core/session/AuthProvider";
import { LoadingPage } from "./LoadingPage";

/** Lets only a signed-in user through. */
export function RequireAuth({ children }: { children: ReactNode }) {
  const loading = useAuth((auth) => auth.loading);
  const signedIn = useAuth((auth) => auth.user !== null);
  if (loading) {
    return <LoadingPage />;
  }
  return signedIn ? children : <Navigate to="/login" replace />;
}
