/*
 * Places a call: it ends the one before, begins the new state, enters the voice room and invites
 * the others just before joining, then lets it ring for a limited time. Pressing call in a dialog
 * that rings here answers instead. With `upgradeFromDialogId` a running conversation moves to
 * another dialog and keeps its type and open devices. After each wait `isMine` tells whether this
 * call is still the current one.
 */
import { OUTGOING_RING_TIMEOUT_MS } from "../../core/dialogs/callTimes";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { uniqueId as generateCallId } from "../../core/uniqueId";
import { normalizeDmCallType } from "../dmCallState";
import type { DmCallType } from "../dmCallState";
import { acceptIncomingCall } from "./answering";
import type { CallBase } from "./callBase";
import { tellFailure } from "./callFailure";
import { sayOfCall } from "./callLine";
import { waitOn } from "./connecting";
import { enterCall, openByCallButton } from "./enterCall";
import { closeCall } from "./ending";

/** Calls the members of a dialog. */
export async function startOutgoingCall(
  call: CallBase,
  requestedType: DmCallType,
  dialogId: Id,
  { upgradeFromDialogId }: { upgradeFromDialogId?: Id | null } = {},
): Promise<void> {
  const { store, dependencies, report } = call;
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
    await acceptIncomingCall(call, null, { type });
    return;
  }
  const isMove = Boolean(upgradeFromDialogId);
  // To move from dialog 5 to 9, the user must still be connected in 5.
  const isRunning = callState.status === "connected" && callState.dialogId === upgradeFromDialogId;
  if (isMove && !isRunning) {
    // The call ended while the group for it was being made.
    report("outgoing_start_skipped", { meta: { requestedType, reason: "call_ended" } });
    return;
  }
  // Does nothing when idle. `callState` above remains the state from before, which a move still
  // needs for its type.
  closeCall(call, "local", { isMove });

  // Must follow `closeCall`, which resets the wishes and would wipe out these.
  if (!isMove) openByCallButton(call, type);
  const callId = generateCallId();
  const callType = isMove ? callState.type : type;
  call.begin({ status: "outgoing", type: callType, fromUserId: call.ownId(), dialogId, callId });
  // Only after `begin`, so that it holds the new call and not the one just closed.
  const isMine = call.holdCall();
  report("outgoing_start_requested", { meta: { isUpgrade: isMove } });
  const invitation = {
    dialogId,
    callType,
    callId,
    ...(upgradeFromDialogId && { upgradeFromDialogId }),
  };
  try {
    // Runs once the dialog is known and the gateway is ready. The invitation is kept so that it
    // can be repeated after a lost line, or withdrawn by its `callId` if the user never gets in.
    const beforeJoin = (): void => {
      call.current().invitation = invitation;
      dependencies.gateway.emit("dm.voice.invite", invitation);
    };
    // False means that the call is already over, so there is nothing left to close or tell.
    if (!(await enterCall(call, { isMove, beforeJoin }))) return;
    report("outgoing_start_succeeded");
    ringFor(call, isMine);
  } catch (error) {
    if (!isMine()) return;
    // Kept before `closeCall` resets the store, since `tellFailure` needs the failed call's state.
    const { callState: failed } = store.getState();
    report("outgoing_start_failed", { error });
    closeCall(call, "start_failed", { details: { source: "startOutgoingCall" } });
    tellFailure(dependencies, { error, callState: failed, text: "Не удалось начать звонок." });
  }
}

function ringFor(call: CallBase, isMine: () => boolean): void {
  // The timer is not cancelled when somebody answers. It checks on firing, and an answered call is
  // no longer "outgoing".
  call.dependencies.clock.after(OUTGOING_RING_TIMEOUT_MS, () => {
    if (!isMine() || call.store.getState().callState.status !== "outgoing") return;
    // Ends the ringing for the others, while `waitOn` keeps the caller in the room as connected.
    sayOfCall(call, "reject", { reason: "ring_expired" });
    call.report("outgoing_timeout");
    waitOn(call);
  });
}
