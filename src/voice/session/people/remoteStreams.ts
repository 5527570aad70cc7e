/*
 * Sorts the received tracks by member into voice, screen sound and picture, and gives back the
 * four fields of the room's state that follow from them. Each call of `of` takes the complete list
 * of consumers and sorts it from nothing; only the MediaStream objects are carried over between
 * calls. The producers map supplies the owner and the tag, which a consumer itself lacks.
 */
import type { types } from "mediasoup-client";
import type { Id } from "../../../core/records";
import type { MemberStream, RoomState } from "../roomState";
import type { RoomMedia } from "../roomDependencies";

type ReceivedTrack = Pick<types.Consumer, "producerId" | "kind" | "track">;

/** Whose track it is, and what it shows or lets hear. */
interface TrackOrigin {
  readonly userId: Id | null;
  readonly mediaTag: string;
}

interface RemoteStreams {
  readonly of: (
    consumers: readonly ReceivedTrack[],
    producers: ReadonlyMap<string, TrackOrigin>,
  ) => Pick<
    RoomState,
    "remoteStreams" | "remoteScreenAudioStreams" | "remotePictures" | "remoteScreenVideoUserIds"
  >;
}

/**
 * Gathers what is received into the streams that elements play. A member keeps his stream while
 * tracks come and go, since an element that gets another one starts anew.
 */
export function remoteStreams(media: Pick<RoomMedia, "createStream">): RemoteStreams {
  const voices = new Map<Id, MediaStream>();
  const screenSounds = new Map<Id, MediaStream>();
  // Keyed weakly by track, so an entry needs no deleting when its picture ends.
  const pictures = new WeakMap<MediaStreamTrack, MediaStream>();

  function fill(
    streams: Map<Id, MediaStream>,
    tracksOf: ReadonlyMap<Id, readonly MediaStreamTrack[]>,
  ): MemberStream[] {
    // A Map may lose keys while it is walked. Whoever has no track left loses his stream here, and
    // gets a new one if he comes back.
    for (const userId of streams.keys()) if (!tracksOf.has(userId)) streams.delete(userId);
    return [...tracksOf].map(([userId, tracks]) => {
      const stream = streams.get(userId) ?? media.createStream();
      streams.set(userId, stream);
      for (const track of stream.getTracks())
        if (!tracks.includes(track)) stream.removeTrack(track);
      // A track that is there already is not added twice.
      for (const track of tracks) stream.addTrack(track);
      return { userId, stream };
    });
  }

  // One stream for one track: the same picture keeps its stream from call to call, while a change
  // from camera to screen gives another.
  function pictureOf(track: MediaStreamTrack): MediaStream {
    let stream = pictures.get(track);
    if (!stream) {
      stream = media.createStream();
      stream.addTrack(track);
      pictures.set(track, stream);
    }
    return stream;
  }

  return {
    of(consumers, producers) {
      const voiceTracks = new Map<Id, MediaStreamTrack[]>();
      const screenSoundTracks = new Map<Id, MediaStreamTrack[]>();
      const shown = new Map<Id, { track: MediaStreamTrack; isScreen: boolean }>();
      for (const { producerId, kind, track } of consumers) {
        const { userId = null, mediaTag = "" } = producers.get(producerId) ?? {};
        // Without a known owner the track appears in none of the four fields.
        if (userId === null) continue;
        if (kind === "audio") {
          const tracks = mediaTag === "screen-audio" ? screenSoundTracks : voiceTracks;
          tracks.set(userId, [...(tracks.get(userId) ?? []), track]);
        } else if (mediaTag === "screen" || !shown.get(userId)?.isScreen) {
          // A screen replaces whatever stood here, and any other picture only one that is no
          // screen. Camera then screen shows the screen, screen then camera still shows the
          // screen, and of two cameras the later one stays.
          shown.set(userId, { track, isScreen: mediaTag === "screen" });
        }
      }
      return {
        remoteStreams: fill(voices, voiceTracks),
        remoteScreenAudioStreams: fill(screenSounds, screenSoundTracks),
        remotePictures: [...shown].map(([userId, { track }]) => ({
          userId,
          stream: pictureOf(track),
        })),
        remoteScreenVideoUserIds: [...shown]
          .filter(([, { isScreen }]) => isScreen)
          .map(([userId]) => userId),
      };
    },
  };
}
