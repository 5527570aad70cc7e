import { useEffect } from "react";
import type { ReactNode } from "react";
import { startMediaDiagnostics } from "../core/diagnostics/mediaDiagnostics";
import { startUiDiagnostics } from "../core/diagnostics/uiDiagnostics";
import { initErrorReporting } from "../core/log/errorReporting";
import { NotificationsProvider } from "../core/notices/NotificationsProvider";
import { preconnectMediaOrigin } from "../core/people/mediaUrl";
import { OnlineProvider } from "../core/presence/OnlineProvider";
import { AuthProvider } from "../core/session/AuthProvider";
import { warmupSounds } from "../core/soundPlayers";

/** What lives as long as the page, signed in or not. */
export function AppProviders({ children }: { children: ReactNode }) {
  useEffect(() => {
    warmupSounds();
    preconnectMediaOrigin();
    initErrorReporting();
    startUiDiagnostics();
    startMediaDiagnostics();
  }, []);

  return (
    <AuthProvider>
      <OnlineProvider>
        <NotificationsProvider>{children}</NotificationsProvider>
      </OnlineProvider>
    </AuthProvider>
  );
}
