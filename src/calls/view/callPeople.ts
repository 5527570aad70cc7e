import { initialsOf } from "../../core/api/textLimits";
import { getDialogParticipants } from "../../core/dialogs/dialogPeople";
import { resolveMediaUrl } from "../../core/people/mediaUrl";
import { formatDisplayName } from "../../core/people/userTag";
import { toId, userImageOf } from "../../core/recordFields";
import type { Id, UserSummary } from "../../core/records";
import { screenBadgeOf } from "../../voice/pictures/screenBadge";
import type { RemoteProducer } from "../../voice/session/people/remoteMedia";
import type { RoomState } from "../../voice/session/roomState";
import type { DmCallFacts } from "../dmCallStore";
import { isMicrophoneOff } from "../../voice/session/ownMicrophone";

/** Somebody as the call shows him. Who speaks and who is muted is told apart: it changes more often. */
export interface CallPerson {
  readonly id: Id;
  readonly isLocal: boolean;
  /** He calls or is called, and is not in the call yet. */
  readonly isRinging: boolean;
  readonly name: string;
  readonly initials: string;
  readonly avatarUrl: string;
  /** What is seen of him: his screen or his camera. */
  readonly stream: MediaStream | null;
  readonly hasVideo: boolean;
  /** He has changed his picture for another one, which is on its way. */
  readonly isChangingPicture: boolean;
  readonly isScreenStream: boolean;
  /** On the picture of a screen: its quality. */
  readonly screenBadge: string | null;
}

export interface PeopleFacts {
  readonly call: Pick<DmCallFacts, "callState" | "dialog" | "declinedIds" | "incomingOffer">;
  readonly media: RoomState;
  readonly user: UserSummary | null;
  /** The user's own picture. */
  readonly ownStream: MediaStream | null;
  readonly producers: readonly RemoteProducer[];
}

/** The user, whoever is in the call with him, and whoever is not there yet. */
export function callPeople(facts: PeopleFacts): CallPerson[] {
  const { user, media } = facts;
  const present = [user?.id, ...media.users, ...media.remoteStreams.map(({ userId }) => userId)];
  const ids = new Set([...present, ...ringingIds(facts)].map(toId));
  const here = new Set(present);
  return [...ids].flatMap((id) => (id === null ? [] : [personOf(id, !here.has(id), facts)]));
}

/** Whom the user calls, or who calls him. */
function ringingIds({ call, media }: PeopleFacts): (Id | null)[] {
  const { callState, dialog, declinedIds } = call;
  // Whoever answers sees the caller until he is in the room himself.
  const isJoining = callState.status === "connected" && !media.connected && !media.users.length;
  if (callState.status === "incoming" || isJoining) return [callState.fromUserId];
  if (callState.status !== "outgoing") return [];
  const called = getDialogParticipants(dialog).map(({ id }) => id);
  return called.filter((id) => !declinedIds.includes(id));
}

function personOf(id: Id, isRinging: boolean, facts: PeopleFacts): CallPerson {
  const { call, media, user, ownStream, producers } = facts;
  const isLocal = id === user?.id;
  const known = [...getDialogParticipants(call.dialog), call.incomingOffer?.fromUser, user];
  const record = known.find((one) => toId(one?.id) === id);
  const stream = isLocal
    ? ownStream
    : (media.remotePictures.find(({ userId }) => userId === id)?.stream ?? null);
  const isScreenStream = isLocal ? media.screenOn : media.remoteScreenVideoUserIds.includes(id);
  const name = record ? formatDisplayName(record) : "Участник";
  return {
    id,
    isLocal,
    isRinging,
    name: isLocal ? "Вы" : name,
    initials: initialsOf(name),
    avatarUrl: record ? resolveMediaUrl(userImageOf(record)) : "",
    stream,
    hasVideo: isLocal ? media.cameraOn || media.screenOn : stream !== null,
    isChangingPicture: !isLocal && stream === null && producers.some(isPictureOf(id)),
    isScreenStream,
    screenBadge: isScreenStream
      ? screenBadgeOf(id, { isLocal, settings: media.settings, producers })
      : null,
  };
}

const isPictureOf =
  (ownerId: Id) =>
  ({ userId, mediaTag }: RemoteProducer): boolean =>
    userId === ownerId && (mediaTag === "camera" || mediaTag === "screen");

interface PersonStatus {
  readonly isMuted: boolean;
  /** He hears nothing. */
  readonly isDeafened: boolean;
}

/** Of whom the voice server says nothing, the sound itself has to tell. */
export function personStatus(
  { id, isLocal, isRinging }: Pick<CallPerson, "id" | "isLocal" | "isRinging">,
  media: RoomState,
): PersonStatus {
  if (isRinging) return { isMuted: false, isDeafened: false };
  if (isLocal) return { isMuted: isMicrophoneOff(media), isDeafened: media.outputMuted };
  const state = media.voiceStates.get(id);
  return {
    isMuted: state
      ? Boolean(state.muted)
      : !media.remoteStreams.some((remote) => remote.userId === id),
    isDeafened: Boolean(state?.outputMuted || state?.deafened),
  };
}
