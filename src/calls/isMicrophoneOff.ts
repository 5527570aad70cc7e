import type { RoomState } from "../voice/session/roomState";

/** Nobody hears the user: he wants it so, or his microphone could not be had. */
export function isMicrophoneOff({
  muted,
  connected,
  microphoneOn,
}: Pick<RoomState, "muted" | "connected" | "microphoneOn">): boolean {
  return muted || (connected && !microphoneOn);
}
