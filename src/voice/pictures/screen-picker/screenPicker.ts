import type { AuthUser } from "../../../core/records";
import { whenChanged } from "../../../core/whenChanged";
import type { ScreenShareRequest } from "../screenShareCapture";
import { normalizeScreenSharePresetForPlan } from "../screenSharePlan";
import { onVoiceSettings, readVoiceSettings, saveVoiceSetting } from "../../settings/voiceSettings";
import { cameraList } from "./cameraList";
import type { CameraList } from "./cameraList";
import { createPickerState } from "./pickerState";
import type { PickerStore, ScreenPickerState } from "./pickerState";
import { sourceList } from "./sourceList";
import type { SourceList } from "./sourceList";

/** What became of a start. Where there is no message, there was nothing to tell about the failure. */
export interface PictureStart {
  readonly isOn: boolean;
  /** The connection was lost under it. The next session shows it, or says in the room that it can't. */
  readonly isDue?: boolean;
  readonly message?: string;
}

/** The voice session that the pictures are for. Its starts never fail, and can be taken back. */
interface PictureSession {
  readonly isScreenOn: () => boolean;
  readonly startScreenShare: (
    request: ScreenShareRequest,
    takenBack: AbortSignal,
  ) => Promise<PictureStart>;
  readonly stopScreenShare: () => void;
  /** Shows the camera that the settings name. */
  readonly startCamera: (takenBack: AbortSignal) => Promise<PictureStart>;
  /** Whose tier limits the quality. */
  readonly account: {
    readonly getState: () => { user: AuthUser | null };
    readonly subscribe: (listener: () => void) => () => void;
  };
  /** Takes what has to end with the session's owner. */
  readonly onClose: (end: () => void) => void;
}

/** Where the user chooses which window, screen or camera the others see, and how well. */
export interface ScreenPicker extends SourceList, CameraList {
  readonly state: PickerStore;
  /** Opens the picker, or ends what is shared. */
  readonly toggleScreen: () => void;
  /** For a press beside it: nothing happens while a start is under way. */
  readonly close: () => void;
  /** Takes back a start that is under way: the picker covers the way out of the talk and the microphone's button. */
  readonly cancel: () => void;
  readonly applyQuickQualityPreset: (preset: "sd" | "hd") => void;
  readonly confirmScreenShare: () => Promise<void>;
}

export function createScreenPicker(session: PictureSession): ScreenPicker {
  const state = createPickerState();
  const { getState: now, setState: set } = state;
  /** Of the last start. */
  let takingBack = new AbortController();

  function startChosen(takenBack: AbortSignal): Promise<PictureStart> {
    const { settings, screenShareSources, screenShareSourceId: sourceId } = now();
    const surface = settings.screenShareSurface;
    if (surface === "device") return session.startCamera(takenBack);
    const request = {
      surface,
      sourceId,
      sourceName: screenShareSources.find(({ id }) => id === sourceId)?.name ?? "",
      profile: allowedProfile(now()),
      withAudio: settings.screenShareAudio,
    };
    return session.startScreenShare(request, takenBack);
  }

  /** Settings from a better tier come down for good: they don't come back with it. */
  function followTier(): void {
    const { user } = session.account.getState();
    // Nobody's tier limits nothing: the settings wait for whoever signs in next.
    if (!user) return;
    set({ hasPremiumScreenShare: Boolean(user.subscriptionPremium || user.subscriptionPro) });
    const { screenShareQuality, screenShareFps } = now().settings;
    const { quality, fps } = allowedProfile(now());
    if (quality !== screenShareQuality) saveVoiceSetting("voiceScreenShareQuality", quality);
    if (fps !== screenShareFps) saveVoiceSetting("voiceScreenShareFps", fps);
  }

  session.onClose(onVoiceSettings(() => set({ settings: readVoiceSettings() })));
  session.onClose(
    whenChanged(
      [session.account, state],
      () => {
        const { user } = session.account.getState();
        const { screenShareQuality, screenShareFps } = now().settings;
        return [
          user?.subscriptionPremium,
          user?.subscriptionPro,
          screenShareQuality,
          screenShareFps,
        ];
      },
      followTier,
    ),
  );

  return {
    state,
    ...sourceList(state),
    ...cameraList(state),
    toggleScreen() {
      if (session.isScreenOn()) {
        session.stopScreenShare();
        return;
      }
      set({
        screenShareDialogOpen: true,
        screenShareSourceLoadState: "idle",
        screenShareSourceLoadError: "",
        screenShareStartError: "",
      });
    },
    close() {
      if (!now().screenShareStartPending) set({ screenShareDialogOpen: false });
    },
    cancel() {
      if (now().screenShareStartPending) takingBack.abort();
      set({ screenShareDialogOpen: false, screenShareStartPending: false });
    },
    applyQuickQualityPreset(preset) {
      // Every tier has both.
      saveVoiceSetting("voiceScreenShareQuality", preset === "sd" ? "720p" : "1080p");
      if (preset === "sd") saveVoiceSetting("voiceScreenShareFps", 30);
    },
    async confirmScreenShare() {
      if (now().screenShareStartPending) return;
      set({ screenShareStartPending: true, screenShareStartError: "" });
      takingBack = new AbortController();
      const { signal } = takingBack;
      const { isOn, isDue, message } = await startChosen(signal);
      if (signal.aborted) return;
      const isSeenTo = isOn || isDue === true;
      set({
        screenShareDialogOpen: !isSeenTo,
        screenShareStartPending: false,
        screenShareStartError: isSeenTo ? "" : message || whyNotStarted(now()),
      });
    },
  };
}

function allowedProfile({ settings, hasPremiumScreenShare }: ScreenPickerState) {
  const { screenShareQuality, screenShareFps } = settings;
  return normalizeScreenSharePresetForPlan(
    screenShareQuality,
    screenShareFps,
    hasPremiumScreenShare,
  );
}

function whyNotStarted({ settings }: ScreenPickerState): string {
  return settings.screenShareSurface === "device"
    ? "Не удалось включить камеру. Проверьте доступ к устройству."
    : "Не удалось начать демонстрацию экрана. Проверьте права доступа.";
}
