import type { DmCallState, DmCallType } from "../../../calls/dmCallState";
import type { DialogVoiceState } from "../../../core/dialogs/dialogVoiceState";
import type { Id } from "../../../core/records";
import type { DmCallOffer } from "../../../calls/dmCallOffer";

export interface CallFacts {
  dialogId: Id;
  userId: Id | null;
  callState: Pick<DmCallState, "status" | "dialogId">;
  /** Who is in the dialog's call, as the service tells it. */
  voice: DialogVoiceState | undefined;
}

/** The user is in this dialog's call, places it, or hears it ring. */
export function isDialogCallActive({ callState, dialogId }: CallFacts): boolean {
  return callState.status !== "idle" && callState.dialogId === dialogId;
}

/** A call of the others, which the user can join. */
export function joinableCall(facts: CallFacts): { callId: string; userIds: readonly Id[] } | null {
  const { voice, userId } = facts;
  const userIds = voice?.userIds.filter((id) => id !== userId) ?? [];
  if (!voice?.callId || userIds.length === 0 || isDialogCallActive(facts)) return null;
  return { callId: voice.callId, userIds };
}

type CallStep = { step: "join"; offer: DmCallOffer } | { step: "switch" | "call" };

/** What a press on one of the dialog's call buttons does. */
export function callStep(facts: CallFacts, callType: DmCallType): CallStep {
  const { dialogId, callState } = facts;
  const running = joinableCall(facts);
  if (running) {
    const { callId, userIds } = running;
    return { step: "join", offer: { dialogId, callId, callType, fromUserId: userIds[0]! } };
  }
  // Whoever calls back while it rings here answers.
  const isOn = isDialogCallActive(facts) && callState.status !== "incoming";
  return { step: isOn ? "switch" : "call" };
}
