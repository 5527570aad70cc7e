/*
 * Defines and creates the one store that the picker's logic writes and its components read. It
 * holds the copy of the voice settings, the lists of sources and cameras, and the progress of a
 * start.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { DisplaySource } from "../../../core/desktopShell";
import type { ScreenSourcesState } from "../screenSources";
import { readVoiceSettings } from "../../settings/voiceSettings";
import type { VoiceSettings } from "../../settings/voiceSettings";

export interface ScreenPickerState {
  readonly screenShareDialogOpen: boolean;
  /** Premium or PRO. */
  readonly hasPremiumScreenShare: boolean;
  /** As stored: the tab, the quality, the sound and the camera are remembered. */
  readonly settings: VoiceSettings;
  /** What the desktop shell lists; without a list the platform's own window chooses. */
  readonly screenShareSources: readonly DisplaySource[];
  /**
   * The id of the source to share; a card is marked when its source has this id.
   */
  readonly screenShareSourceId: string;
  readonly screenShareSourceLoadState: ScreenSourcesState;
  readonly screenShareSourceLoadError: string;
  readonly videoSourceDevices: readonly MediaDeviceInfo[];
  /**
   * True only for a read that begins with no cameras listed; later reads leave the cards in place.
   */
  readonly videoSourceDevicesLoading: boolean;
  /**
   * While true, a second confirm and a close are ignored.
   */
  readonly screenShareStartPending: boolean;
  /**
   * Also takes failures to list the cameras, not just failed starts.
   */
  readonly screenShareStartError: string;
}

export type PickerStore = StoreApi<ScreenPickerState>;

/**
 * Settings are read once here; the picker replaces them whenever they change.
 */
export function createPickerState(): PickerStore {
  return createStore<ScreenPickerState>(() => ({
    screenShareDialogOpen: false,
    hasPremiumScreenShare: false,
    settings: readVoiceSettings(),
    screenShareSources: [],
    screenShareSourceId: "",
    screenShareSourceLoadState: "idle",
    screenShareSourceLoadError: "",
    videoSourceDevices: [],
    videoSourceDevicesLoading: false,
    screenShareStartPending: false,
    screenShareStartError: "",
  }));
}
