import type { CallBase } from "./callBase";

/** Says something about the call to the others, over the connection that serves it now. */
export function sayOfCall(
  { store, session, dependencies }: CallBase,
  event: "accept" | "reject" | "end",
  more: Record<string, unknown> = {},
): void {
  const { dialogId, callId } = store.getState().callState;
  const { room } = session.getState() ?? {};
  const voiceSessionId = room?.session.voiceSessionId;
  const payload = {
    dialogId,
    ...(callId && { callId }),
    ...(event === "end" && voiceSessionId && { voiceSessionId }),
    ...more,
  };
  // Outside the voice room the gateway has to do. It holds back what is said until it is connected.
  if (voiceSessionId) room!.signalling.emitVoiceEvent(event, payload);
  else dependencies.gateway.emit(`dm.voice.${event}`, payload);
}

/** The user has answered: the caller learns it now, or as soon as the user is in the voice room. */
export function sayAnswered(call: CallBase): void {
  const isIn = Boolean(call.session.getState()?.room.session.voiceSessionId);
  call.current().isAnswerDue = !isIn;
  if (isIn) sayOfCall(call, "accept");
}

/** The user does not come, and the same call rings here no more. */
export function sayDeclined(call: CallBase): void {
  const { callId } = call.store.getState().callState;
  if (callId) call.declinedCallIds.add(callId);
  sayOfCall(call, "reject", { reason: "rejected" });
}

/** Says what had to wait for the voice room. */
export function followJoins(call: CallBase): void {
  const { store, dependencies, onSessionEvent, onClose } = call;
  onClose(
    onSessionEvent(({ type }) => {
      const current = call.current();
      if (type === "ready") current.hasStood = true;
      if (type !== "joined") return;
      if (current.isAnswerDue) sayAnswered(call);
      // While the caller's line was away, the service may have ended the ringing, so he invites the others again.
      // Those for whom it rings on take no notice of the second invitation.
      const isBack = current.hasJoined && store.getState().callState.status === "outgoing";
      if (isBack) dependencies.gateway.emit("dm.voice.invite", current.invitation);
      current.hasJoined = true;
    }),
  );
}
