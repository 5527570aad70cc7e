import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { askShell, desktopShell } from "../../core/desktopShell";
import type { DesktopWindowState } from "../../core/desktopShell";

/** The call over the whole window, and the window over the whole screen where that can be had. */
export interface FullView {
  readonly isExpanded: boolean;
  readonly isFullscreen: boolean;
  readonly toggle: () => Promise<void>;
  readonly collapse: () => void;
  /** Until the result is called, which collapses. */
  readonly follow: () => () => void;
}

export function createFullView(): StoreApi<FullView> {
  return createStore<FullView>((set, get) => {
    const fullscreen = { page: false, window: false };

    function note(changes: Partial<typeof fullscreen>): void {
      Object.assign(fullscreen, changes);
      set({ isFullscreen: fullscreen.page || fullscreen.window });
    }

    function followPage(): void {
      const { page: wasFullscreen } = fullscreen;
      note({ page: document.fullscreenElement === document.documentElement });
      // The browser's own way out: the Escape key never reaches the page then.
      if (wasFullscreen && !fullscreen.page) set({ isExpanded: false });
    }

    function followWindow(state: DesktopWindowState | undefined): void {
      if (state && typeof state === "object") note({ window: Boolean(state.fullscreen) });
    }

    function collapse(): void {
      set({ isExpanded: false });
      void setDesktopFullscreen(false);
      // Asked itself, since its event comes only after it has changed.
      if (document.fullscreenElement) void document.exitFullscreen().catch(alreadyLeft);
      // Nobody may be there to hear of it when it has.
      note({ page: false, window: false });
    }

    return {
      isExpanded: false,
      isFullscreen: false,
      async toggle() {
        if (get().isExpanded || get().isFullscreen) {
          collapse();
          return;
        }
        set({ isExpanded: true });
        const isWindow = await setDesktopFullscreen(true);
        if (isWindow) note({ window: true });
        else await requestPageFullscreen();
        // Pressed again meanwhile.
        if (!get().isExpanded) collapse();
      },
      collapse,
      follow() {
        const shell = desktopShell();
        const endWindow = shell?.isDesktop ? shell.onWindowState?.(followWindow) : undefined;
        if (shell?.isDesktop) void askShell((one) => one.getWindowState?.()).then(followWindow);
        document.addEventListener("fullscreenchange", followPage);
        return () => {
          collapse();
          endWindow?.();
          document.removeEventListener("fullscreenchange", followPage);
        };
      },
    };
  });
}

async function setDesktopFullscreen(isOn: boolean): Promise<boolean> {
  const answer = await askShell((shell) =>
    shell.isDesktop ? shell.windowControls?.setFullscreen?.(isOn) : undefined,
  );
  return answer === true;
}

/** The whole page and not the call alone: menus, questions and notices stand beside the call in it. */
async function requestPageFullscreen(): Promise<void> {
  try {
    await document.documentElement.requestFullscreen?.({ navigationUI: "hide" });
  } catch {
    // Then it fills the window at least.
  }
}

function alreadyLeft(): void {}
