import { toId } from "../../core/recordFields";
import type { CallOwner } from "../../voice/callHud";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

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
  return Boolean(facts.connected) && isWanted(facts);
}

export function shouldRefreshVoicePermissions(facts: SessionFacts): boolean {
  return toId(facts.channelId) !== null && shouldApplyVoicePermissionsToActiveSession(facts);
}

/** Never over a call, and never after the member has left. */
export function mayJoinUnasked(facts: SessionFacts): boolean {
  return isWanted(facts) && (facts.activeSessionOwner ?? "guild") === "guild";
}

function isWanted({ voiceLeft, manualLeave }: SessionFacts): boolean {
  return !voiceLeft && !manualLeave;
}
