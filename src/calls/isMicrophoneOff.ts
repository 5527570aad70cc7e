import type { RoomState } from "../voice/session/roomState";

/** Nobody hears the user: he wants it so, or his microphone could not be had. */
export function isMicrophoneOff({
  wishes,
  connected,
  microphoneOn,
}: Pick<RoomState, "wishes" | "connected" | "microphoneOn">): boolean {
  return !wishes.microphone || (connected && !microphoneOn);
}
