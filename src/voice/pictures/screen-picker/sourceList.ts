/*
 * Loads the desktop shell's sources into the picker's store and keeps the chosen source in step
 * with the tab. A refresh goes through "loading" to "ready", "empty" or "error", or straight to
 * "system-picker" when the shell can't list sources. The selection handlers write to the same
 * store, and a later refresh keeps their choice as long as it is still listed.
 */
import { desktopShell } from "../../../core/desktopShell";
import type { DisplaySource } from "../../../core/desktopShell";
import { describeMediaError } from "../../session/sending/mediaErrorMessage";
import { normalizeScreenShareSurface } from "../screenSharePresets";
import type { ScreenShareSurface } from "../screenSharePresets";
import { isSameScreenSourceList } from "../screenSources";
import { saveVoiceSetting } from "../../settings/voiceSettings";
import type { PickerStore } from "./pickerState";

/** The windows and screens that the desktop shell offers, on two tabs. */
export interface SourceList {
  readonly refreshScreenShareSources: () => Promise<void>;
  readonly selectSource: (source: DisplaySource) => void;
  readonly handleSelectScreenShareSurface: (surface: ScreenShareSurface) => void;
}

export function surfaceOf({ type }: DisplaySource): ScreenShareSurface {
  return normalizeScreenShareSurface(type);
}

export function sourceList({ getState: now, setState: set }: PickerStore): SourceList {
  let isLoading = false;

  function take(listed: readonly DisplaySource[]): void {
    const { screenShareSources: held, screenShareSourceId: chosenId, settings } = now();
    // An unchanged list keeps its old array, so whoever compares by reference sees no change.
    const sources = isSameScreenSourceList(held, listed) ? held : listed;
    const [first] = sources;
    const tab = settings.screenShareSurface;
    const ofTab = sources.find((source) => surfaceOf(source) === tab);
    // A choice that has vanished gives way to the first source of the open tab, else to the first
    // of all, else to the empty text.
    const isChosenListed = sources.some(({ id }) => id === chosenId);
    set({
      screenShareSources: sources,
      screenShareSourceId: isChosenListed ? chosenId : ((ofTab ?? first)?.id ?? ""),
      screenShareSourceLoadState: first ? "ready" : "empty",
    });
    // The user may have gone on to the cameras meanwhile.
    if (first && !ofTab && tab !== "device") {
      // With the window tab open and only screens listed, the stored tab becomes "screen", so that
      // it isn't left empty.
      saveVoiceSetting("voiceScreenShareSurface", surfaceOf(first));
    }
  }

  return {
    async refreshScreenShareSources() {
      // A call during a running load returns at once without waiting for it. Nothing is awaited
      // between this check and setting the flag, so two loads can't overlap.
      if (!now().screenShareDialogOpen || isLoading) return;
      set({ screenShareSourceLoadError: "", screenShareStartError: "" });
      const shell = desktopShell();
      if (!shell?.getDisplaySources) {
        set({ screenShareSources: [], screenShareSourceLoadState: "system-picker" });
        return;
      }
      isLoading = true;
      set({ screenShareSourceLoadState: "loading" });
      try {
        const listed: unknown = await shell.getDisplaySources("window");
        // An answer that is no array counts as an empty list and ends as "empty", not "error".
        take(Array.isArray(listed) ? listed : []);
      } catch (error) {
        const fallback = "Не удалось загрузить источники демонстрации.";
        set({
          screenShareSourceLoadState: "error",
          screenShareSourceLoadError: describeMediaError(error, fallback, "screen"),
        });
      } finally {
        isLoading = false;
      }
    },
    selectSource({ id }) {
      set({ screenShareStartError: "", screenShareSourceId: id ?? "" });
    },
    handleSelectScreenShareSurface(surface) {
      const { screenShareSources, screenShareSourceId: chosenId } = now();
      set({ screenShareStartError: "" });
      saveVoiceSetting("voiceScreenShareSurface", surface);
      // Cameras aren't in this list, so the chosen window or screen stays as it was.
      if (surface === "device") return;
      const ofTab = screenShareSources.filter((source) => surfaceOf(source) === surface);
      const chosen = ofTab.find(({ id }) => id === chosenId) ?? ofTab[0];
      set({ screenShareSourceId: chosen?.id ?? "" });
    },
  };
}
