import type { types } from "mediasoup-client";
import { closeVoiceProducerSafely } from "./closeProducer";
import type { OwnMedia } from "../ownWishes";
import type { TalkingRoom } from "../talkingRoom";

type PictureSlot = "camera" | "screen" | "screenAudio";
type ProducerSlot = "microphone" | PictureSlot;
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

  /** The session is over. What shows a picture runs on, and waits for the next one. */
  readonly keepPictures: () => void;
  /** What waits in the slot. */
  readonly keptTrack: (slot: PictureSlot) => MediaStreamTrack | null;

  /** The member's own preview: one stream for the room's whole life, without sound. */
  readonly localVideoStream: MediaStream;
}

/** Which wish each of them needs. A microphone that is not wanted is there as well, and silent. */
const PICTURES: Readonly<Record<PictureSlot, OwnMedia>> = {
  camera: "camera",
  screen: "screen",
  screenAudio: "screen",
};
const PICTURE_SLOTS = Object.keys(PICTURES) as PictureSlot[];

export function ownProducers(room: TalkingRoom): OwnProducers {
  const slots = new Map<ProducerSlot, OwnProducer>();
  const kept = new Map<ProducerSlot, MediaStreamTrack>();
  const localVideoStream = room.dependencies.media.createStream();

  const trackIn = (slot: ProducerSlot): MediaStreamTrack | null =>
    slots.get(slot)?.track ?? kept.get(slot) ?? null;

  function stopProducer(slot: ProducerSlot): void {
    const producer = slots.get(slot);
    const track = kept.get(slot);
    if (!producer && !track) return;
    slots.delete(slot);
    kept.delete(slot);
    if (producer) closeVoiceProducerSafely(producer);
    track?.stop();
    showWhatIsOn();
  }

  async function closeProducer(slot: ProducerSlot): Promise<void> {
    const producerId = slots.get(slot)?.id;
    stopProducer(slot);
    if (producerId === undefined || room.state.getState().roomId === null) return;
    try {
      await room.signalling.emitVoiceAsync("closeProducer", { producerId });
    } catch {
      // It sends nothing any more, whatever the service still believes.
    }
  }

  /** The member sees of himself what the others see: his screen goes before his camera. */
  function showWhatIsOn(): void {
    const [camera, screen] = [trackIn("camera"), trackIn("screen")];
    updateLocalVideoStream(screen ?? camera);
    const now = room.state.getState();
    const microphoneOn = slots.has("microphone");
    const [cameraOn, screenOn] = [camera !== null, screen !== null];
    const isSame =
      now.microphoneOn === microphoneOn && now.cameraOn === cameraOn && now.screenOn === screenOn;
    if (!isSame) room.state.setState({ microphoneOn, cameraOn, screenOn });
  }

  /** What it showed before runs on. */
  function updateLocalVideoStream(track: MediaStreamTrack | null): void {
    const shown = localVideoStream.getVideoTracks();
    for (const other of shown) if (other !== track) localVideoStream.removeTrack(other);
    if (track && !shown.includes(track)) localVideoStream.addTrack(track);
  }

  function endUnwanted(): void {
    const { wishes } = room.state.getState();
    for (const slot of PICTURE_SLOTS) if (!wishes[PICTURES[slot]]) void closeProducer(slot);
  }

  room.follow(() => [room.state.getState().wishes], endUnwanted);

  return {
    get: (slot) => slots.get(slot) ?? null,
    put(slot, producer) {
      // Published again, it doesn't wait any more.
      if (kept.get(slot) === producer.track) kept.delete(slot);
      if (slots.get(slot) !== producer) void closeProducer(slot);
      slots.set(slot, producer);
      showWhatIsOn();
      endUnwanted();
    },
    stopProducer,
    closeProducer,
    stopUnpublished(capture) {
      const published = [...slots.keys(), ...kept.keys()].map(trackIn);
      for (const track of capture.getTracks()) if (!published.includes(track)) track.stop();
    },

    keepPictures() {
      for (const slot of PICTURE_SLOTS) {
        const producer = slots.get(slot);
        if (!producer?.track) continue;
        slots.delete(slot);
        kept.set(slot, producer.track);
        producer.close();
      }
    },
    keptTrack: (slot) => kept.get(slot) ?? null,
    localVideoStream,
  };
}
