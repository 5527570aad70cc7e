/*
 * Builds a call store for screen tests out of the idle state and actions without effect; the
 * changes are spread last, so a test can replace any field or action.
 */
import { createStore } from "zustand";
import { NO_CALL } from "./dmCallStore";
import type { DmCallContextValue, DmCallStore } from "./dmCallStore";

/** For tests of screens: a call that is as the test says, and does nothing. */
export function aDmCall(changes: Partial<DmCallContextValue> = {}): DmCallStore {
  const nothing = (): void => {};
  // Resolves at once in spite of its name, so a screen that awaits the action carries on.
  const never = (): Promise<void> => Promise.resolve();
  return createStore(() => ({
    ...NO_CALL,
    startOutgoingCall: never,
    acceptIncomingCall: never,
    rejectIncomingCall: nothing,
    endCall: nothing,
    endCallWith: nothing,
    switchMedia: never,
    startScreenShare: never,
    retryMic: never,
    toggleAudio: nothing,
    toggleVideo: nothing,
    toggleNoiseSuppression: nothing,
    toggleOutputMute: nothing,
    updateMicGain: nothing,
    updateOutputVolume: nothing,
    ...changes,
  }));
}
