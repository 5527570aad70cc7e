import { CALLER_MISSED_MS } from "../../core/dialogs/callTimes";
import type { CallBase } from "./callBase";
import { closeCall } from "./ending";

/**
 * Stops the ringing of a call that was answered on another device, or is over, where the line was away when the
 * service said so: the dialog's room still tells who is in the call.
 */
export function followMissedNews(call: CallBase): void {
  const { store, dependencies } = call;
  const { rooms, clock } = dependencies;

  call.follow(
    () => [store.getState().callState, rooms.getState().voiceStates],
    ({ status, dialogId, callId }, voiceStates) => {
      const voice = dialogId === null ? null : voiceStates.get(dialogId);
      if (status !== "incoming" || !voice) return undefined;
      const isRunning = voice.callId === callId && voice.userIds.length > 0;
      if (isRunning && voice.userIds.some((id) => id === call.ownId())) {
        closeCall(call, "answered_elsewhere");
      } else if (isRunning) {
        call.current().hasRun = true;
      } else if (call.current().hasRun) {
        closeCall(call, "remote_end");
      } else {
        return clock.after(CALLER_MISSED_MS, () => closeCall(call, "remote_end"));
      }
      return undefined;
    },
  );
}
