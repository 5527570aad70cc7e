import { captureCamera, produceCameraTrack } from "./cameraPublishing";
import type { PictureStart } from "./screen-picker/screenPicker";
import { createSingleFlight } from "../session/singleFlight";
import type { MediaRoom } from "../session/voiceRoom";
import { voiceRtcLogger } from "../session/roomLog";
import { pictureStarter } from "./pictureStarter";
import type { Publishing } from "./pictureStarter";

/** The member's camera in the room. */
export interface RoomCamera {
  readonly toggleCamera: () => void;
  /** Shows the chosen camera, also in place of one that is shown already. */
  readonly startCamera: () => Promise<PictureStart>;
}

const CAMERA = {
  kind: "camera",
  right: "video",
  noRight: "Нет прав на включение камеры в этом канале.",
  failed: "Не удалось включить камеру.",
} as const;

const FALLBACKS = [
  "Voice camera optimized publish failed, switched to compatibility mode.",
  "Voice camera compatibility publish failed, switched to bare mode.",
];

export function roomCamera(room: MediaRoom): RoomCamera {
  const { state, producers } = room;
  /** Whoever presses again while the browser asks for the camera wants the same one. */
  const starting = createSingleFlight<PictureStart>();

  async function showCamera({ produce, isWanted }: Publishing): Promise<boolean> {
    const stream = await captureCamera(state.getState().settings.videoInputId);
    try {
      const track = stream.getVideoTracks()[0];
      if (!track || !isWanted()) return false;
      // Only now: when the new camera can't be had, the old one stays.
      void producers.closeProducer("camera");
      const { producer, refusals } = await produceCameraTrack(track, produce);
      if (refusals.length > 0) {
        voiceRtcLogger.warn(FALLBACKS[refusals.length - 1]!, { error: refusals.at(-1) });
      }
      producers.put("camera", producer);
      track.addEventListener("ended", () => void producers.closeProducer("camera"));
      return true;
    } finally {
      producers.stopUnpublished(stream);
    }
  }

  const startPicture = pictureStarter(room, CAMERA);
  const startCamera = (): Promise<PictureStart> => starting.run(() => startPicture(showCamera));

  // In the next session nobody waits for a question that was left unanswered in this one.
  room.onClose(
    state.subscribe(({ connected }) => {
      if (!connected) starting.forget();
    }),
  );

  return {
    toggleCamera() {
      if (producers.get("camera")) void producers.closeProducer("camera");
      else void startCamera();
    },
    startCamera,
  };
}
