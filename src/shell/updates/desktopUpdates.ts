import type { StoreApi } from "zustand/vanilla";
import { askShell, desktopShell } from "../../core/desktopShell";
import type { DesktopUpdateStatus } from "../../core/desktopShell";

/** Follows the updater of the desktop shell until the returned function is called. */
export function followDesktopUpdates(
  store: StoreApi<{ desktop: DesktopUpdateStatus | null }>,
): () => void {
  const shell = desktopShell();
  if (!shell?.isDesktop || !shell.onUpdateStatus) {
    return () => {};
  }
  let ended = false;
  function take(status: unknown): void {
    if (!ended) {
      store.setState({ desktop: typeof status === "object" ? status : null });
    }
  }
  const end = shell.onUpdateStatus(take);
  void askShell((bridge) => bridge.getUpdateStatus?.()).then((status) => {
    // Without an answer, the last reported status is kept.
    if (status !== undefined) {
      take(status);
    }
  });
  void handleDesktopRetry();
  return () => {
    ended = true;
    end?.();
  };
}

/** Restarts into the update; when that fails, the banner stays and can be pressed again. */
export async function handleDesktopInstall(): Promise<void> {
  await askShell((shell) => shell.installUpdate?.());
}

/** The shell reports what it finds as a new status. */
export async function handleDesktopRetry(): Promise<void> {
  await askShell((shell) => shell.checkForUpdates?.());
}
