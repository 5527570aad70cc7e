/*
 * Draws the popup with the sound, quality and frame rate of a stream. Each control shows the
 * setting held in the picker's state and saves its change straight to the voice settings. The
 * picker listens to those settings and copies them into its state, which is how a control gets its
 * new value; there is no local copy and no save button.
 */
import { useId } from "react";
import { useSlice } from "../../../core/useSlice";
import {
  getAllowedScreenShareFpsOptions,
  getAllowedScreenShareQualityOptions,
} from "../screenSharePlan";
import { normalizeScreenShareFps, normalizeScreenShareQuality } from "../screenSharePresets";
import { saveVoiceSetting } from "../../settings/voiceSettings";
import type { ScreenPicker } from "./screenPicker";

/** Stored at once, for the next start. */
export function StreamSettings({ picker }: { picker: ScreenPicker }) {
  const titleId = useId();
  // The tier narrows the options offered in both lists. A stored value above the tier is lowered
  // by the picker itself, not here.
  const { hasPremium, hasSound, quality, fps } = useSlice(picker.state, (now) => ({
    hasPremium: now.hasPremiumScreenShare,
    hasSound: now.settings.screenShareAudio,
    quality: now.settings.screenShareQuality,
    fps: now.settings.screenShareFps,
  }));
  // The checkbox mutes, while the setting says that sound is on, so it is inverted both ways: with
  // screenShareAudio true the box is empty, and ticking it saves false. A select gives its value
  // as text, so "30" passes through the normalizing function before it is saved as a frame rate.
  return (
    <fieldset className="screen-share-settings-popover" aria-labelledby={titleId}>
      <b id={titleId} className="screen-share-settings-title">
        Настройки стрима
      </b>
      <label className="field-check screen-share-settings-toggle">
        <input
          type="checkbox"
          checked={!hasSound}
          onChange={(event) => saveVoiceSetting("voiceScreenShareAudio", !event.target.checked)}
        />
        Заглушить аудио стрима
      </label>
      <div className="screen-share-settings-grid">
        <label className="field screen-share-field">
          <span className="screen-share-label">Качество</span>
          <select
            className="screen-share-select"
            value={quality}
            onChange={({ target }) =>
              saveVoiceSetting("voiceScreenShareQuality", normalizeScreenShareQuality(target.value))
            }
          >
            {getAllowedScreenShareQualityOptions(hasPremium).map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </select>
        </label>
        <label className="field screen-share-field">
          <span className="screen-share-label">FPS</span>
          <select
            className="screen-share-select"
            value={fps}
            onChange={({ target }) =>
              saveVoiceSetting("voiceScreenShareFps", normalizeScreenShareFps(target.value))
            }
          >
            {getAllowedScreenShareFpsOptions(hasPremium).map((rate) => (
              <option key={rate} value={rate}>
                {rate} FPS
              </option>
            ))}
          </select>
        </label>
      </div>
    </fieldset>
  );
}
