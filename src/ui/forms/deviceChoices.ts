import type { Choice } from "./ChoiceField";

/** The system's own choice, then the devices. Those that the browser doesn't name yet are counted. */
export function deviceChoices(
  devices: readonly MediaDeviceInfo[],
  kind: string,
  /** The words for the system's choice. */
  systemLabel = "Системное устройство",
): readonly Choice<string>[] {
  const named = devices.map(({ deviceId, label }, index) => ({
    key: deviceId,
    label: label || `${kind} ${index + 1}`,
  }));
  return [{ key: "", label: systemLabel }, ...named];
}
