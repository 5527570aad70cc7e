/*
 * Works out the list of people a call shows, from the call's state, the media state and the
 * signed-in user. Ids are gathered first, from those present and those still ringing, and each one
 * is then turned into an entry. It keeps no state, so the same facts give the same people in the
 * same order.
 */
import { initialsOf } from "../../core/api/textLimits";
import { getDialogParticipants } from "../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import type { Id, UserSummary } from "../../core/records";
import type { RoomState } from "../../voice/session/roomState";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import { participantEntry } from "../../voice/stage/participantEntry";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import type { DmCallFacts } from "../dmCallStore";

export interface PeopleFacts {
  readonly call: Pick<DmCallFacts, "callState" | "dialog" | "declinedIds" | "incomingOffer">;
  readonly media: RoomState;
  readonly user: UserSummary | null;
  /** Undefined until the first call has loaded it. */
  readonly room: VoiceRoom | undefined;
}

/** The user, whoever is in the call with him, and whoever is not there yet. */
export function callPeople(facts: PeopleFacts): ParticipantEntry[] {
  const { user, media } = facts;
  // The user comes first, then the room's users, then the owners of streams, who may not be among
  // the users.
  const present = [user?.id, ...media.users, ...media.remoteStreams.map(({ userId }) => userId)];
  // The set drops repeated ids and keeps the first place of each. When user 1 calls 2 and 3 and
  // the room has [1, 3], the order is 1, 3, 2, and only 2 rings.
  const ids = new Set([...present, ...ringingIds(facts)].map(toId));
  const here = new Set(present);
  return [...ids].flatMap((id) => (id === null ? [] : [personOf(id, !here.has(id), facts)]));
}

/** Whom the user calls, or who calls him. */
function ringingIds({ call, media }: PeopleFacts): (Id | null)[] {
  const { callState, dialog, declinedIds } = call;
  // Whoever answers sees the caller until he is in the room himself.
  const isJoining = callState.status === "connected" && !media.connected && !media.users.length;
  // After a call the user placed himself this is his own id, which is already among those present
  // and adds nobody.
  if (callState.status === "incoming" || isJoining) return [callState.fromUserId];
  if (callState.status !== "outgoing") return [];
  // The participants may include the user; he counts as present, so he does not ring.
  const called = getDialogParticipants(dialog).map(({ id }) => id);
  return called.filter((id) => !declinedIds.includes(id));
}

function personOf(id: Id, isRinging: boolean, facts: PeopleFacts): ParticipantEntry {
  const { call, media, user, room } = facts;
  const isLocal = id === user?.id;
  const known = [...getDialogParticipants(call.dialog), call.incomingOffer?.fromUser, user];
  const record = known.find((one) => toId(one?.id) === id);
  // The initials are made from this name, so the user's card says "Вы" but bears the initials of
  // his real name.
  const name = record ? formatDisplayName(record) : "Участник";
  return participantEntry(
    {
      id,
      isLocal,
      isRinging,
      name: isLocal ? "Вы" : name,
      initials: initialsOf(name),
      isScreenStream: isLocal ? media.screenOn : media.remoteScreenVideoUserIds.includes(id),
      user: record,
    },
    media,
    room,
  );
}
