/*
 * Builds the settings dialog of the running call from fields and toggles that each read the call's
 * record. A part whose operation or device list is missing draws nothing, so the dialog shrinks to
 * what the call offers. A press or a change runs an operation taken from the record, and the new
 * state shows once the record has changed.
 */
import { useEffect } from "react";
import type { ReactNode } from "react";
import { Modal } from "../../ui/Modal";
import { useCallUiStore } from "../../voice/CallUiProvider";
import type { CallHud } from "../../voice/CallUiProvider";
import { DeviceField, LevelField } from "./AudioFields";
import { MICROPHONE, SPEAKER } from "./audioSide";
import { callKeyOf, useCallControl, useCallHud } from "./useCallHud";
import { getSonveilStatusModel } from "../../voice/microphone/sonveilStatus";

/** Devices, noise suppression and levels of the running call. The call itself applies and stores them. */
export function CallSettings({ onClose }: { onClose: () => void }) {
  useFreshDevices();
  return (
    <Modal title="Настройки звонка" className="taskbar-call-settings" onClose={onClose}>
      <section>
        <h3>Устройства</h3>
        <DeviceField side={MICROPHONE} label="Микрофон" />
        <DeviceField side={SPEAKER} label="Вывод звука" />
        <NoDevices />
      </section>
      <section>
        <h3>Голос</h3>
        <NoiseSuppression />
        <PushToTalk />
        <LevelField side={MICROPHONE} label="Громкость микрофона" />
        <LevelField side={SPEAKER} label="Громкость звука" />
      </section>
    </Modal>
  );
}

/** Asks for the device lists once a call. They change the record, so asking at each change would never end. */
function useFreshDevices(): void {
  const callUi = useCallUiStore();
  const callKey = useCallHud(callKeyOf);
  // The record is read inside the effect instead of being subscribed to, so only another store or
  // call key asks again. A call without `onRefreshDevices` is passed over.
  useEffect(() => callUi.getState().hud?.onRefreshDevices?.(), [callUi, callKey]);
}

function NoDevices() {
  // Both lists must be empty. If only one is, the other side's field is still there and the note
  // would be untrue.
  const hasNone = useCallHud(
    (hud) => MICROPHONE.devices(hud).length === 0 && SPEAKER.devices(hud).length === 0,
  );
  return hasNone ? <p className="taskbar-call-note">Устройства не найдены.</p> : null;
}

/**
 * The Sonveil line is a child of the toggle, so it goes away too when the call doesn't offer
 * `onToggleNoise`.
 */
function NoiseSuppression() {
  const isOn = useCallHud((hud) => Boolean(hud.noiseSuppression)) ?? false;
  return (
    <Toggle
      label="Шумоподавление"
      isOn={isOn}
      text={isOn ? "Включено" : "Выключено"}
      operation={(hud) => hud.onToggleNoise}
    >
      <SonveilLine />
    </Toggle>
  );
}

function SonveilLine() {
  // The requested and the effective mode are both passed on, since they can differ: the noise
  // suppression may be asked for as "sonveil" and run as "basic". Without a status, no line is
  // drawn.
  const status = useCallHud((hud) =>
    getSonveilStatusModel({
      requestedMode: hud.noiseSuppressionRequestedMode,
      effectiveMode: hud.noiseSuppressionEffectiveMode,
      degraded: hud.noiseSuppressionDegraded,
      degradedReason: hud.noiseSuppressionDegradedReason,
      active: true,
    }),
  );
  return status ? (
    <p className="taskbar-call-note">
      <b>Sonveil: {status.title}.</b> {status.description}
    </p>
  ) : null;
}

function PushToTalk() {
  const isOn = useCallHud((hud) => Boolean(hud.pushToTalk)) ?? false;
  // With `||` any falsy key, not only a missing one, gives way to "V", so the button never reads
  // "Вкл ()".
  const key = useCallHud((hud) => hud.pttKey) || "V";
  return (
    <Toggle
      label="Push-to-talk"
      isOn={isOn}
      text={isOn ? `Вкл (${key})` : "Выкл"}
      operation={(hud) => hud.onTogglePtt}
    />
  );
}

interface ToggleProps {
  label: string;
  isOn: boolean;
  /**
   * Stands on the button and also ends its accessible name, as in "Шумоподавление: Включено".
   */
  text: string;
  /** Missing when the call does not offer it: then nothing is drawn. */
  operation: (hud: CallHud) => (() => void) | undefined;
  /**
   * Drawn below the button, and only while the toggle itself is.
   */
  children?: ReactNode;
}

function Toggle({ label, isOn, text, operation, children }: ToggleProps) {
  // `operation` only picks the function out of the record; nothing is switched while drawing. The
  // press picks it again, and does nothing if it has gone by then.
  const isOffered = useCallHud((hud) => Boolean(operation(hud)));
  const control = useCallControl();
  return isOffered ? (
    <div>
      <div className="taskbar-call-toggle">
        {label}
        <button
          type="button"
          className={`btn-ghost btn-small ${isOn ? "is-on" : ""}`}
          aria-label={`${label}: ${text}`}
          aria-pressed={isOn}
          onClick={() => control((hud) => operation(hud)?.())}
        >
          {text}
        </button>
      </div>
      {children}
    </div>
  ) : null;
}
