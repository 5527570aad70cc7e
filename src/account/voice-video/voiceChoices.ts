import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import {
  DEVICE_SETTING_KEYS,
  onVoiceSettings,
  readVoiceSettings,
  saveNoiseSuppressionOption,
  saveVoiceSetting,
  writeOutVoiceSettings,
} from "../../voice/settings/voiceSettings";
import type { VoiceSettings } from "../../voice/settings/voiceSettings";

export type VoiceSettingName = keyof typeof DEVICE_SETTING_KEYS | "noiseSuppressionModeSetting";

export interface VoiceChoices {
  readonly settings: VoiceSettings;
  /** A running call hears of every change, so what stays the same isn't written. */
  readonly change: <Name extends VoiceSettingName>(name: Name, value: VoiceSettings[Name]) => void;
  /** Follows what other screens change, until the result is called. */
  readonly start: () => () => void;
}

/** The stored settings of voice and camera. They work here too when the browser refuses to store them. */
export function createVoiceChoices(): StoreApi<VoiceChoices> {
  return createStore<VoiceChoices>((set, get) => ({
    settings: readVoiceSettings(),
    change(name, value) {
      const { settings } = get();
      if (settings[name] === value) return;
      set({ settings: { ...settings, [name]: value } });
      if (name === "noiseSuppressionModeSetting") {
        saveNoiseSuppressionOption(value as VoiceSettings["noiseSuppressionModeSetting"]);
      } else {
        saveVoiceSetting(
          DEVICE_SETTING_KEYS[name as keyof typeof DEVICE_SETTING_KEYS],
          value as never,
        );
      }
    },
    start() {
      writeOutVoiceSettings();
      let known = readVoiceSettings();
      if (known.pttKey === "") get().change("pttKey", "KeyV");
      return onVoiceSettings(() => {
        const now = readVoiceSettings();
        const changes = Object.entries(now).filter(
          ([name, value]) => value !== known[name as keyof VoiceSettings],
        );
        known = now;
        set({ settings: { ...get().settings, ...Object.fromEntries(changes) } });
      });
    },
  }));
}
