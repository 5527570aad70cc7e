/*
 * Decides which tone, if any, belongs to the present state, and follows that answer. Whatever
 * changes the mode or the call's id first stops the old tone and then starts the new one.
 */
import { OUTGOING_RING_SOUND_TIMEOUT_MS } from "../../core/dialogs/callTimes";
import type { CallBase } from "../lifecycle/callBase";

/** Lets a call be heard before it is answered; the desktop shell's own window rings by itself. */
export function followRinging({ store, dependencies, follow }: CallBase): void {
  function mode(): "incoming" | "outgoing" | null {
    const { callState, desktopCallPromptKey } = store.getState();
    const isQuiet = dependencies.session.getState().user?.status === "dnd";
    if (callState.status === "outgoing") return isQuiet ? null : "outgoing";
    // A key in the store means that the shell is asking, so the page is silent; an outgoing call
    // has no such prompt.
    const rings = callState.status === "incoming" && desktopCallPromptKey === null;
    return rings && !isQuiet ? "incoming" : null;
  }

  follow(
    () => [mode(), store.getState().callState.callId],
    (now) => {
      const ringtone = now && dependencies.createCallTone(now);
      if (!ringtone) return undefined;
      // Just the sound is limited here; the call itself goes on.
      const endLimit =
        now === "outgoing"
          ? dependencies.clock.after(OUTGOING_RING_SOUND_TIMEOUT_MS, ringtone.stop)
          : null;
      // After the limit stop is called a second time here, so a tone has to bear that.
      return () => {
        endLimit?.();
        ringtone.stop();
      };
    },
  );
}
