import type { types } from "mediasoup-client";
import { closeVoiceProducerSafely } from "../voice/audioProducerSequences";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

export type ProducerSlot = "microphone" | "camera" | "screen" | "screenAudio";
export type OwnProducer = Pick<
  types.Producer,
  "id" | "track" | "close" | "closed" | "paused" | "pause" | "resume" | "replaceTrack" | "rtpSender"
>;

/** What the member publishes: at most one producer a slot. */
export interface OwnProducers {
  readonly get: (slot: ProducerSlot) => OwnProducer | null;
  readonly put: (slot: ProducerSlot, producer: OwnProducer) => void;
  /** Ends the producer and its track without a word to the service. */
  readonly stopProducer: (slot: ProducerSlot) => void;
  /** The same, and tells the service; the producer is gone before the answer comes. */
  readonly closeProducer: (slot: ProducerSlot) => Promise<void>;
  /** The member's own preview: one stream for the room's whole life, without sound. */
  readonly localVideoStream: MediaStream;
  /** Shows this track alone in the preview; what it showed before runs on. */
  readonly updateLocalVideoStream: (track: MediaStreamTrack | null | undefined) => void;
}

export function ownProducers(
  room: Pick<GuildVoiceRoom, "state" | "surroundings" | "signalling">,
): OwnProducers {
  const slots = new Map<ProducerSlot, OwnProducer>();
  const localVideoStream = room.surroundings.media.createStream();

  function stopProducer(slot: ProducerSlot): void {
    const producer = slots.get(slot);
    slots.delete(slot);
    closeVoiceProducerSafely(producer);
  }

  return {
    get: (slot) => slots.get(slot) ?? null,
    put(slot, producer) {
      if (slots.get(slot) !== producer) stopProducer(slot);
      slots.set(slot, producer);
    },
    stopProducer,
    async closeProducer(slot) {
      const producerId = slots.get(slot)?.id;
      stopProducer(slot);
      if (producerId === undefined || room.state.getState().channelId === null) return;
      try {
        await room.signalling.emitVoiceAsync("voice.closeProducer", { producerId });
      } catch {
        // It sends nothing any more, whatever the service still believes.
      }
    },
    localVideoStream,
    updateLocalVideoStream(track) {
      for (const shown of localVideoStream.getVideoTracks()) localVideoStream.removeTrack(shown);
      if (track) localVideoStream.addTrack(track);
    },
  };
}
