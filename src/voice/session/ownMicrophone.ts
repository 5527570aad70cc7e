import type { RoomState } from "./roomState";

/** Whether the microphone sends nothing, for whatever reason. */
export function isEffectivelyMuted(state: RoomState): boolean {
  return isShut(state) || isBetweenTurns(state);
}

/** Whether nothing but the push-to-talk key is missing for the member to be heard. */
export function waitsForKey(state: RoomState): boolean {
  return isBetweenTurns(state) && !isShut(state) && hasMicrophone(state);
}

/** Whether the member sees his microphone as off: it is muted, or none could be opened. */
export function isMicrophoneOff(state: RoomState): boolean {
  return isEffectivelyMuted(state) || !hasMicrophone(state);
}

/** The member has turned it down until nobody can hear him. */
export function isTurnedDown({ settings }: RoomState): boolean {
  return settings.micGain <= 0.01;
}

function isShut(state: RoomState): boolean {
  return !state.wishes.microphone || isTurnedDown(state) || state.serverDeafened;
}

function isBetweenTurns({ settings, pttActive, hasPttKey }: RoomState): boolean {
  return settings.pushToTalk && hasPttKey && !pttActive;
}

/** On the way into the room it is still to come. */
function hasMicrophone({ connected, microphoneOn }: RoomState): boolean {
  return !connected || microphoneOn;
}
