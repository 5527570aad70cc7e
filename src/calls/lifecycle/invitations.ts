import { isRefused } from "../../core/api/refusal";
import { afterRealTime } from "../../core/clock";
import { INCOMING_RING_TIMEOUT_MS } from "../../core/dialogs/callTimes";
import { listenTo } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import { toText } from "../../core/toText";
import type { DmCallOffer } from "../dmCallOffer";
import type { DmCallState } from "../dmCallState";
import { normalizeDmCallType } from "../dmCallState";
import { acceptIncomingCall } from "./answering";
import type { CallBase } from "./callBase";
import { sayAnswered, sayOfCall } from "./callLine";
import { connect } from "./connecting";
import { closeCall } from "./ending";

type InviteStep =
  | "ring"
  /** The call in which the user talks goes on in another dialog, and he goes with it. */
  | "follow"
  /** The user is just calling the one who calls him: the two calls become one. */
  | "meet"
  | "busy"
  | "ignore";

function inviteStep(
  { status, dialogId, callId }: DmCallState,
  offer: Pick<DmCallOffer, "dialogId" | "callId" | "upgradeFromDialogId">,
): InviteStep {
  if (status === "idle") return "ring";
  if (status === "connected" && offer.upgradeFromDialogId === dialogId) return "follow";
  if (offer.dialogId !== dialogId) return "busy";
  if (status === "outgoing") return "meet";
  // The service may repeat an invitation that rings here already.
  return status === "incoming" && offer.callId !== callId ? "ring" : "ignore";
}

/** Rings when somebody calls. */
export function followInvitations(call: CallBase): void {
  const { store, dependencies, report } = call;

  function onInvite(event?: Partial<DmCallOffer> & { userId?: unknown }): void {
    const dialogId = toId(event?.dialogId);
    const fromUserId = toId(event?.fromUserId ?? event?.userId);
    if (dialogId === null || fromUserId === null || fromUserId === call.ownId()) return;
    const offer: DmCallOffer = {
      ...event,
      dialogId,
      fromUserId,
      callId: toText(event?.callId) || null,
      callType: normalizeDmCallType(event?.callType),
      upgradeFromDialogId: toId(event?.upgradeFromDialogId),
    };
    const { callId } = offer;
    const { callState } = store.getState();
    const about = { dialogId, callId };
    report("incoming_invite_received", {
      meta: { ...about, fromUserId, callType: offer.callType },
    });
    if (callId && call.declinedCallIds.has(callId)) {
      // The caller invites again because he did not hear the refusal: his line was away.
      dependencies.gateway.emit("dm.voice.reject", { ...about, reason: "rejected" });
      return;
    }
    switch (inviteStep(callState, offer)) {
      case "ring":
        closeCall(call, "incoming_switch_call");
        void ring(offer);
        break;
      case "follow":
        closeCall(call, "incoming_switch_call", {
          details: { fromDialogId: callState.dialogId, toDialogId: dialogId },
          isMove: true,
        });
        void acceptIncomingCall(call, offer, { type: callState.type, isMove: true });
        break;
      case "meet":
        connect(call, callId);
        sayAnswered(call);
        break;
      case "busy":
        report("incoming_invite_ignored_busy", { meta: about });
        break;
      case "ignore":
    }
  }

  async function ring(offer: DmCallOffer): Promise<void> {
    const { dialogId, fromUserId, callId = null } = offer;
    const type = normalizeDmCallType(offer.callType);
    call.begin({ status: "incoming", type, fromUserId, dialogId, callId });
    const isMine = call.holdCall();
    const isRinging = (): boolean => isMine() && store.getState().callState.status === "incoming";
    store.setState({ incomingOffer: offer });
    const endAt = dependencies.clock.now() + INCOMING_RING_TIMEOUT_MS;
    afterRealTime(dependencies.clock, INCOMING_RING_TIMEOUT_MS, () => {
      if (!isRinging()) return;
      // He was called then, and not when the machine woke up.
      call.current().talkEndedAt = endAt;
      closeCall(call, "incoming_unheard");
    });
    // Loaded while it rings, so that nobody waits for it after he has answered.
    call.openSession().catch(() => {
      // Answering tries it again, and says why it failed.
    });

    try {
      const dialog = await dependencies.getDialog(dialogId, { force: true });
      const fromUser = offer.fromUser ?? (await dependencies.getUser(fromUserId).catch(() => null));
      if (!isRinging()) return;
      store.setState({ dialog, incomingOffer: { ...offer, fromUser } });
    } catch (error) {
      // Only a refusal means that the dialog is closed to the user. After a lost request it rings on.
      if (!isRinging() || !isRefused(error)) return;
      report("incoming_invite_rejected_forbidden");
      sayOfCall(call, "reject", { reason: "forbidden" });
      closeCall(call, "incoming_forbidden");
    }
  }

  call.onClose(listenTo(dependencies.gateway, { "dm.voice.invite": onInvite }));
}
