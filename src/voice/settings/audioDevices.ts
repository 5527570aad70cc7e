interface AudioDeviceLists {
  inputs: MediaDeviceInfo[];
  outputs: MediaDeviceInfo[];
}

/** Stand-ins for whatever the system has chosen; the client offers the system's choice by itself. */
const SYSTEM_CHOICES = new Set(["", "default", "communications"]);

export function listAudioDevices(devices: readonly MediaDeviceInfo[]): AudioDeviceLists {
  const real = devices.filter((device) => !SYSTEM_CHOICES.has(device.deviceId));
  return {
    inputs: real.filter((device) => device.kind === "audioinput"),
    outputs: real.filter((device) => device.kind === "audiooutput"),
  };
}

/**
 * Whether a chosen device is gone. Before the user allows the microphone or the camera, the platform
 * names none of them: such a list says nothing about the choice.
 */
export function isDeviceGone(
  chosenId: string,
  kind: MediaDeviceKind,
  devices: readonly MediaDeviceInfo[],
): boolean {
  const ids = devices.filter((device) => device.kind === kind).map((device) => device.deviceId);
  return chosenId !== "" && ids.some((id) => id !== "") && !ids.includes(chosenId);
}

/**
 * Whether there is one to open by itself. Some systems also list what the loudspeakers play, under their name: with
 * that the others would hear all that the user hears.
 */
export function hasMicrophone(devices: readonly MediaDeviceInfo[]): boolean {
  const outputs = devices.filter(({ kind, label }) => kind === "audiooutput" && label !== "");
  const isLoudspeaker = (input: string): boolean =>
    outputs.some(({ label }) => input !== label && input.includes(label));
  return devices.some(({ kind, label }) => kind === "audioinput" && !isLoudspeaker(label));
}
