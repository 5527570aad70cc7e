/*
 * Captures a screen, publishes its picture and then its sound, and takes both down when the user
 * stops, the track ends or the share is no longer wanted. A start opens the wish, goes through the
 * shared question and the picture starter, and arrives at the capture and the publishing. The last
 * capture shown is remembered, so a new session can publish the same tracks without asking the
 * browser. A stop can overtake the waiting steps, so whether the share is still wanted is checked
 * again along the way.
 */
import { errorText } from "../../core/toText";
import { mediaErrorName } from "../session/sending/mediaErrorMessage";
import type { OwnProducer } from "../session/sending/producers";
import { openByPress, shut } from "../session/ownWishes";
import { voicePanelLogger, voiceRtcLogger } from "../session/roomLog";
import type { MediaRoom } from "../session/mediaRoom";
import { whenTrackEnds } from "../session/sending/trackEnd";
import { oneQuestion, pictureStarter, showAgain, withoutNotices } from "./pictureStarter";
import type { Publishing } from "./pictureStarter";
import type { PictureStart } from "./screen-picker/screenPicker";
import { ENABLE_SCREEN_SIMULCAST } from "./screenProducer";
import { captureScreen, LOST_SCREEN_SOUND } from "./screenShareCapture";
import type { ScreenCapture, ScreenShareRequest } from "./screenShareCapture";
import { getScreenShareQualityLabel } from "./screenSharePresets";
import {
  produceScreenSound,
  publishScreenPicture,
  publishScreenSound,
} from "./screenSharePublishing";

/** The member's screen in the room, with its sound. */
export interface RoomScreenShare {
  /**
   * Resolves after the sound has been dealt with, not as soon as the picture is up. It can
   * therefore report `isOn: true` for a share that was stopped meanwhile.
   */
  readonly startScreenShare: (
    request: ScreenShareRequest,
    takenBack?: AbortSignal,
  ) => Promise<PictureStart>;
  readonly stopScreenShare: () => void;
}

const NOT_STARTED = "Не удалось начать демонстрацию экрана.";
const BARE_MODE = "Демонстрация запущена в базовом режиме совместимости.";
const BARE = "Screen share compatibility publish failed, switched to bare mode.";
/**
 * One entry for each form after the first, so n refusals point to entry n - 1. The bare mode is
 * last in both lists: it is reached after two refusals with simulcast and after one without.
 */
const FALLBACKS = ENABLE_SCREEN_SIMULCAST
  ? ["Screen share optimized publish failed, switched to compatibility mode.", BARE]
  : [BARE];

