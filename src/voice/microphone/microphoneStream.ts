import { isRefusal } from "../session/sending/mediaErrorMessage";
import type { VoiceCaptureSettings } from "../settings/captureSettings";
import { getVoiceAudioConstraints } from "./microphoneConstraints";

export interface MicrophoneStream {
  stream: MediaStream;
  /** Why the microphone was not captured as asked. */
  fallbackError: unknown;
  usedFallback: boolean;
}

/** Which of the browser's own treatments to ask for. */
interface BrowserTreatment {
  noiseSuppression: boolean;
  echoCancellation: boolean;
}

/**
 * Asks for less and less: any microphone is better than none. But each attempt puts the browser's question anew where
 * nothing is allowed yet, so a no is an answer, and who has left is not asked.
 */
export async function captureWithFallback(
  { audioInputId }: Pick<VoiceCaptureSettings, "audioInputId">,
  treatment: BrowserTreatment,
  isWanted: () => boolean,
): Promise<MicrophoneStream> {
  const wanted = getVoiceAudioConstraints({ ...treatment, autoGainControl: false });
  const attempts: (MediaTrackConstraints | true)[] = audioInputId
    ? [
        { ...wanted, deviceId: { exact: audioInputId } },
        { ...wanted, deviceId: { ideal: audioInputId } },
        wanted,
        true,
      ]
    : [wanted, true];
  const errors: unknown[] = [];
  for (const audio of attempts) {
    try {
      const stream = await navigator.mediaDevices.getUserMedia({ audio });
      // What the last resort lacks is told by the attempt before it, the choice's loss by the first.
      const fallbackError = (audio === true ? errors.at(-1) : errors[0]) ?? null;
      return { stream, fallbackError, usedFallback: errors.length > 0 };
    } catch (error) {
      errors.push(error);
      if (isRefusal(error) || !isWanted()) break;
    }
  }
  throw errors.at(-1);
}

export function stopStreamTracks(stream: MediaStream | null | undefined): void {
  stream?.getTracks().forEach((track) => track.stop());
}
