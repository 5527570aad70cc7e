/*
 * Shows the picker as a modal while the state says it is open. The stored surface decides which
 * tab is active and which grid is drawn, with a status line above the grid and the footer below
 * it. The parts don't pass data to each other: each reads the picker's state and calls the picker.
 */
import { AppWindow, Monitor, Video } from "lucide-react";
import { useId } from "react";
import { useSlice } from "../../../core/useSlice";
import { Modal } from "../../../ui/Modal";
import { Tabs } from "../../../ui/Tabs";
import { CameraGrid } from "./CameraGrid";
import { PickerFooter } from "./PickerFooter";
import { screenShareDialogStatus } from "./pickerStatus";
import type { ScreenPicker } from "./screenPicker";
import { SourceGrid } from "./SourceGrid";
import "./ScreenPickerWindow.css";

/**
 * The keys are the values stored as screenShareSurface, so a chosen tab goes to the picker as it
 * is.
 */
const TABS = [
  { key: "window", label: "Приложения", icon: AppWindow },
  { key: "screen", label: "Весь экран", icon: Monitor },
  { key: "device", label: "Устройства", icon: Video },
] as const;

export function ScreenPickerWindow({ picker }: { picker: ScreenPicker }) {
  // Choice is mounted only while open, so the effects in the grids begin with each opening and end
  // with each closing.
  const isOpen = useSlice(picker.state, ({ screenShareDialogOpen }) => screenShareDialogOpen);
  return isOpen && <Choice picker={picker} />;
}

function Choice({ picker }: { picker: ScreenPicker }) {
  const titleId = useId();
  const { tab, isStarting } = useSlice(picker.state, (now) => ({
    tab: now.settings.screenShareSurface,
    isStarting: now.screenShareStartPending,
  }));
  // Modal gets close, not cancel, so dismissing it does nothing during a start. The window and
  // screen tabs share one mounted SourceGrid, so moving between them doesn't list the sources
  // again; coming back from the cameras does.
  return (
    <Modal className="screen-share-modal" labelledBy={titleId} onClose={picker.close}>
      <h2 id={titleId} className="modal-title screen-share-title">
        Демонстрация экрана
      </h2>
      <Tabs
        label="Что показать"
        tabs={TABS}
        active={tab}
        onChoose={picker.handleSelectScreenShareSurface}
        disabled={isStarting}
        className="screen-share-top-tabs"
        tabClassName="screen-share-source-tab"
      />
      <Status picker={picker} />
      {tab === "device" ? <CameraGrid picker={picker} /> : <SourceGrid picker={picker} tab={tab} />}
      <PickerFooter picker={picker} />
    </Modal>
  );
}

function Status({ picker }: { picker: ScreenPicker }) {
  const { tone, text } = useSlice(picker.state, screenShareDialogStatus);
  // Offers a refresh only where listing sources failed or found nothing. The camera tab needs
  // none, as its list follows the devicechange event.
  const { canRefresh, isStarting } = useSlice(picker.state, (now) => ({
    canRefresh:
      now.settings.screenShareSurface !== "device" &&
      ["error", "empty"].includes(now.screenShareSourceLoadState),
    isStarting: now.screenShareStartPending,
  }));
  return (
    <div className={`screen-share-status is-${tone}`}>
      <output>{text}</output>
      {canRefresh && (
        <button
          type="button"
          className="btn-ghost btn-small screen-share-status-action"
          disabled={isStarting}
          onClick={() => void picker.refreshScreenShareSources()}
        >
          Обновить
        </button>
      )}
    </div>
  );
}
