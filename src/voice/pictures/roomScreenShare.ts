import { errorText } from "../../core/toText";
import { mediaErrorName } from "../session/mediaErrorMessage";
import type { PictureStart } from "./screen-picker/screenPicker";
import { ENABLE_SCREEN_SIMULCAST } from "./screenProducer";
import { captureScreen } from "./screenShareCapture";
import type { ScreenShareRequest } from "./screenShareCapture";
import { publishScreenPicture, publishScreenSound } from "./screenSharePublishing";
import type { MediaRoom } from "../session/voiceRoom";
import { voicePanelLogger, voiceRtcLogger } from "../session/roomLog";
import { pictureStarter } from "./pictureStarter";
import type { Publishing } from "./pictureStarter";

/** The member's screen in the room, with its sound. */
export interface RoomScreenShare {
  readonly startScreenShare: (request: ScreenShareRequest) => Promise<PictureStart>;
  readonly stopScreenShare: () => void;
}

const SCREEN = {
  kind: "screen",
  right: "stream",
  noRight: "Нет прав на демонстрацию экрана в этом канале.",
  failed: "Не удалось начать демонстрацию экрана.",
} as const;

const BARE = "Screen share compatibility publish failed, switched to bare mode.";
const FALLBACKS = ENABLE_SCREEN_SIMULCAST
  ? ["Screen share optimized publish failed, switched to compatibility mode.", BARE]
  : [BARE];

export function roomScreenShare(room: MediaRoom): RoomScreenShare {
  const { producers } = room;
  const startPicture = pictureStarter(room, SCREEN);

  async function showScreen(
    request: ScreenShareRequest,
    { produce, isWanted, tell }: Publishing,
  ): Promise<boolean> {
    const capture = await captureScreen(request);
    try {
      if (!isWanted()) return false;
      if (capture.notice) tell(capture.notice);
      const picture = await publishScreenPicture(capture, produce);
      if (!picture) return false;
      const { producer, track, refusals } = picture;
      if (refusals.length > 0) {
        voiceRtcLogger.warn(FALLBACKS[refusals.length - 1]!, { error: refusals.at(-1) });
      }
      producers.put("screen", producer);
      track.addEventListener("ended", stopScreenShare);

      const sound = await publishScreenSound(capture, produce);
      if (sound.producer) {
        producers.put("screenAudio", sound.producer);
        const endSound = (): void => void producers.closeProducer("screenAudio");
        sound.producer.track?.addEventListener("ended", endSound);
        // The picture may have ended while the sound was on its way.
        if (producers.get("screen") !== producer) endSound();
      }
      if (sound.notice && isWanted()) tell(sound.notice);
      return true;
    } finally {
      producers.stopUnpublished(capture.stream);
    }
  }

  function stopScreenShare(): void {
    void producers.closeProducer("screen");
    void producers.closeProducer("screenAudio");
  }

  return {
    startScreenShare: (request) =>
      startPicture(async (publishing) => {
        try {
          return await showScreen(request, publishing);
        } catch (error) {
          const failure = { name: mediaErrorName(error), message: errorText(error) };
          voicePanelLogger.error("voice screen-share failed", failure);
          throw error;
        }
      }),
    stopScreenShare,
  };
}
