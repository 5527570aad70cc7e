import type { types } from "mediasoup-client";

export type ProducerSlot = "microphone" | "camera" | "screen" | "screenAudio";
export type OwnProducer = Pick<
  types.Producer,
  "id" | "track" | "close" | "closed" | "paused" | "pause" | "resume" | "replaceTrack" | "rtpSender"
>;

/** What the member publishes: at most one producer a slot. */
export interface OwnProducers {
  get(slot: ProducerSlot): OwnProducer | null;
  put(slot: ProducerSlot, producer: OwnProducer): void;
  /** Ends the producer and its track without a word to the service. */
  stopProducer(slot: ProducerSlot): void;
  /** The same, and tells the service; the producer is gone before the answer comes. */
  closeProducer(slot: ProducerSlot): Promise<void>;
  /** The member's own preview: one stream for the room's whole life, without sound. */
  readonly localVideoStream: MediaStream;
  /** Shows this track alone in the preview; what it showed before runs on. */
  updateLocalVideoStream(track: MediaStreamTrack | null): void;
}
