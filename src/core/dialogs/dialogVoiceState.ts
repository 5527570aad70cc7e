import { toId, toIds } from "../recordFields";
import type { Id, IdReference } from "../records";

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

/** The people in a voice room, each once. */
export function normalizeVoiceUserIds(list: unknown): Id[] {
  return [...new Set(toIds(list as IdReference[] | null))];
}
