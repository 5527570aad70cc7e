/*
 * Draws the bottom row of the picker: quick quality, the settings popup, cancel and confirm. What
 * is enabled and marked comes from the picker's state, and presses go back to the picker, whose
 * changes then redraw the row.
 */
import { Settings } from "lucide-react";
import { useSlice } from "../../../core/useSlice";
import { IconButton } from "../../../ui/IconButton";
import { usePopup } from "../../../ui/usePopup";
import { canConfirmScreenShare } from "./pickerStatus";
import type { ScreenPicker } from "./screenPicker";
import { StreamSettings } from "./StreamSettings";

export function PickerFooter({ picker }: { picker: ScreenPicker }) {
  // Every quality but 720p counts as HD. With 1440p stored the HD pill is lit, and pressing it
  // brings the quality down to 1080p.
  const { isStarting, canConfirm, isCamera, preset } = useSlice(picker.state, (now) => ({
    isStarting: now.screenShareStartPending,
    canConfirm: canConfirmScreenShare(now),
    isCamera: now.settings.screenShareSurface === "device",
    preset: now.settings.screenShareQuality === "720p" ? "sd" : "hd",
  }));
  const settings = usePopup();

  // The popup is closed first because a screen request takes quality, frame rate and sound as the
  // start begins, so later changes would miss it. The promise is dropped: the outcome arrives
  // through the state.
  function confirm(): void {
    settings.close();
    void picker.confirmScreenShare();
  }

  // Cancel stays enabled during a start, since it is what aborts it; the pills, the settings
  // button and confirm are off until then.
  return (
    <footer className="screen-share-footer">
      <fieldset className="screen-share-quality-pills" aria-label="Качество">
        {(["sd", "hd"] as const).map((one) => (
          <button
            key={one}
            type="button"
            className={`screen-share-quality-pill ${one === preset ? "is-active" : ""}`}
            aria-pressed={one === preset}
            disabled={isStarting}
            onClick={() => picker.applyQuickQualityPreset(one)}
          >
            {one.toUpperCase()}
          </button>
        ))}
      </fieldset>
      <div className="screen-share-footer-right">
        <div className="screen-share-settings-wrap" ref={settings.areaRef}>
          <IconButton
            {...settings.opener}
            icon={Settings}
            size={20}
            className="screen-share-settings-btn"
            label="Настройки демонстрации"
            disabled={isStarting}
          />
          {settings.isOpen && <StreamSettings picker={picker} />}
        </div>
        <button type="button" className="btn-ghost" onClick={picker.cancel}>
          Отмена
        </button>
        <button
          type="button"
          className="btn"
          disabled={!canConfirm}
          aria-busy={isStarting}
          onClick={confirm}
        >
          {confirmLabel(isStarting, isCamera)}
        </button>
      </div>
    </footer>
  );
}

function confirmLabel(isStarting: boolean, isCamera: boolean): string {
  // A start under way outranks the tab, so both kinds read the same while waiting.
  if (isStarting) return "Запуск...";
  return isCamera ? "Включить видео" : "Начать";
}
