import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { whenChanged } from "../../core/whenChanged";
import { isDeviceGone } from "../../voice/settings/audioDevices";
import { openDevice } from "./openDevice";
import type { VoiceChoices } from "./voiceChoices";

export interface CameraPreview {
  /** Those that can be chosen. */
  readonly cameras: readonly MediaDeviceInfo[];
  /** Null while there is no preview, or none yet. */
  readonly stream: MediaStream | null;
  readonly isRunning: boolean;
  readonly error: string | null;
  readonly toggle: () => void;
  readonly stop: () => void;
  /** Keeps the list fresh, and a running preview at the chosen camera, until the result is called. */
  readonly start: () => () => void;
}

export function createCameraPreview(choices: StoreApi<VoiceChoices>): StoreApi<CameraPreview> {
  return createStore<CameraPreview>((set, get) => {
    let running = new AbortController();
    const chosenId = (): string => choices.getState().settings.videoInputId;

    async function refreshCameras(): Promise<void> {
      let devices: MediaDeviceInfo[];
      try {
        devices = await navigator.mediaDevices.enumerateDevices();
      } catch {
        // The platform offers or allows no list: the choice stays what it is.
        set({ cameras: [] });
        return;
      }
      // Before the user has allowed a camera, the browser tells of one without an id.
      set({ cameras: devices.filter(({ kind, deviceId }) => kind === "videoinput" && deviceId) });
      if (isDeviceGone(chosenId(), "videoinput", devices)) {
        choices.getState().change("videoInputId", "");
      }
    }

    async function run(): Promise<void> {
      running.abort();
      const { signal } = (running = new AbortController());
      set({ isRunning: true, stream: null, error: null });
      try {
        const stream = await openDevice("video", chosenId(), signal);
        if (!stream) return;
        set({ stream });
        await refreshCameras();
      } catch {
        if (signal.aborted) return;
        set({
          isRunning: false,
          stream: null,
          error: "Не удалось получить доступ к камере.",
        });
      }
    }

    function stop(): void {
      running.abort();
      set({ isRunning: false, stream: null, error: null });
    }

    return {
      cameras: [],
      stream: null,
      isRunning: false,
      error: null,
      toggle: () => (get().isRunning ? stop() : void run()),
      stop,
      start() {
        const refresh = (): void => void refreshCameras();
        refresh();
        // Missing on pages that the browser holds for insecure.
        const mediaDevices: MediaDevices | undefined = navigator.mediaDevices;
        mediaDevices?.addEventListener("devicechange", refresh);
        const end = whenChanged(
          [choices],
          () => [chosenId()],
          () => {
            if (get().isRunning) void run();
          },
        );
        return () => {
          mediaDevices?.removeEventListener("devicechange", refresh);
          end();
          stop();
        };
      },
    };
  });
}
