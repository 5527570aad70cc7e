/*
 * Lists the windows or screens that can be shared, as cards for the current tab. Mounting asks the
 * picker for a fresh list, and the load state then decides between nothing, a waiting text, a hint
 * about the system's own window, and the cards. A press hands the source to the picker, and the
 * card whose id the state holds is marked.
 */
import { useEffect } from "react";
import type { DisplaySource } from "../../../core/desktopShell";
import { useSlice } from "../../../core/useSlice";
import type { ScreenShareSurface } from "../screenSharePresets";
import { PickerCard } from "./PickerCard";
import type { ScreenPicker } from "./screenPicker";
import { surfaceOf } from "./sourceList";

interface Props {
  picker: ScreenPicker;
  tab: ScreenShareSurface;
}

export function SourceGrid({ picker, tab }: Props) {
  const { sources, loadState } = useSlice(picker.state, (now) => ({
    sources: now.screenShareSources,
    loadState: now.screenShareSourceLoadState,
  }));
  // With void the effect returns undefined; React would take a returned promise for a cleanup
  // function.
  useEffect(() => void picker.refreshScreenShareSources(), [picker]);

  if (loadState === "idle") return null;
  if (loadState === "loading") {
    return (
      <p className="screen-share-empty screen-share-empty-loading">
        Загружаем список экранов и окон...
      </p>
    );
  }
  // Looks at the whole list, before the tab narrows it. No sources at all means the system window
  // chooses; sources of the other kind alone lead to the text for an empty tab below.
  if (sources.length === 0) {
    return (
      <p className="screen-share-empty">
        Источники выбираются в системном окне после нажатия «Начать».
      </p>
    );
  }
  const ofTab = sources.filter((source) => surfaceOf(source) === tab);
  return (
    <div className="screen-share-source-grid">
      {ofTab.map((source) => (
        <SourceCard key={source.id || source.name} picker={picker} source={source} />
      ))}
      {ofTab.length === 0 && (
        <p className="screen-share-empty">Для текущей вкладки нет доступных источников.</p>
      )}
    </div>
  );
}

function SourceCard({ picker, source }: { picker: ScreenPicker; source: DisplaySource }) {
  const isChosen = useSlice(picker.state, (now) => now.screenShareSourceId === source.id);
  const isWindow = source.type === "window";
  const name = source.name || "Источник";
  // A missing size becomes NaN, which fails the test below, so the note leaves the size out and
  // PickerCard falls back to 16 / 9. A 1920 by 1080 screen gives the ratio 1920 / 1080 and the
  // note "Экран · 1920x1080".
  const [width, height] = [Number(source.width), Number(source.height)];
  const hasSize = width > 0 && height > 0;
  const preview = getScreenSharePreviewUrl(source);
  return (
    <PickerCard
      picker={picker}
      isChosen={isChosen}
      onChoose={() => picker.selectSource(source)}
      aspectRatio={hasSize ? `${width} / ${height}` : undefined}
      preview={
        preview ? (
          <img src={preview} alt={name} />
        ) : (
          <span className="screen-share-source-preview-fallback">
            {isWindow ? "APP" : "SCREEN"}
          </span>
        )
      }
      name={name}
      note={`${isWindow ? "Приложение" : "Экран"}${hasSize ? ` · ${width}x${height}` : ""}`}
    />
  );
}

/**
 * The thumbnail goes before the app's icon; with neither, the card shows APP or SCREEN.
 */
function getScreenSharePreviewUrl({ thumbnail, appIcon }: DisplaySource): string {
  return thumbnail || appIcon || "";
}
