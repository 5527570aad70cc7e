import { initialsOf } from "../../core/api/textLimits";
import { resolveMediaUrl } from "../../core/people/mediaUrl";
import { formatDisplayName } from "../../core/people/userTag";
import { toId, userImageOf } from "../../core/recordFields";
import type { GuildMember, Id, UserSummary } from "../../core/records";
import { screenBadgeOf } from "../../voice/pictures/screenBadge";
import type { RemoteProducer } from "../../voice/session/people/remoteMedia";
import { isOutputMuted } from "../../voice/session/roomState";
import type { VoiceMemberState } from "../../voice/session/roomState";
import { isMicrophoneOff } from "../../voice/session/ownMicrophone";
import type { GuildRoomState } from "../room/guildRoomState";

/** One member as the room shows him. Who speaks is told apart: it changes with every word. */
export interface ParticipantEntry {
  readonly id: Id;
  readonly isLocal: boolean;
  /** What is seen of him. */
  readonly stream: MediaStream | null;
  readonly state: VoiceMemberState | null;
  /** He is being called, and not here yet. */
  readonly isRinging: boolean;
  readonly name: string;
  /** Two letters of his own name: a guild's tag in front of it is everybody's. */
  readonly initials: string;
  readonly avatarUrl: string;
  readonly hasVideo: boolean;
  readonly isScreenStream: boolean;
  /** On the picture of a screen: its quality. */
  readonly screenBadge: string | null;
}

export interface RoomFacts {
  readonly state: GuildRoomState;
  readonly ownId: Id | null;
  /** The user has left, and the room shows who was there. */
  readonly hasLeft: boolean;
  readonly memberMap: ReadonlyMap<Id, UserSummary>;
  /** The user's own picture. */
  readonly localStream: MediaStream;
  /** What the others publish, in the order in which it was announced. */
  readonly producers: readonly RemoteProducer[];
}

export function membersById(members: readonly GuildMember[]): ReadonlyMap<Id, UserSummary> {
  return new Map(
    members.flatMap(({ user }) => {
      const id = toId(user?.id);
      return id === null ? [] : [[id, user] as const];
    }),
  );
}

/** Everybody to be shown: who is in the room, the user himself, and who is being called. */
export function participantEntries(facts: RoomFacts): ParticipantEntry[] {
  const { state, ownId, hasLeft } = facts;
  const present = state.users.filter((id) => !hasLeft || id !== ownId);
  const isHere = state.connected && !hasLeft && ownId !== null;
  const called = [...state.pendingInvites.values()].map(({ userId }) => userId);
  const ids = new Set([...present, ...(isHere ? [ownId] : []), ...called]);
  return [...ids].map((id) => entryOf(id, facts));
}

function entryOf(id: Id, facts: RoomFacts): ParticipantEntry {
  const { state, memberMap } = facts;
  const isLocal = id === facts.ownId;
  const stream = isLocal
    ? facts.localStream
    : (state.remotePictures.find(({ userId }) => userId === id)?.stream ?? null);
  const voiceState = state.voiceStates.get(id) ?? null;
  const isScreenStream = isLocal
    ? state.screenOn
    : Boolean(voiceState?.stream) || state.remoteScreenVideoUserIds.includes(id);
  const user = memberMap.get(id);
  const name = user ? formatDisplayName(user) : `User ${id}`;
  return {
    id,
    isLocal,
    stream,
    state: voiceState,
    isRinging: isCalled(id, state) && !state.users.includes(id),
    name,
    initials: initialsOf(user?.username || name, 2),
    avatarUrl: user ? resolveMediaUrl(userImageOf(user)) : "",
    hasVideo: (stream?.getVideoTracks().length ?? 0) > 0,
    isScreenStream,
    screenBadge: isScreenStream
      ? screenBadgeOf(id, { isLocal, settings: state.settings, producers: facts.producers })
      : null,
  };
}

function isCalled(id: Id, { pendingInvites }: GuildRoomState): boolean {
  return [...pendingInvites.values()].some(({ userId }) => userId === id);
}

export interface StatusMarks {
  readonly isMuted: boolean;
  /** He hears nothing. */
  readonly isDeafened: boolean;
  readonly isCameraOn: boolean;
}

export function statusMarksOf(
  { isLocal, state: voiceState }: ParticipantEntry,
  state: GuildRoomState,
): StatusMarks {
  if (isLocal) {
    return {
      isMuted: isMicrophoneOff(state),
      isDeafened: isOutputMuted(state),
      isCameraOn: state.cameraOn,
    };
  }
  return {
    isMuted: Boolean(voiceState?.muted),
    isDeafened: Boolean(voiceState?.deafened || voiceState?.outputMuted),
    isCameraOn: Boolean(voiceState?.video),
  };
}
