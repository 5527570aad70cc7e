import { toId } from "../core/recordFields";
import type { Id } from "../core/records";
import { toText } from "../core/toText";

/**
 * Idle; a call rings here ("incoming"); the user has placed one and nobody has answered yet ("outgoing"); or
 * it is answered, and this client is in its voice room or on the way there ("connected").
 */
export type DmCallStatus = "idle" | "incoming" | "outgoing" | "connected";
export type DmCallType = "audio" | "video" | "screen";

/** Where the one call of the client stands. */
export interface DmCallState {
  readonly status: DmCallStatus;
  /** Null exactly while idle. */
  readonly type: DmCallType | null;
  /** Who placed the call. */
  readonly fromUserId: Id | null;
  readonly callId: string | null;
  readonly dialogId: Id | null;
}

export const DEFAULT_DM_CALL_STATE: DmCallState = Object.freeze({
  status: "idle",
  type: null,
  fromUserId: null,
  callId: null,
  dialogId: null,
});

export function normalizeDmCallType(value: unknown): DmCallType {
  return value === "video" || value === "screen" ? value : "audio";
}

/** The record with some changes, as they may come from the service. The same one when nothing changes. */
export function normalizeDmCallState(
  current: DmCallState,
  changes: { readonly [Field in keyof DmCallState]?: unknown } & { status?: DmCallStatus },
): DmCallState {
  const next = { ...current, ...changes };
  if (next.status === "idle") return DEFAULT_DM_CALL_STATE;
  const state: DmCallState = {
    status: next.status,
    type: normalizeDmCallType(next.type),
    fromUserId: toId(next.fromUserId),
    callId: toText(next.callId) || null,
    dialogId: toId(next.dialogId),
  };
  return isEqualCallState(state, current) ? current : state;
}

function isEqualCallState(left: DmCallState, right: DmCallState): boolean {
  return (Object.keys(left) as (keyof DmCallState)[]).every(
    (field) => left[field] === right[field],
  );
}
