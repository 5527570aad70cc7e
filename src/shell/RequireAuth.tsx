import type { ReactNode } from "react";
import { Navigate } from "react-router";
import { useAuth } from "../core/session/AuthProvider";
import { LoadingPage } from "./LoadingPage";
import { ServiceSilence } from "./ServiceSilence";

/** Lets only a signed-in user through. */
export function RequireAuth({ children }: { children: ReactNode }) {
  const loading = useAuth((auth) => auth.loading);
  const serviceSilent = useAuth((auth) => auth.serviceSilent);
  const signedIn = useAuth((auth) => auth.user !== null);
  if (loading) {
    return serviceSilent ? <ServiceSilence /> : <LoadingPage key="loading" />;
  }
  return signedIn ? children : <Navigate to="/login" replace />;
}
