import { toId } from "../../core/recordFields";
import { openByPress } from "../../voice/session/ownWishes";
import { normalizeDmCallType } from "../dmCallState";
import type { DmCallOperations } from "../dmCallStore";
import type { CallBase } from "./callBase";
import { tellFailure } from "./callFailure";
import type { CallLine } from "./callLine";
import type { Connecting } from "./connecting";
import { enterCall } from "./enterCall";
import type { ClosePeer } from "./ending";
import { generateCallId } from "./generateCallId";

/** From when the caller himself can be heard. Others may still join him later. */
export const OUTGOING_RING_TIMEOUT_MS = 60_000;

/** Calls the members of a dialog. */
export function placing(
  call: CallBase,
  line: CallLine,
  closePeer: ClosePeer,
  {
    acceptIncomingCall,
    waitOn,
  }: Pick<DmCallOperations, "acceptIncomingCall"> & Pick<Connecting, "waitOn">,
): DmCallOperations["startOutgoingCall"] {
  const { store, dependencies, report } = call;

  return async (requestedType, dialogId, { upgradeFromDialogId } = {}) => {
    const { callState } = store.getState();
    const type = normalizeDmCallType(requestedType);
    if (toId(dialogId) === null) {
      report("outgoing_start_skipped", { meta: { requestedType, reason: "missing_dialog_id" } });
      return;
    }
    if (callState.dialogId === dialogId) {
      // A second press, or two people who call each other.
      if (callState.status !== "incoming") return;
      report("outgoing_redirected_to_accept");
      await acceptIncomingCall();
      return;
    }
    const movesFrom =
      callState.status === "connected" && callState.dialogId === upgradeFromDialogId;
    closePeer("local", { isMove: movesFrom });

    if (!movesFrom) openByPress(call.media, "microphone");
    const callId = generateCallId();
    call.begin({ status: "outgoing", type, fromUserId: call.ownId(), dialogId, callId });
    const isMine = call.holdCall();
    report("outgoing_start_requested", { meta: { isUpgrade: movesFrom } });
    const invitation = {
      dialogId,
      callType: type,
      callId,
      ...(upgradeFromDialogId && { upgradeFromDialogId }),
    };
    try {
      if (!(await enterCall(call, line, () => line.invite(invitation)))) return;
      report("outgoing_start_succeeded");
      ringFor(isMine);
    } catch (error) {
      if (!isMine()) return;
      report("outgoing_start_failed", { error });
      closePeer("start_failed", { details: { source: "startOutgoingCall" } });
      tellFailure(dependencies, { error, dialogId, text: "Не удалось начать звонок." });
    }
  };

  function ringFor(isMine: () => boolean): void {
    dependencies.clock.after(OUTGOING_RING_TIMEOUT_MS, () => {
      if (!isMine() || store.getState().callState.status !== "outgoing") return;
      line.tell("reject", { reason: "ring_expired" });
      report("outgoing_timeout");
      waitOn();
    });
  }
}
