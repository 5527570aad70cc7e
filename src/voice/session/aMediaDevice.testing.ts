import type { types } from "mediasoup-client";
import { settled } from "../../core/aClock.testing";
import type { Device } from "./roomDependencies";

type Handler = (...values: never[]) => void;

/** For tests: a track that can be stopped and nothing else. */
class ATrack extends EventTarget {
  readyState: MediaStreamTrackState = "live";
  enabled = true;
  readonly kind: string;
  constructor(kind: string) {
    super();
    this.kind = kind;
  }
  stop(): void {
    this.readyState = "ended";
  }
  getSettings(): MediaTrackSettings {
    return { echoCancellation: true };
  }
}

export function aTrack(kind = "audio"): MediaStreamTrack {
  return new ATrack(kind) as unknown as MediaStreamTrack;
}

export function aStream(...tracks: MediaStreamTrack[]): MediaStream {
  const held = new Set(tracks);
  const ofKind = (kind: string) => [...held].filter((track) => track.kind === kind);
  return {
    getTracks: () => [...held],
    getAudioTracks: () => ofKind("audio"),
    getVideoTracks: () => ofKind("video"),
    addTrack: (track: MediaStreamTrack) => void held.add(track),
    removeTrack: (track: MediaStreamTrack) => void held.delete(track),
  } as unknown as MediaStream;
}

/** For tests: a media client that asks for all it would ask for, and moves no media. */
export function aMediaDevice() {
  const transports: ATransport[] = [];
  /** While no datagram gets through, a new transport says nothing, as in some browsers. */
  const datagrams = { getThrough: true };

  class ATransport {
    closed = false;
    connectionState: types.ConnectionState = "new";
    readonly handlers = new Map<string, Handler>();
    readonly producers: AProducer[] = [];
    private readonly refusals = new Set<(error: Error) => void>();
    private isConnected = false;
    private isTakingBack = false;
    private isBroken = false;
    readonly options: types.TransportOptions;
    constructor(options: types.TransportOptions) {
      this.options = options;
      transports.push(this);
    }
    get id(): string {
      return this.options.id;
    }
    on(event: string, handler: Handler): void {
      this.handlers.set(event, handler);
    }
    tell(state: types.ConnectionState): void {
      this.connectionState = state;
      this.handlers.get("connectionstatechange")!(state as never);
    }
    /** Whatever is still asked for is refused, and what it sends ends, as with the real one. */
    close(): void {
      this.closed = true;
      this.connectionState = "closed";
      for (const producer of this.producers) producer.close();
      for (const refuse of this.refusals) refuse(new Error("AwaitQueue stopped"));
    }
    /** The room's handler answers by one of two callbacks. */
    private ask<T>(event: string, request: unknown): Promise<T> {
      return new Promise((resolve, reject) => {
        this.refusals.add(reject);
        const handler = this.handlers.get(event) as unknown as (
          request: unknown,
          onDone: (value: T) => void,
          onFailed: (error: Error) => void,
        ) => void;
        handler(request, resolve, reject);
      });
    }
    private async connect(): Promise<void> {
      if (this.isConnected) return;
      await this.ask("connect", { dtlsParameters: {} });
      this.isConnected = true;
      if (datagrams.getThrough) this.tell("connected");
    }
    /**
     * As the real one it ends the track that it can't publish, unless told not to. It takes a refused track back
     * without waiting for that, and a request that comes meanwhile breaks the connection for good.
     */
    async produce({ track, appData = {}, stopTracks = true }: types.ProducerOptions) {
      if (track?.readyState !== "live") throw new Error("track ended");
      this.isBroken ||= this.isTakingBack;
      try {
        if (this.isBroken) throw new Error("Called in wrong state: have-local-offer");
        await this.connect();
        const request = { kind: track.kind, rtpParameters: {}, appData };
        const { id } = await this.ask<{ id: string }>("produce", request);
        const producer = new AProducer(id, track, stopTracks, appData);
        this.producers.push(producer);
        return producer;
      } catch (error) {
        if (stopTracks) track.stop();
        this.isTakingBack = true;
        void settled(2).then(() => (this.isTakingBack = false));
        throw error;
      }
    }
    async consume({ id, producerId, kind }: { id: string; producerId: string; kind: string }) {
      await this.connect();
      const track = aTrack(kind);
      return { id, producerId, kind, track, paused: false, close: () => track.stop() };
    }
  }

  class AProducer {
    closed = false;
    paused = false;
    constructor(
      readonly id: string,
      public track: MediaStreamTrack,
      private readonly stopTracks: boolean,
      readonly appData: object,
    ) {}
    pause = () => void (this.paused = true);
    resume = () => void (this.paused = false);
    close = () => {
      this.closed = true;
      if (this.stopTracks) this.track.stop();
    };
    replaceTrack({ track }: { track: MediaStreamTrack }): Promise<void> {
      this.track.stop();
      this.track = track;
      return Promise.resolve();
    }
  }

  class ADevice {
    readonly rtpCapabilities = { codecs: [] };
    load(): Promise<void> {
      return Promise.resolve();
    }
    createSendTransport(options: types.TransportOptions) {
      return new ATransport(options);
    }
    createRecvTransport(options: types.TransportOptions) {
      return new ATransport(options);
    }
  }
  return { transports, datagrams, DeviceClass: ADevice as unknown as new () => Device };
}

/** For tests: an audio context that hears of each track what the test says, as RMS from 0 to 1. */
export function anAudioContext() {
  const levels = new WeakMap<MediaStreamTrack, number>();
  const connected = new Set<MediaStreamTrack>();
  const context = {
    state: "running",
    createMediaStreamSource(stream: MediaStream) {
      const track = stream.getAudioTracks()[0]!;
      return {
        connect(analyser: { track?: MediaStreamTrack }) {
          analyser.track = track;
          connected.add(track);
        },
        disconnect: () => connected.delete(track),
      };
    },
    createAnalyser: () => ({
      track: undefined as MediaStreamTrack | undefined,
      getByteTimeDomainData(samples: Uint8Array) {
        samples.fill(128 + Math.round(128 * (levels.get(this.track!) ?? 0)));
      },
      disconnect: () => {},
    }),
  };
  return { context: context as unknown as AudioContext, levels, connected };
}
