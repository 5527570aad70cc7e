import type { types } from "mediasoup-client";
import { toId } from "../../../core/recordFields";
import type { Id } from "../../../core/records";
import { errorText } from "../../../core/toText";
import { mediaTagOf } from "../sending/producerAppData";
import { NO_ANSWER } from "../joining/voiceRequest";
import type { TalkingRoom } from "../talkingRoom";
import { remoteStreams } from "./remoteStreams";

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
  readonly userId: Id | null;
  /** "audio", "camera", "screen" or "screen-audio". */
  readonly mediaTag: string;
  readonly appData: Record<string, unknown>;
}

/** What the other members publish, and what the room receives of it. */
export interface RemoteMedia {
  /** By producer id, in the order in which they were announced. */
  readonly producers: ReadonlyMap<string, RemoteProducer>;
  /** By consumer id; never two for one producer. */
  readonly consumers: ReadonlyMap<string, RemoteConsumer>;
  readonly addProducer: (info: VoiceProducerInfo) => void;
  /** Null when it can't be received now; where that may change, it is tried again. */
  readonly consumeProducer: (producerId: string) => Promise<RemoteConsumer | null>;
  /** The session is over. */
  readonly cleanupConsumers: () => void;
}

const MAX_RETRIES = 6;

export function remoteMedia(room: TalkingRoom): RemoteMedia {
  const { kind, state, session, dependencies, signalling } = room;
  /**
   * The service or the media client says so while a transport or the place in the room is still coming;
   * and a busy service may say nothing in time.
   */
  const notYet = ["Cannot consume", "Transport not found", kind.absent, NO_ANSWER];
  const producers = new Map<string, RemoteProducer>();
  const consumers = new Map<string, RemoteConsumer>();
  const underWay = new Map<string, Promise<RemoteConsumer | null>>();
  const retries = new Map<string, number>();
  const streams = remoteStreams(dependencies.media);

  function publish(): void {
    state.setState(streams.of([...consumers.values()], producers));
  }

  function addProducer({ producerId, userId, kind, appData }: VoiceProducerInfo): void {
    if (!producerId) return;
    producers.set(producerId, {
      userId: toId(userId) ?? producers.get(producerId)?.userId ?? null,
      mediaTag: mediaTagOf(kind ?? "", appData),
      appData: appData ?? {},
    });
  }

  function consumeProducer(producerId: string): Promise<RemoteConsumer | null> {
    // Some services list what the member sends himself.
    const ownerId = producers.get(producerId)?.userId ?? null;
    if (ownerId !== null && ownerId === room.ownId()) return Promise.resolve(null);
    const held = [...consumers.values()].find((consumer) => consumer.producerId === producerId);
    if (held) return Promise.resolve(held);
    const running = underWay.get(producerId);
    if (running) return running;
    const consuming = consume(producerId).finally(() => {
      if (underWay.get(producerId) === consuming) underWay.delete(producerId);
    });
    underWay.set(producerId, consuming);
    return consuming;
  }

  async function consume(producerId: string): Promise<RemoteConsumer | null> {
    const isWanted = forSession(producerId);
    const { device, recvTransport } = session;
    if (!isWanted()) return null;
    if (!device || !recvTransport) {
      retryLater(producerId);
      return null;
    }
    let consumer: RemoteConsumer;
    try {
      const options = await signalling.emitVoiceAsync<types.ConsumerOptions>("consume", {
        transportId: recvTransport.id,
        producerId,
        rtpCapabilities: device.rtpCapabilities,
        layoutProfile: "default",
      });
      if (!options || !isWanted()) return null;
      const { id, kind, rtpParameters } = options;
      consumer = await recvTransport.consume({ id, producerId, kind, rtpParameters });
    } catch (error) {
      const isEarly = notYet.some((text) => errorText(error).includes(text));
      if (isEarly && isWanted()) retryLater(producerId);
      return null;
    }
    if (!isWanted()) {
      consumer.close();
      return null;
    }
    consumers.set(consumer.id, consumer);
    retries.delete(producerId);
    publish();
    signalling.emitVoiceAsync("resumeConsumer", { consumerId: consumer.id }).catch(() => {
      if (!isWanted() || !consumers.has(consumer.id)) return;
      // Perhaps it has not begun: the member would stay silent until he publishes anew.
      closeConsumer(consumer);
      publish();
      retryLater(producerId);
    });
    return consumer;
  }

  /** Whether the producer and the session that it is received in are both still there. */
  function forSession(producerId: string): () => boolean {
    const isCurrent = room.holdSession();
    return () => isCurrent() && producers.has(producerId);
  }

  function retryLater(producerId: string): void {
    const count = retries.get(producerId) ?? 0;
    if (count >= MAX_RETRIES) {
      kind.onGivenUp?.();
      return;
    }
    retries.set(producerId, count + 1);
    dependencies.clock.after(kind.retryMs(count), () => {
      if (producers.has(producerId)) void consumeProducer(producerId);
    });
  }

  function closeConsumer(consumer: RemoteConsumer): void {
    consumers.delete(consumer.id);
    consumer.close();
  }

  room.onClose(
    signalling.listen({
      newProducer(info?: VoiceProducerInfo) {
        if (!room.isHere(info) || !info?.producerId) return;
        addProducer(info);
        void consumeProducer(info.producerId);
      },
      producerClosed(event?: { producerId?: string | null }) {
        const producerId = event?.producerId;
        if (!producerId) return;
        const isKnown = producers.delete(producerId);
        retries.delete(producerId);
        const held = [...consumers.values()].filter(
          (consumer) => consumer.producerId === producerId,
        );
        held.forEach(closeConsumer);
        // Also without a consumer: somebody may be waiting for the picture.
        if (isKnown) publish();
      },
      consumerClosed(event?: { consumerId?: string | null }) {
        const consumer = consumers.get(event?.consumerId ?? "");
        if (!consumer) return;
        closeConsumer(consumer);
        publish();
      },
    }),
  );

  return {
    producers,
    consumers,
    addProducer,
    consumeProducer,
    cleanupConsumers() {
      [...consumers.values()].forEach(closeConsumer);
      producers.clear();
      underWay.clear();
      retries.clear();
      publish();
    },
  };
}
