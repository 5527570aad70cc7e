/**
 * Opens a microphone or a camera for as long as the signal lets it; null when that has ended meanwhile.
 * The empty id stands for the system's choice.
 */
export async function openDevice(
  kind: "audio" | "video",
  deviceId: string,
  signal: AbortSignal,
): Promise<MediaStream | null> {
  const device = deviceId ? { deviceId: { exact: deviceId } } : true;
  const stream = await navigator.mediaDevices.getUserMedia({ [kind]: device });
  const close = (): void => stream.getTracks().forEach((track) => track.stop());
  if (signal.aborted) {
    close();
    return null;
  }
  signal.addEventListener("abort", close);
  return stream;
}