export function roomScreenShare(room: MediaRoom): RoomScreenShare {
  const { kind, state, producers } = room;
  const asking = oneQuestion(room, "screen");
  /** Behind the screen that is shown, or was shown last. */
  let shown: ScreenCapture | null = null;

  async function showScreen(request: ScreenShareRequest, publishing: Publishing): Promise<boolean> {
    const capture = await (request.captured ?? captureScreen(request));
    try {
      // The user may take long to choose, and the wish can be gone by then.
      if (!publishing.isWanted()) return false;
      if (!(await publishPicture(capture, publishing))) return false;
      // Set once the picture is published, so a capture that fails earlier doesn't displace the
      // one remembered for the next session.
      shown = capture;

      const sound = await publishScreenSound(capture, publishing.produce);
      if (sound.producer) showSound(sound.producer);
      // Losing the sound is a notice, not a failure: the picture stays and the result is still
      // true.
      if (sound.notice && publishing.isWanted()) publishing.tell(sound.notice);
      return true;
    } finally {
      // Runs on every way out, also after an error, so tracks that were captured but not published
      // don't go on recording.
      producers.stopUnpublished(capture.stream);
    }
  }

  async function showLogged(request: ScreenShareRequest, publishing: Publishing): Promise<boolean> {
    try {
      return await showScreen(request, publishing);
    } catch (error) {
      const failure = { name: mediaErrorName(error), message: errorText(error) };
      voicePanelLogger.error("voice screen-share failed", failure);
      // Passed on after logging, because the picture starter has to turn it into a result for the
      // caller.
      throw error;
    }
  }

  async function publishPicture(
    capture: ScreenCapture,
    { produce, isWanted, tell }: Publishing,
  ): Promise<boolean> {
    const picture = await publishScreenPicture(capture, produce);
    if (!picture) return false;
    const { producer, track, refusals } = picture;
    if (refusals.length > 0) {
      voiceRtcLogger.warn(FALLBACKS[refusals.length - 1]!, { error: refusals.at(-1) });
    }
    // The new picture takes its place after it has been produced, so an earlier screen stays up
    // until then.
    producers.put("screen", producer);
    whenTrackEnds(track, stopScreenShare);
    // It may have been stopped or forbidden while it was on its way.
    const isOn = isWanted();
    if (!isOn) void producers.closeProducer("screen");
    const isBare = refusals.length === FALLBACKS.length;
    // At most one notice is told, and the one about the bare mode comes before that of the
    // capture.
    const notice = (isBare && kind.explainsPictures && BARE_MODE) || noticeOf(capture);
    if (isOn && notice) tell(notice);
    return isOn;
  }

  function noticeOf({ notice, requestedProfile, isUltrawide }: ScreenCapture): string | null {
    if (notice || !isUltrawide || !kind.explainsPictures) return notice;
    return `Обнаружен ультраширокий экран. Используем ${getScreenShareQualityLabel(requestedProfile.quality)}.`;
  }

  function showSound(producer: OwnProducer): void {
    // Registered before the check below, so that `stopSound` finds a producer to close.
    producers.put("screenAudio", producer);
    whenTrackEnds(producer.track, stopSound);
    // The picture may have ended while the sound was on its way.
    if (!producers.get("screen")) stopSound();
  }

  /** In a new session, from the same tracks. */
  async function showScreenAgain(publishing: Publishing): Promise<boolean> {
    if (!shown || !(await publishPicture(shown, withoutNotices(publishing)))) return false;
    // No kept track means that the share had no sound left, and the picture alone is a full
    // success.
    const track = producers.keptTrack("screenAudio");
    if (!track) return true;
    try {
      showSound(await produceScreenSound(track, publishing.produce));
    } catch {
      // If the share was ended meanwhile, the failed sound is of no interest and nothing is told.
      if (!publishing.isWanted()) return false;
      stopSound();
      publishing.tell(LOST_SCREEN_SOUND);
    }
    return true;
  }

  // Leaves the picture and the wish for the screen alone, so a share can go on silently.
  const stopSound = (): void => void producers.closeProducer("screenAudio");

  function stopScreenShare(): void {
    // Its sound may still be on its way, but whoever shares again wants to be asked again.
    if (producers.get("screen")) asking.forget();
    shut(state, "screen");
  }

  const startPicture = pictureStarter(room, {
    kind: "screen",
    right: "stream",
    noRight: kind.texts.noScreenRight,
    failed: NOT_STARTED,
  });

  showAgain(room, "screen", {
    publish: () => startPicture(showScreenAgain),
    // A browser lets the user choose a screen only within moments of his press.
    begin() {
      // The wish is closed, since asking without a press would be refused, and the member is told
      // to expect no screen.
      shut(state, "screen");
      room.tellError("picture", NOT_STARTED);
    },
  });

  return {
    startScreenShare(request, takenBack) {
      // What is chosen already is shown, whatever else the user is being asked for.
      if (request.captured) asking.forget();
      openByPress(state, "screen");
      const show = (publishing: Publishing): Promise<boolean> => showLogged(request, publishing);
      return asking.run(() => startPicture(show, takenBack), takenBack);
    },
    stopScreenShare,
  };
}
