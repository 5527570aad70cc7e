import { isChosenDeviceGone } from "../../voice/session/sending/mediaErrorMessage";

/**
 * Opens a microphone or a camera for as long as the signal lets it; null when that has ended meanwhile.
 * The empty id stands for the system's choice, which also takes the place of a device that is gone.
 */
export async function openDevice(
  kind: "audio" | "video",
  deviceId: string,
  signal: AbortSignal,
): Promise<MediaStream | null> {
  const open = (device: MediaTrackConstraints | true): Promise<MediaStream> =>
    navigator.mediaDevices.getUserMedia({ [kind]: device });
  const stream = await (deviceId ? open({ deviceId: { exact: deviceId } }) : open(true)).catch(
    (error: unknown) => {
      if (deviceId && isChosenDeviceGone(error) && !signal.aborted) return open(true);
      throw error;
    },
  );
  const close = (): void => stream.getTracks().forEach((track) => track.stop());
  if (signal.aborted) {
    close();
    return null;
  }
  signal.addEventListener("abort", close);
  return stream;
}
