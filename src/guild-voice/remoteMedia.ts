import type { types } from "mediasoup-client";
import type { Id } from "../core/records";

export type RemoteConsumer = Pick<
  types.Consumer,
  "id" | "producerId" | "kind" | "track" | "paused" | "close"
>;

/** A producer of another member, as the service announces it. */
export interface VoiceProducerInfo {
  producerId?: string | null;
  userId?: Id | null;
  kind?: string | null;
  appData?: Record<string, unknown> | null;
}

export interface RemoteProducer {
  readonly producerId: string;
  readonly userId: Id | null;
  /** "audio", "camera", "screen" or "screen-audio". */
  readonly mediaTag: string;
  readonly appData: Record<string, unknown>;
}

/** What the other members publish, and what the room receives of it. */
export interface RemoteMedia {
  /** In the order in which they were announced. */
  readonly producers: ReadonlyMap<string, RemoteProducer>;
  /** By consumer id. */
  readonly consumers: ReadonlyMap<string, RemoteConsumer>;
  addProducer(producer: VoiceProducerInfo): void;
  consumeProducer(producerId: string): Promise<RemoteConsumer | null>;
  cleanupConsumers(): void;
}
