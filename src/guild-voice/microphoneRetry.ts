import type { GuildVoiceRoom } from "./guildVoiceRoom";
import { publishMicrophone } from "./publishMicrophone";
import { shouldRecoverVoiceInputOnDeviceChange } from "./sessionPredicates";

/** A microphone that was plugged in, or is free again, takes the place of the one that is missing. */
export function retryMicrophoneOnNewDevice(room: GuildVoiceRoom): void {
  const { state, producers, holdSession, session } = room;

  async function retryMic(): Promise<void> {
    const now = state.getState();
    const isMissing = shouldRecoverVoiceInputOnDeviceChange({
      ...now,
      canSpeak: now.voicePermissions.speak,
      manualLeave: session.manualLeave,
      hasAudioProducer: producers.get("microphone") !== null,
    });
    if (!isMissing || now.micRetrying) return;
    const isCurrent = holdSession();
    state.setState({ micRetrying: true });
    await publishMicrophone(room);
    if (isCurrent()) state.setState({ micRetrying: false });
  }

  // Missing on pages that the browser holds for insecure.
  const mediaDevices: MediaDevices | undefined = navigator.mediaDevices;
  const onChange = (): void => void retryMic();
  mediaDevices?.addEventListener("devicechange", onChange);
  room.onClose(() => mediaDevices?.removeEventListener("devicechange", onChange));
}
