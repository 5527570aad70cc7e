import { resolveMediaUrl } from "../../core/people/mediaUrl";
import { userImageOf } from "../../core/recordFields";
import type { Id, UserSummary } from "../../core/records";
import { screenBadgeOf } from "../pictures/screenBadge";
import { isMicrophoneOff } from "../session/ownMicrophone";
import type { RemoteProducer } from "../session/people/remoteMedia";
import { isOutputMuted } from "../session/roomState";
import type { RoomState } from "../session/roomState";
import type { VoiceRoom } from "../session/voiceRoom";

/** Somebody as a talk shows him. Who speaks and who is muted is told apart: it changes more often. */
export interface ParticipantEntry {
  readonly id: Id;
  readonly isLocal: boolean;
  /** He calls or is called, and is not here yet. */
  readonly isRinging: boolean;
  readonly name: string;
  /** Stand in for a missing image. */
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

type Who = Pick<
  ParticipantEntry,
  "id" | "isLocal" | "isRinging" | "name" | "initials" | "isScreenStream"
> & { user: UserSummary | null | undefined };

/** Without a room there are no pictures yet. */
export function participantEntry(
  { user, ...who }: Who,
  state: RoomState,
  room: Pick<VoiceRoom, "producers" | "remoteMedia"> | undefined,
): ParticipantEntry {
  const { id, isLocal, isScreenStream } = who;
  const remote = state.remotePictures.find(({ userId }) => userId === id)?.stream ?? null;
  const producers = [...(room?.remoteMedia.producers.values() ?? [])];
  return {
    ...who,
    avatarUrl: user ? resolveMediaUrl(userImageOf(user)) : "",
    stream: isLocal ? (room?.producers.localVideoStream ?? null) : remote,
    hasVideo: isLocal ? state.cameraOn || state.screenOn : remote !== null,
    isChangingPicture: !isLocal && remote === null && producers.some(isPictureOf(id)),
    screenBadge: isScreenStream
      ? screenBadgeOf(id, { isLocal, settings: state.settings, producers })
      : null,
  };
}

const isPictureOf =
  (ownerId: Id) =>
  ({ userId, mediaTag }: RemoteProducer): boolean =>
    userId === ownerId && (mediaTag === "camera" || mediaTag === "screen");

interface ParticipantStatus {
  readonly isMuted: boolean;
  /** He hears nothing. */
  readonly isDeafened: boolean;
}

/** Of whom the voice server says nothing, the sound itself has to tell. */
export function participantStatus(
  { id, isLocal, isRinging }: Pick<ParticipantEntry, "id" | "isLocal" | "isRinging">,
  state: RoomState,
): ParticipantStatus {
  if (isRinging) return { isMuted: false, isDeafened: false };
  if (isLocal) return { isMuted: isMicrophoneOff(state), isDeafened: isOutputMuted(state) };
  const told = state.voiceStates.get(id);
  return {
    isMuted: told
      ? Boolean(told.muted)
      : !state.remoteStreams.some((remote) => remote.userId === id),
    isDeafened: Boolean(told?.outputMuted || told?.deafened),
  };
}
