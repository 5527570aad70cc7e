/*
 * Turns the noise suppression state of the call, or the stored setting outside one, into a line of
 * text, or into nothing when there is no status to tell.
 */
import { useStore } from "zustand";
import { useCallUi } from "../../voice/CallUiProvider";
import { getSonveilStatusModel } from "../../voice/microphone/sonveilStatus";
import { useAccountSettings } from "../accountSettings";

/** What the full noise suppression really does: the running call tells, else the choice made here. */
export function SonveilStatusLine() {
  const chosenMode = useStore(
    useAccountSettings().voice,
    ({ settings }) => settings.noiseSuppressionModeSetting,
  );
  // The chosen mode stands in both when there is no call and when the call names no requested
  // mode. The other fields have no such substitute and stay undefined outside a call.
  const status = useCallUi(({ hud }) =>
    getSonveilStatusModel({
      requestedMode: hud?.noiseSuppressionRequestedMode ?? chosenMode,
      effectiveMode: hud?.noiseSuppressionEffectiveMode,
      degraded: hud?.noiseSuppressionDegraded,
      degradedReason: hud?.noiseSuppressionDegradedReason,
      active: hud !== null,
    }),
  );
  return status ? (
    <p className="caption">
      <b>Sonveil: {status.title}.</b> {status.description}
    </p>
  ) : null;
}
