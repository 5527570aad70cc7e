/*
 * Turns the room's state and the guild's member list into the entries that the view shows.
 * participantEntries settles who appears and in which order, and entryOf gathers the facts about
 * each one before participantEntry adds the rest from the state and the room's media. Nothing is
 * stored here: the same facts give the same people in the same order.
 */
import { initialsOf } from "../../core/api/textLimits";
import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import type { GuildMember, Id, UserSummary } from "../../core/records";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import { participantEntry } from "../../voice/stage/participantEntry";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import type { GuildRoomState } from "../room/guildRoomState";

export interface RoomFacts {
  readonly state: GuildRoomState;
  readonly ownId: Id | null;
  /** The user has left, and the room shows who was there. */
  readonly hasLeft: boolean;
  readonly memberMap: ReadonlyMap<Id, UserSummary>;
  readonly room: Pick<VoiceRoom, "producers" | "remoteMedia">;
}

/**
 * Members whose user has no usable id are left out. Should an id come twice, the later member
 * wins.
 */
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
  // After leaving, the user's own id may still be in the list, so it is taken out here.
  const present = state.users.filter((id) => !hasLeft || id !== ownId);
  const isHere = state.connected && !hasLeft && ownId !== null;
  const called = [...state.pendingInvites.values()].map(({ userId }) => userId);
  // The set drops repeats and keeps first places. With users [1, 2], own id 1 and a call to 3 it
  // gives [1, 2, 3]; after leaving, [2, 3]. If the list doesn't name the user yet, he follows
  // those present.
  const ids = new Set([...present, ...(isHere ? [ownId] : []), ...called]);
  return [...ids].map((id) => entryOf(id, facts));
}

function entryOf(id: Id, { state, ownId, memberMap, room }: RoomFacts): ParticipantEntry {
  const isLocal = id === ownId;
  const user = memberMap.get(id);
  const name = user ? formatDisplayName(user) : `User ${id}`;
  // A call stops ringing once its member is in the room, even while the invite is still pending.
  // The user's own screen is judged by screenOn; for others either the announced voice state or a
  // received screen video is enough.
  return participantEntry(
    {
      id,
      isLocal,
      isRinging: isCalled(id, state) && !state.users.includes(id),
      name,
      // Of his own name: a guild's tag in front of it is everybody's.
      initials: initialsOf(user?.username || name, 2),
      isScreenStream: isLocal
        ? state.screenOn
        : Boolean(state.voiceStates.get(id)?.stream) || state.remoteScreenVideoUserIds.includes(id),
      user,
    },
    state,
    room,
  );
}

function isCalled(id: Id, { pendingInvites }: GuildRoomState): boolean {
  return [...pendingInvites.values()].some(({ userId }) => userId === id);
}
