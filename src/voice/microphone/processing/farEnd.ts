/** What the loudspeakers play, summed up for the echo canceller. It is only listened to here. */
export interface FarEnd {
  bus: GainNode;
  /** Listens to exactly these tracks. */
  sync(tracks: readonly MediaStreamTrack[]): void;
  dispose: () => void;
}

interface FarEndSource {
  source: MediaStreamAudioSourceNode;
  gain: GainNode;
  stream: MediaStream;
}

export function createFarEnd(ctx: AudioContext): FarEnd {
  const bus = new GainNode(ctx, { gain: 1 });
  const farEndSourceMap = new Map<string, FarEndSource>();

  const remove = (id: string, { source, gain }: FarEndSource): void => {
    source.disconnect();
    gain.disconnect();
    farEndSourceMap.delete(id);
  };

  return {
    bus,
    sync(tracks) {
      const wanted = normalizeFarEndTracks(tracks);
      const ids = new Set(wanted.map((track) => track.id));
      farEndSourceMap.forEach((entry, id) => {
        if (!ids.has(id)) {
          remove(id, entry);
        }
      });
      for (const track of wanted) {
        if (!farEndSourceMap.has(track.id)) {
          const source = listenTo(ctx, track, bus);
          if (source) {
            farEndSourceMap.set(track.id, source);
          }
        }
      }
    },
    dispose() {
      farEndSourceMap.forEach((entry, id) => remove(id, entry));
      bus.disconnect();
    },
  };
}

/** Each live track once, however often it is listed. */
function normalizeFarEndTracks(tracks: readonly MediaStreamTrack[]): MediaStreamTrack[] {
  const live = tracks.filter((track) => track.id && track.readyState !== "ended");
  return [...new Map(live.map((track) => [track.id, track])).values()];
}

/** Null for a track that the platform can't listen to: the others still count. */
function listenTo(ctx: AudioContext, track: MediaStreamTrack, bus: GainNode): FarEndSource | null {
  try {
    const stream = new MediaStream([track]);
    const source = new MediaStreamAudioSourceNode(ctx, { mediaStream: stream });
    const gain = new GainNode(ctx, { gain: 1 });
    source.connect(gain).connect(bus);
    return { source, gain, stream };
  } catch {
    return null;
  }
}
