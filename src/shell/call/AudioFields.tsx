import type { AudioSide } from "./audioSide";
import { useCallControl, useCallHud } from "./useCallHud";

interface Props {
  side: AudioSide;
  label: string;
}

/** Draws nothing when the call does not let the level be set. */
export function LevelField({ side, label }: Props) {
  const level = useCallHud(side.level) ?? 1;
  const canSet = useCallHud((hud) => Boolean(side.onSetLevel(hud)));
  const control = useCallControl();
  const percent = `${Math.round(level * 100)}%`;
  return canSet ? (
    <label className="field call-level">
      <span className="call-field-label">
        {label}
        <span aria-hidden>{percent}</span>
      </span>
      <input
        type="range"
        min={0}
        max={side.maxLevel}
        step={0.05}
        value={level}
        aria-valuetext={percent}
        onChange={({ target }) => control((hud) => side.onSetLevel(hud)?.(Number(target.value)))}
      />
    </label>
  ) : null;
}

/** Draws nothing when there is no device to choose. */
export function DeviceField({ side, label }: Props) {
  const devices = useCallHud(side.devices) ?? [];
  const chosenId = useCallHud(side.deviceId);
  const control = useCallControl();
  return devices.length > 0 ? (
    <label className="field">
      <span>{label}</span>
      <select
        value={chosenId}
        onChange={({ target }) => control((hud) => side.onChoose(hud, target.value))}
      >
        <option value="">По умолчанию</option>
        {devices.map(({ deviceId, label: name }, index) => (
          <option key={deviceId} value={deviceId}>
            {name || `${side.deviceName} ${index + 1}`}
          </option>
        ))}
      </select>
    </label>
  ) : null;
}
