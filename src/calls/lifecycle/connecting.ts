import type { CallBase } from "./callBase";
import { tellElsewhere } from "./tellOfCall";

export const MISSED_CALL_WAITING_WARNING =
  "Пользователь не ответил. Он может подключиться, пока вы находитесь в голосовой комнате.";

/** Somebody has come into the call that the user placed: it does not ring any more. */
export function connect(
  { store, dependencies, current, change, report }: CallBase,
  callId: string | null = null,
): void {
  const { callState } = store.getState();
  if (callState.status !== "outgoing") return;
  const now = dependencies.clock.now();
  Object.assign(current(), { connectedAt: now, talkEndedAt: now });
  change({ status: "connected", callId: callId ?? callState.callId });
  report("call_connected");
}

/** Nobody has answered. The caller stays, and others can still join him. */
export function waitOn(call: CallBase): void {
  call.store.setState({ callWarning: MISSED_CALL_WAITING_WARNING });
  tellElsewhere(call, MISSED_CALL_WAITING_WARNING);
  connect(call);
}
