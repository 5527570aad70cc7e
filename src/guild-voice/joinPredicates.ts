import { toId } from "../core/recordFields";
import type { CallOwner } from "../voice/callHud";

export interface VoiceJoinFacts {
  targetChannelId: unknown;
  /** The channel that the voice room is for now. */
  currentVoiceChannelId?: unknown;
  voiceConnected?: boolean;
  isVoiceConnecting?: boolean;
  voiceLeft?: boolean;
  activeSessionOwner?: CallOwner | null;
  /** The user pressed this very channel; a link or another page's request is no such choice. */
  explicit?: boolean;
}

/** Whether showing a voice channel also asks the room to join it. */
export function shouldRequestVoiceJoin({
  targetChannelId,
  currentVoiceChannelId = null,
  voiceConnected = false,
  isVoiceConnecting = false,
  voiceLeft = false,
  activeSessionOwner = null,
  explicit = false,
}: VoiceJoinFacts): boolean {
  const target = toId(targetChannelId);
  if (target === null) {
    return false;
  }
  const current = toId(currentVoiceChannelId);
  const isInSession = voiceConnected || isVoiceConnecting;
  if (current === target && isInSession) {
    return false;
  }
  if (explicit) {
    return true;
  }
  const isInCall = Boolean(activeSessionOwner) && activeSessionOwner !== "guild";
  const isBusyElsewhere = current !== null && isInSession;
  return !isInCall && !isBusyElsewhere && !(current === target && voiceLeft);
}
