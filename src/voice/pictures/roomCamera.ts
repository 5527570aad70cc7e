import { captureCamera, produceCameraTrack } from "./cameraPublishing";
import type { PictureStart } from "./screen-picker/screenPicker";
import { deviceQuestion } from "../session/sending/deviceQuestion";
import { describeMediaError, isDeviceBusy } from "../session/sending/mediaErrorMessage";
import type { MediaRoom } from "../session/mediaRoom";
import { openByPress, shut } from "../session/ownWishes";
import { whenTrackEnds } from "../session/sending/trackEnd";
import { voiceRtcLogger } from "../session/roomLog";
import { oneQuestion, pictureStarter, showAgain, withoutNotices } from "./pictureStarter";
import type { Publishing } from "./pictureStarter";

/** The member's camera in the room. */
export interface RoomCamera {
  readonly toggleCamera: () => void;
  /** Shows the chosen camera, also in place of one that is shown already. */
  readonly startCamera: (takenBack?: AbortSignal) => Promise<PictureStart>;
}

const FAILED = "Не удалось включить камеру.";
/** Of a camera that the voice node refused once and twice. */
const SIMPLER_MODES = [
  "Камера запущена в совместимом режиме.",
  "Камера запущена в базовом режиме совместимости.",
];
const FALLBACKS = [
  "Voice camera optimized publish failed, switched to compatibility mode.",
  "Voice camera compatibility publish failed, switched to bare mode.",
];

export function roomCamera(room: MediaRoom): RoomCamera {
  const { kind, state, producers } = room;
  const asking = oneQuestion(room, "camera");
  const ask = deviceQuestion(producers.stopUnpublished);
  const stopCamera = (): void => shut(state, "camera");

  async function showCamera(publishing: Publishing): Promise<boolean> {
    const stream = await ask(publishing.isWanted, () => openCamera(publishing));
    if (!stream) return false;
    try {
      const track = stream.getVideoTracks()[0];
      if (!track) return false;
      // Only now: when the new camera can't be had, the old one stays.
      void producers.closeProducer("camera");
      return await publish(track, publishing);
    } finally {
      producers.stopUnpublished(stream);
    }
  }

  /**
   * Many phones open one camera at a time: there the one that is shown makes way first, and comes back when that
   * was in vain.
   */
  async function openCamera({ isWanted, tell }: Publishing): Promise<MediaStream> {
    const { videoInputId } = state.getState().settings;
    try {
      return await captureCamera(videoInputId);
    } catch (error) {
      const shown = producers.get("camera")?.track;
      if (!shown || !isDeviceBusy(error) || !isWanted()) throw error;
      const { deviceId = "" } = shown.getSettings();
      void producers.closeProducer("camera");
      try {
        return await captureCamera(videoInputId);
      } catch (another) {
        const last = await captureCamera(deviceId);
        tell(describeMediaError(another, FAILED, "camera"));
        return last;
      }
    }
  }

  async function publish(
    track: MediaStreamTrack,
    { produce, isWanted, tell }: Publishing,
  ): Promise<boolean> {
    const { producer, refusals } = await produceCameraTrack(track, produce);
    if (refusals.length > 0) {
      voiceRtcLogger.warn(FALLBACKS[refusals.length - 1]!, { error: refusals.at(-1) });
    }
    producers.put("camera", producer);
    whenTrackEnds(track, stopCamera);
    // It may have been unplugged, switched off or forbidden while it was on its way.
    const isOn = isWanted();
    const simplerMode = SIMPLER_MODES[refusals.length - 1];
    if (!isOn) void producers.closeProducer("camera");
    else if (simplerMode && kind.explainsPictures) tell(simplerMode);
    return isOn;
  }

  const startPicture = pictureStarter(room, {
    kind: "camera",
    right: "video",
    noRight: kind.texts.noCameraRight,
    failed: FAILED,
  });
  const begin = (takenBack?: AbortSignal): Promise<PictureStart> =>
    asking.run(() => startPicture(showCamera, takenBack), takenBack);

  showAgain(room, "camera", {
    publish: (track) => startPicture((publishing) => publish(track, withoutNotices(publishing))),
    begin: () => void begin(),
  });

  function startCamera(takenBack?: AbortSignal): Promise<PictureStart> {
    openByPress(state, "camera");
    return begin(takenBack);
  }

  return {
    toggleCamera() {
      if (state.getState().cameraOn) stopCamera();
      else void startCamera();
    },
    startCamera,
  };
}
