import type { Id } from "../core/records";

export type DmCallStatus = "idle" | "incoming" | "outgoing" | "connected";
export type DmCallType = "audio" | "video" | "screen";

/** Where the one call of the client stands. */
export interface DmCallState {
  status: DmCallStatus;
  /** Null exactly while idle. */
  type: DmCallType | null;
  fromUserId: Id | null;
  callId: string | null;
  dialogId: Id | null;
}

export const DEFAULT_DM_CALL_STATE: Readonly<DmCallState> = Object.freeze({
  status: "idle",
  type: null,
  fromUserId: null,
  callId: null,
  dialogId: null,
});
