import { OUTGOING_RING_TIMEOUT_MS } from "../../core/dialogs/callTimes";
import { toId } from "../../core/recordFields";
import { normalizeDmCallType } from "../dmCallState";
import type { DmCallOperations } from "../dmCallStore";
import type { Answers } from "./answering";
import type { CallBase } from "./callBase";
import { tellFailure } from "./callFailure";
import type { CallLine } from "./callLine";
import type { Connecting } from "./connecting";
import { enterCall, openByCallButton } from "./enterCall";
import type { ClosePeer } from "./ending";
import { generateCallId } from "./generateCallId";

/** Calls the members of a dialog. */
export function placing(
  call: CallBase,
  line: CallLine,
  closePeer: ClosePeer,
  { acceptIncomingCall, waitOn }: Pick<Answers, "acceptIncomingCall"> & Pick<Connecting, "waitOn">,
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
      // Either a second press, or this dialog's call rings here, and calling back answers it.
      if (callState.status !== "incoming") return;
      report("outgoing_redirected_to_accept");
      await acceptIncomingCall(null, { type });
      return;
    }
    const isMove = Boolean(upgradeFromDialogId);
    const isRunning =
      callState.status === "connected" && callState.dialogId === upgradeFromDialogId;
    if (isMove && !isRunning) {
      // The call ended while the group for it was being made.
      report("outgoing_start_skipped", { meta: { requestedType, reason: "call_ended" } });
      return;
    }
    closePeer("local", { isMove });

    if (!isMove) openByCallButton(call, type);
    const callId = generateCallId();
    const callType = isMove ? callState.type : type;
    call.begin({ status: "outgoing", type: callType, fromUserId: call.ownId(), dialogId, callId });
    const isMine = call.holdCall();
    report("outgoing_start_requested", { meta: { isUpgrade: isMove } });
    const invitation = {
      dialogId,
      callType,
      callId,
      ...(upgradeFromDialogId && { upgradeFromDialogId }),
    };
    try {
      const beforeJoin = (): void => line.invite(invitation);
      if (!(await enterCall(call, line, { isMove, beforeJoin }))) return;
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
