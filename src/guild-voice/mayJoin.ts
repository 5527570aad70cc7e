import { toId } from "../core/recordFields";
import type { CallOwner } from "../voice/callHud";
import type { GuildVoiceRoom } from "./room/guildVoiceRoom";

// Whether somebody comes into a voice room: by showing its channel, and without any press of his.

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

/** What decides whether the room may join, or apply new rights, without a press of the user. */
interface SessionFacts {
  channelId?: unknown;
  connected?: boolean;
  /** The member left, and the room shows it. */
  voiceLeft?: boolean;
  /** The member left, or was made to. */
  manualLeave?: boolean;
  joinInFlight?: boolean;
  /** The member reads that he is not in the room: only his press joins again. */
  failed?: boolean;
  /** Whose record the taskbar shows: the room's own, or a call's. */
  activeSessionOwner?: CallOwner | null;
}

export function sessionFacts({ state, session, dependencies }: GuildVoiceRoom): SessionFacts {
  const { roomId, connected, failed } = state.getState();
  return {
    channelId: roomId,
    connected,
    voiceLeft: dependencies.voice.getState().voiceLeft,
    manualLeave: session.manualLeave,
    joinInFlight: session.joining !== null,
    failed,
    activeSessionOwner: dependencies.callUi.getState().hud?.owner,
  };
}

export function shouldAutoStartVoice(facts: SessionFacts): boolean {
  return (
    toId(facts.channelId) !== null &&
    mayJoinUnasked(facts) &&
    !facts.connected &&
    !facts.joinInFlight &&
    !facts.failed
  );
}

export function shouldApplyVoicePermissionsToActiveSession(facts: SessionFacts): boolean {
  return Boolean(facts.connected) && !hasLeft(facts);
}

export function shouldRefreshVoicePermissions(facts: SessionFacts): boolean {
  return toId(facts.channelId) !== null && shouldApplyVoicePermissionsToActiveSession(facts);
}

/** Never over a call, and never after the member has left. */
export function mayJoinUnasked(facts: SessionFacts): boolean {
  return !hasLeft(facts) && (facts.activeSessionOwner ?? "guild") === "guild";
}

/** He has left, or was made to. */
export function hasLeft({ voiceLeft, manualLeave }: SessionFacts): boolean {
  return Boolean(voiceLeft || manualLeave);
}
