import { isMicrophoneShut } from "../voice/session/roomState";
import type { RoomState } from "../voice/session/roomState";

/** Nobody hears the user: he wants it so, or his microphone could not be had. */
export function isMicrophoneOff(media: RoomState): boolean {
  return isMicrophoneShut(media) || (media.connected && !media.microphoneOn);
}
