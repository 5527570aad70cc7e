import type { CallBase } from "./callBase";
import { tellElsewhere } from "./tellOfCall";

export const MISSED_CALL_WAITING_WARNING =
  "Пользователь не ответил. Он может подключиться, пока вы находитесь в голосовой комнате.";

export interface Connecting {
  /** Somebody has come into the call that the user placed: it does not ring any more. */
  readonly connect: (callId?: string | null) => void;
  /** Nobody has answered. The caller stays, and others can still join him. */
  readonly waitOn: () => void;
}

export function connecting({ store, dependencies, current, change, report }: CallBase): Connecting {
  function connect(callId: string | null = null): void {
    const { callState } = store.getState();
    if (callState.status !== "outgoing") return;
    const now = dependencies.clock.now();
    Object.assign(current(), { connectedAt: now, talkEndedAt: now });
    change({ status: "connected", callId: callId ?? callState.callId });
    report("call_connected");
  }

  return {
    connect,
    waitOn() {
      store.setState({ callWarning: MISSED_CALL_WAITING_WARNING });
      tellElsewhere({ store, dependencies }, MISSED_CALL_WAITING_WARNING);
      connect();
    },
  };
}
