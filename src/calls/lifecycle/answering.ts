import { toId } from "../../core/recordFields";
import { toText } from "../../core/toText";
import type { DmCallOffer } from "../dmCallOffer";
import { normalizeDmCallType } from "../dmCallState";
import type { DmCallType } from "../dmCallState";
import type { CallBase } from "./callBase";
import { tellFailure } from "./callFailure";
import { sayAnswered, sayDeclined } from "./callLine";
import { enterCall, openByCallButton } from "./enterCall";
import { closeCall } from "./ending";

interface AnswerOptions {
  /** From the button that the user pressed. Without it, he answers with what the caller began the call with. */
  readonly type?: DmCallType | null;
  /** The user's running call goes on in this dialog. He has pressed nothing, so nothing of his is opened. */
  readonly isMove?: boolean;
}

/** Answers a call that rings, or joins one that runs. */
export async function acceptIncomingCall(
  call: CallBase,
  given?: DmCallOffer | null,
  { type: ownType, isMove = false }: AnswerOptions = {},
): Promise<void> {
  const { store, dependencies, report } = call;
  const { incomingOffer, callState } = store.getState();
  const offer = given ?? incomingOffer;
  if (!offer) return;
  const dialogId = toId(offer.dialogId);
  if (dialogId === null) {
    const meta = { reason: "invalid_dialog_id", rawDialogId: offer.dialogId };
    report("incoming_accept_failed", { level: "warn", meta });
    closeCall(call, "incoming_invalid_dialog");
    return;
  }
  const isHere = callState.dialogId === dialogId;
  // The second press of a double one: the call is answered already.
  if (isHere && callState.status !== "incoming") return;
  if (!isHere) closeCall(call);
  const offered = normalizeDmCallType(ownType ?? offer.callType);
  // Who answers somebody's screen does not show his own.
  const type = isHere && !ownType && offered === "screen" ? "audio" : offered;
  if (!isMove) openByCallButton(call, type);
  call.begin({
    status: "connected",
    type,
    fromUserId: offer.fromUserId,
    dialogId,
    callId: toText(offer.callId) || (isHere ? callState.callId : null),
  });
  const isMine = call.holdCall();
  const now = dependencies.clock.now();
  Object.assign(call.current(), { connectedAt: now, talkEndedAt: now });
  store.setState({ incomingOffer: null });
  sayAnswered(call);
  report("incoming_accept_requested");
  try {
    if (await enterCall(call, { isMove })) report("incoming_accept_succeeded");
  } catch (error) {
    if (!isMine()) return;
    const { callState: failed } = store.getState();
    report("incoming_accept_failed", { error });
    closeCall(call, "incoming_accept_failed");
    const text = "Не удалось подключиться к звонку.";
    tellFailure(dependencies, { error, callState: failed, text });
  }
}

export function rejectIncomingCall(call: CallBase): void {
  if (call.store.getState().callState.status !== "incoming") return;
  call.report("incoming_rejected_local", { meta: { reason: "rejected" } });
  sayDeclined(call);
  closeCall(call, "incoming_rejected_local");
}
