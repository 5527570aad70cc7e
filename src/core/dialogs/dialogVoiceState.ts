import { normalizeVoiceUserIds, toId } from "../recordFields";
import type { Id } from "../records";

/** Who is in a dialog's call. */
export interface DialogVoiceState {
  userIds: readonly Id[];
  /** Null without a call. */
  callId: string | null;
}

/** What `dm:<id>:voice.users` tells of this dialog; null when it speaks of another one. */
export function dialogVoiceStateOf(dialogId: Id, payload: unknown): DialogVoiceState | null {
  if (typeof payload !== "object" || payload === null) return null;
  const event = payload as { dialogId?: unknown; userIds?: unknown; callId?: unknown };
  if (toId(event.dialogId) !== dialogId) return null;
  const { callId } = event;
  return {
    userIds: normalizeVoiceUserIds(event.userIds),
    callId: typeof callId === "string" || typeof callId === "number" ? String(callId) : null,
  };
}
