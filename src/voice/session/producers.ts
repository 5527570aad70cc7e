import type { types } from "mediasoup-client";
import { closeVoiceProducerSafely } from "./closeProducer";
import type { TalkingRoom } from "./voiceRoom";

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
  /** Of a capture, gives back what nobody receives. */
  readonly stopUnpublished: (capture: MediaStream) => void;
  /** The member's own preview: one stream for the room's whole life, without sound. */
  readonly localVideoStream: MediaStream;
}

export function ownProducers(room: TalkingRoom): OwnProducers {
  const slots = new Map<ProducerSlot, OwnProducer>();
  const localVideoStream = room.dependencies.media.createStream();

  function stopProducer(slot: ProducerSlot): void {
    const producer = slots.get(slot);
    if (!producer) return;
    slots.delete(slot);
    closeVoiceProducerSafely(producer);
    showPictures();
  }

  /** The member sees of himself what the others see: his screen goes before his camera. */
  function showPictures(): void {
    const [camera, screen] = [slots.get("camera"), slots.get("screen")];
    updateLocalVideoStream((screen ?? camera)?.track);
    const pictures = { cameraOn: camera !== undefined, screenOn: screen !== undefined };
    const { cameraOn, screenOn } = room.state.getState();
    if (cameraOn !== pictures.cameraOn || screenOn !== pictures.screenOn) {
      room.state.setState(pictures);
    }
  }

  /** What it showed before runs on. */
  function updateLocalVideoStream(track: MediaStreamTrack | null | undefined): void {
    const shown = localVideoStream.getVideoTracks();
    for (const other of shown) if (other !== track) localVideoStream.removeTrack(other);
    if (track && !shown.includes(track)) localVideoStream.addTrack(track);
  }

  return {
    get: (slot) => slots.get(slot) ?? null,
    put(slot, producer) {
      if (slots.get(slot) !== producer) stopProducer(slot);
      slots.set(slot, producer);
      showPictures();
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
    stopUnpublished(capture) {
      const published = [...slots.values()].map(({ track }) => track);
      for (const track of capture.getTracks()) if (!published.includes(track)) track.stop();
    },
    localVideoStream,
  };
}
