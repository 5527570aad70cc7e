import { toText } from "../../../core/toText";

/** Null for anything that names no session. */
export function normalizeVoiceSessionId(value: unknown): string | null {
  return value ? toText(value).trim() || null : null;
}

/** Whether an event is for another session than the one in hand. */
export function hasVoiceSessionMismatch({
  activeVoiceSessionId = null,
  payloadVoiceSessionId = null,
  requirePayload = false,
}: {
  activeVoiceSessionId?: unknown;
  payloadVoiceSessionId?: unknown;
  /** An event that names no session counts as another one's. */
  requirePayload?: boolean;
}): boolean {
  const activeId = normalizeVoiceSessionId(activeVoiceSessionId);
  const payloadId = normalizeVoiceSessionId(payloadVoiceSessionId);
  if (activeId === null) {
    return false;
  }
  return payloadId === null ? requirePayload : payloadId !== activeId;
}
