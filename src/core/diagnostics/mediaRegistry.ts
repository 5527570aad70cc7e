/*
 * Keeps the captured streams that still have a live track, and logs what happens to them.
 * Registering a stream wraps the `stop` of its tracks and listens to their events; each of these
 * reports first and then drops the streams that have ended. A snapshot drops them as well before
 * it lists the rest. Streams and tracks are named by numbers given here, which stay the same for
 * an object as long as it lives.
 */
import { createDevLogger } from "../log/devLog";

export const mediaLogger = createDevLogger("MediaDiag");

export interface TrackState {
  id: string;
  /** The platform's own id. */
  browserId: string | null;
  kind: string | null;
  label: string | null;
  enabled: boolean;
  muted: boolean;
  readyState: string | null;
}

export interface MediaSnapshot {
  activeStreamCount: number;
  activeAudioTrackCount: number;
  streams: {
    streamId: string;
    source: string;
    createdAt: number;
    meta: unknown;
    /** Without the ended ones. */
    tracks: TrackState[];
  }[];
}

interface RegisteredStream {
  stream: MediaStream;
  source: string;
  meta: unknown;
  createdAt: number;
}

const streamId = numberObjects("stream");
const trackId = numberObjects("track");
const streams = new Map<string, RegisteredStream>();
/**
 * Holds tracks weakly, so that remembering them does not keep them in memory.
 */
const watchedTracks = new WeakSet<MediaStreamTrack>();

/** Follows a captured stream in the log until all its tracks have ended. */
export function registerStream(stream: MediaStream, source: string, meta: unknown): void {
  const id = streamId(stream);
  // A stream that is registered again has the same id, so its entry is replaced rather than
  // doubled.
  streams.set(id, { stream, source, meta, createdAt: Date.now() });
  const tracks = stream.getTracks();
  for (const track of tracks) {
    registerTrack(id, source, track);
  }
  mediaLogger.info("stream:registered", {
    streamId: id,
    source,
    meta,
    tracks: tracks.map(describeTrack),
  });
}

export function getSnapshot(): MediaSnapshot {
  dropEndedStreams();
  const listed = [...streams].map(([id, { stream, source, createdAt, meta }]) => ({
    streamId: id,
    source,
    createdAt,
    meta,
    tracks: stream
      .getTracks()
      .map(describeTrack)
      .filter((track) => track.readyState !== "ended"),
  }));
  const tracks = listed.flatMap((stream) => stream.tracks);
  return {
    activeStreamCount: listed.length,
    activeAudioTrackCount: tracks.filter((track) => track.kind === "audio").length,
    streams: listed,
  };
}

/** The registry would otherwise keep every capture of the page's life in memory. */
function dropEndedStreams(): void {
  for (const [id, { stream }] of streams) {
    // Also true for a stream without tracks, which is therefore dropped at the next call. Deleting
    // from a Map while looping over it is allowed.
    if (stream.getTracks().every((track) => track.readyState === "ended")) {
      streams.delete(id);
    }
  }
}

function registerTrack(ofStream: string, source: string, track: MediaStreamTrack): void {
  // Wrapped a second time, `stop` would report twice. A track found in two streams is thus
  // reported under the first one.
  if (watchedTracks.has(track)) {
    return;
  }
  watchedTracks.add(track);
  const report = (event: string): void =>
    mediaLogger.info(`track:${event}`, { streamId: ofStream, source, track: describeTrack(track) });

  try {
    // A track that the page stops itself fires no event.
    const stop = track.stop.bind(track);
    track.stop = () => {
      // Reported before the track is stopped, so the entry shows the state it had until then.
      report("stop");
      stop();
      // No `ended` event will follow, so the stream has to be dropped here.
      dropEndedStreams();
    };
  } catch {
    mediaLogger.warn("track:stop-patch-failed", {
      streamId: ofStream,
      source,
      trackId: trackId(track),
    });
  }
  for (const event of ["ended", "mute", "unmute"]) {
    track.addEventListener(event, () => {
      report(event);
      dropEndedStreams();
    });
  }
}

/**
 * Copies the fields into a plain object, which keeps the values of this moment while the track
 * itself goes on changing.
 */
function describeTrack(track: MediaStreamTrack): TrackState {
  return {
    id: trackId(track),
    browserId: track.id || null,
    kind: track.kind || null,
    label: track.label || null,
    enabled: Boolean(track.enabled),
    muted: Boolean(track.muted),
    readyState: track.readyState || null,
  };
}

/** Short ids for log lines, given at first sight; the objects are not kept alive for them. */
function numberObjects(name: string): (object: object) => string {
  const ids = new WeakMap<object, string>();
  let last = 0;
  return (object) => {
    let id = ids.get(object);
    if (!id) {
      last += 1;
      id = `${name}-${last}`;
      ids.set(object, id);
    }
    return id;
  };
}
