/*
 * Draws the level and device fields used by both the popup and the settings dialog. Values are
 * read from the call's record through `side`, and changes go back through `control`, so no field
 * keeps a copy of its own.
 */
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { deviceChoices } from "../../ui/forms/deviceChoices";
import { RangeField } from "../../ui/RangeField";
import type { AudioSide } from "./audioSide";
import { useCallControl, useCallHud } from "./useCallHud";

interface Props {
  side: AudioSide;
  label: string;
}

/** Draws nothing when the call does not let the level be set. */
export function LevelField({ side, label }: Props) {
  // Levels are shares of one: 1.234 reads as "123%", and a missing level as "100%".
  const level = useCallHud(side.level) ?? 1;
  // Only tells whether the operation exists; the change handler looks it up again in the record it
  // is given.
  const canSet = useCallHud((hud) => Boolean(side.onSetLevel(hud)));
  const control = useCallControl();
  return canSet ? (
    <RangeField
      label={label}
      value={level}
      min={0}
      max={side.maxLevel}
      step={0.05}
      format={(value) => `${Math.round(value * 100)}%`}
      onChange={(value) => control((hud) => side.onSetLevel(hud)?.(value))}
    />
  ) : null;
}

/** Draws nothing when there is no device to choose. */
export function DeviceField({ side, label }: Props) {
  const devices = useCallHud(side.devices) ?? [];
  const chosenId = useCallHud(side.deviceId);
  const control = useCallControl();
  return devices.length > 0 ? (
    <ChoiceField
      label={label}
      options={deviceChoices(devices, side.deviceName, "По умолчанию")}
      value={chosenId ?? ""}
      onChoose={(id) => control((hud) => side.onChoose(hud, id))}
    />
  ) : null;
}
