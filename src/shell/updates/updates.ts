import { createStore } from "zustand/vanilla";
import type { SystemNotificationPayload } from "../../core/notices/notification";
import { createAndroidUpdates } from "./androidUpdates";
import { chooseBanner } from "./banner";
import type { UpdatesState } from "./banner";
import { followDesktopUpdates } from "./desktopUpdates";

/** New versions of the client, from whichever shell it runs in; in a browser there are none. */
export function createUpdates(pushSystemNotification: (notice: SystemNotificationPayload) => void) {
  const store = createStore<UpdatesState>(() => ({
    android: null,
    desktop: null,
    dismissedKey: "",
  }));
  const android = createAndroidUpdates({
    store,
    pushSystemNotification,
    onDownload: () => store.setState({ dismissedKey: "" }),
  });

  function start(): () => void {
    const ends = [android.start(), followDesktopUpdates(store)];
    return () => ends.forEach((end) => end());
  }

  function dismiss(): void {
    const banner = chooseBanner(store.getState());
    if (banner) {
      store.setState({ dismissedKey: banner.key });
    }
  }

  return { store, start, dismiss, android };
}
