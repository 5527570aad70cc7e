/*
 * Builds the store of the one call and ties to it the parts that place, answer, follow and end
 * calls. They all share one CallBase, made while the store is being created, and find the present
 * state through it. Creating the call follows nothing yet: start attaches the followers, and the
 * function it returns hangs up and then closes the base.
 */
import { createStore } from "zustand";
import { getDirectDialogPeer } from "../core/dialogs/dialogPeople";
import { onForceDmCallClose } from "../voice/forceDmCallClose";
import { NO_CALL } from "./dmCallStore";
import type { DmCallStore } from "./dmCallStore";
import { acceptIncomingCall, rejectIncomingCall } from "./lifecycle/answering";
import { callBase } from "./lifecycle/callBase";
import type { CallBase, CallDependencies } from "./lifecycle/callBase";
import { followCallDialog } from "./lifecycle/callDialog";
import { followJoins } from "./lifecycle/callLine";
import { followCompany } from "./lifecycle/company";
import { callControls } from "./lifecycle/controls";
import { closeCall } from "./lifecycle/ending";
import { followInvitations } from "./lifecycle/invitations";
import { followMissedNews } from "./lifecycle/missedNews";
import { startOutgoingCall } from "./lifecycle/placing";
import { publishCall } from "./lifecycle/publishCall";
import { followNotices } from "./lifecycle/remoteEvents";
import { followSessionNews } from "./lifecycle/sessionNews";
import { followSessionReports } from "./lifecycle/sessionReports";
import { followDesktopPrompt } from "./ringing/desktopPrompt";
import { followRinging } from "./ringing/ringing";

/** The client's one call, from the first ring to the end, and then the next one. */
export interface DmCall extends Pick<CallBase, "store" | "media" | "session"> {
  /** Rings and can be called until the result is called, which hangs up. */
  readonly start: () => () => void;
}

export function createDmCall(dependencies: CallDependencies): DmCall {
  // Assigned in the initializer below, which zustand runs synchronously inside createStore, so it
  // is set before the returned object reads call.media.
  let call!: CallBase;
  const store: DmCallStore = createStore((_set, _get, api) => {
    call = callBase(api, dependencies);
    return {
      ...NO_CALL,
      ...callControls(call),
      startOutgoingCall: (...request) => startOutgoingCall(call, ...request),
      acceptIncomingCall: (offer) => acceptIncomingCall(call, offer),
      rejectIncomingCall: () => rejectIncomingCall(call),
      endCall: () => closeCall(call),
      endCallWith(userId) {
        const { callState, dialog } = api.getState();
        // The id must be that of the dialog's direct peer. In a dialog with 2, endCallWith(3)
        // leaves the call alone.
        if (getDirectDialogPeer(dialog, call.ownId())?.id !== userId) return;
        // A call that still rings is declined, so that the service hears a reject.
        if (callState.status === "incoming") rejectIncomingCall(call);
        else closeCall(call);
      },
    };
  });

  return {
    store,
    media: call.media,
    session: call.session,
    start() {
      followJoins(call);
      followSessionNews(call);
      followSessionReports(call);
      followInvitations(call);
      followNotices(call);
      followCompany(call);
      followMissedNews(call);
      followCallDialog(call);
      followRinging(call);
      followDesktopPrompt(call);
      publishCall(call);
      giveWayToRooms(call);
      // What onLeaving returns is handed to onClose, as with the subscription in giveWayToRooms.
      call.onClose(dependencies.onLeaving(() => closeCall(call)));
      return () => {
        // Hanging up comes first, while the base that the ending works with is still open.
        closeCall(call);
        call.close();
      };
    },
  };
}

/** Whoever goes into a guild's voice room hangs up; a call that only rings goes on ringing. */
function giveWayToRooms(call: CallBase): void {
  call.onClose(
    onForceDmCallClose((details) => {
      if (call.store.getState().callState.status === "incoming") return;
      closeCall(call, "guild_voice_join", { details: { ...details } });
    }),
  );
}
