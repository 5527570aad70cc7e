/*
 * Wraps everything in the session's provider and starts the page-wide services once it is mounted.
 */
import { useEffect } from "react";
import type { ReactNode } from "react";
import { startMediaDiagnostics } from "../core/diagnostics/mediaDiagnostics";
import { startUiDiagnostics } from "../core/diagnostics/uiDiagnostics";
import { initErrorReporting } from "../core/log/errorReporting";
import { preconnectMediaOrigin } from "../core/people/mediaUrl";
import { AuthProvider } from "../core/session/AuthProvider";
import { warmupSounds } from "../core/soundPlayers";
import { ignoreStrayFiles } from "../ui/strayFiles";

/** What lives as long as the page, signed in or not. */
export function AppProviders({ children }: { children: ReactNode }) {
  // A child's effects run before its parent's, so those of AuthProvider come ahead of these.
  // Nothing is undone on unmount: what starts here is meant to last as long as the page.
  useEffect(() => {
    warmupSounds();
    ignoreStrayFiles();
    preconnectMediaOrigin();
    initErrorReporting();
    startUiDiagnostics();
    startMediaDiagnostics();
  }, []);

  return <AuthProvider>{children}</AuthProvider>;
}
