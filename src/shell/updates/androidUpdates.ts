import type { StoreApi } from "zustand/vanilla";
import type { SystemNotificationPayload } from "../../core/notices/notification";
import type { AndroidRelease } from "./androidRelease";
import { androidShell } from "../../core/androidShell";
import {
  checkAndroidUpdate,
  downloadAndroidUpdate,
  getAndroidErrorMessage,
  openAndroidInstaller,
} from "./androidUpdate";
import type { AndroidBuild, AndroidDownloadProgress } from "./androidUpdate";

export interface AndroidUpdateState {
  status: "available" | "downloading" | "installing" | "error";
  current: AndroidBuild | null;
  latest: AndroidRelease;
  progress: AndroidDownloadProgress | null;
  errorMessage: string;
}

const ANDROID_INITIAL_PROGRESS: AndroidDownloadProgress = {
  transferredBytes: 0,
  totalBytes: null,
  percent: 0,
};

interface Dependencies {
  /** Holds the state; null means that there is nothing to show. */
  store: StoreApi<{ android: AndroidUpdateState | null }>;
  pushSystemNotification: (notice: SystemNotificationPayload) => void;
  /** Called when the user asks for the update: what was dismissed shows again. */
  onDownload: () => void;
}

/** Keeps the app inside the Android shell up to date. */
export function createAndroidUpdates({ store, pushSystemNotification, onDownload }: Dependencies) {
  /** Set from start to stop. Results that belong to an earlier run are dropped. */
  let run: { checking: boolean; announcedKey: string } | null = null;

  const state = (): AndroidUpdateState | null => store.getState().android;
  const show = (android: AndroidUpdateState | null): void => store.setState({ android });
  const isBusy = (): boolean =>
    state()?.status === "downloading" || state()?.status === "installing";

  /** Looks for a release now and on each return to the foreground, until the returned function is called. */
  function start(): () => void {
    const shell = androidShell();
    if (!shell) {
      return () => {};
    }
    run = { checking: false, announcedKey: "" };
    const listening = shell.app.onForeground(() => void runAndroidCheck()).catch(() => null);
    void runAndroidCheck();
    return () => {
      run = null;
      show(null);
      // Also when the registration ends only after this.
      void listening.then((handle) => handle?.remove()).catch(() => undefined);
    };
  }

  async function runAndroidCheck(): Promise<void> {
    const mine = run;
    if (!mine || mine.checking || isBusy()) {
      return;
    }
    mine.checking = true;
    try {
      const found = await checkAndroidUpdate();
      if (run !== mine) {
        return;
      }
      const { current = null, latest = null } = found?.hasUpdate ? found : {};
      if (!isBusy()) {
        show(latest && { status: "available", current, latest, progress: null, errorMessage: "" });
      }
      const key = String(latest?.versionCode || latest?.version || "");
      if (latest && key && key !== mine.announcedKey) {
        mine.announcedKey = key;
        announce(latest, key);
      }
    } catch {
      // Nobody asked for the check, so nobody needs to hear that the feed could not be read.
    } finally {
      mine.checking = false;
    }
  }

  function announce({ version }: AndroidRelease, key: string): void {
    pushSystemNotification({
      title: "Доступно обновление Velmora",
      text: version
        ? `Версия v${version} готова к скачиванию.`
        : "Новая версия приложения готова к скачиванию.",
      collapseKey: `android-update:${key}`,
      category: "app-update",
      desktop: false,
    });
  }

  /** For the first time or again; without a known release it looks for one. */
  async function handleAndroidDownload(): Promise<void> {
    const offered = state();
    if (!offered) {
      await runAndroidCheck();
      return;
    }
    if (isBusy()) {
      return;
    }
    onDownload();
    const mine = run;
    const { latest } = offered;
    let progress = ANDROID_INITIAL_PROGRESS;
    const advance = (status: "downloading" | "installing"): void => {
      if (run === mine) {
        show({ ...offered, status, progress, errorMessage: "" });
      }
    };

    advance("downloading");
    try {
      const localPath = await downloadAndroidUpdate(latest, (reported) => {
        progress = reported;
        advance("downloading");
      });
      if (run !== mine) {
        return;
      }
      progress = {
        transferredBytes: latest.size || progress.transferredBytes,
        totalBytes: latest.size || progress.totalBytes,
        percent: 100,
      };
      advance("installing");
      await openAndroidInstaller(localPath);
      if (run === mine) {
        show(null);
      }
    } catch (error) {
      if (run === mine) {
        const errorMessage = getAndroidErrorMessage(error);
        show({ ...offered, status: "error", progress: null, errorMessage });
      }
    }
  }

  return { start, runAndroidCheck, handleAndroidDownload };
}
