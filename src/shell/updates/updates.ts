import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { SystemNotificationPayload } from "../../core/notices/notification";
import { createAndroidUpdates } from "./androidUpdates";
import { chooseBanner } from "./banner";
import type { KnownUpdates } from "./banner";
import { followDesktopUpdates } from "./desktopUpdates";

export interface UpdatesState extends KnownUpdates {
  /** Looks for new versions until the result is called. */
  start: () => () => void;
  /** Hides what the banner shows now. */
  dismiss: () => void;
  runAndroidCheck: () => Promise<void>;
  handleAndroidDownload: () => Promise<void>;
}

/** New versions of the client, from whichever shell it runs in; in a browser there are none. */
export function createUpdates(
  pushSystemNotification: (notice: SystemNotificationPayload) => void,
): StoreApi<UpdatesState> {
  return createStore<UpdatesState>((set, get, store) => {
    const android = createAndroidUpdates({
      store,
      pushSystemNotification,
      onDownload: () => set({ dismissedKey: "" }),
    });
    return {
      android: null,
      desktop: null,
      dismissedKey: "",
      start() {
        const ends = [android.start(), followDesktopUpdates(store)];
        return () => ends.forEach((end) => end());
      },
      dismiss() {
        const banner = chooseBanner(get());
        if (banner) {
          set({ dismissedKey: banner.key });
        }
      },
      runAndroidCheck: android.runAndroidCheck,
      handleAndroidDownload: android.handleAndroidDownload,
    };
  });
}
