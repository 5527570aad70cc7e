import { stopStreamTracks } from "../../voice/microphone/microphoneStream";
import type { PictureStart } from "../../voice/pictures/screen-picker/screenPicker";
import { captureScreen } from "../../voice/pictures/screenShareCapture";
import type { ScreenShareRequest } from "../../voice/pictures/screenShareCapture";
import { normalizeScreenSharePresetForPlan } from "../../voice/pictures/screenSharePlan";
import { shut } from "../../voice/session/ownWishes";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import type { CallPictures } from "../callSession";
import type { DmCallType } from "../dmCallState";
import type { CallBase } from "../lifecycle/callBase";

interface PictureStarts extends CallPictures {
  readonly startCamera: () => Promise<PictureStart>;
  readonly startScreenShare: (request: ScreenShareRequest) => Promise<PictureStart>;
  readonly stopScreenShare: () => void;
}

export function callPictures(call: CallBase, room: VoiceRoom): PictureStarts {
  const { media, store, dependencies, report } = call;
  /** Until it is shown or has failed, the call is of the type that was asked for. */
  let first: object | null = null;
  /** Tries the first camera again, where the line was lost before anybody could see it. */
  let showLater: (() => Promise<void>) | null = null;

  function applyType(): void {
    const { cameraOn, screenOn } = media.getState();
    const { status } = store.getState().callState;
    if (first || (status !== "outgoing" && status !== "connected")) return;
    call.change({ type: screenOn ? "screen" : cameraOn ? "video" : "audio" });
  }

  function showAfterCut(): void {
    const { connected, screenOn } = media.getState();
    if (connected && !screenOn) void showLater?.();
  }

  const stopCamera = (): void => shut(media, "camera");

  async function startCamera(): Promise<PictureStart> {
    const start = await room.camera.startCamera();
    if (start.isOn) room.screenShare.stopScreenShare();
    else if (start.message) report("camera_start_failed", { meta: { reason: start.message } });
    return start;
  }

  async function startScreenShare(request: ScreenShareRequest): Promise<PictureStart> {
    const start = await room.screenShare.startScreenShare(request);
    const { surface, sourceId, profile } = request;
    const meta = { surface, sourceId: sourceId || null, ...profile };
    if (start.isOn) {
      stopCamera();
      report("screen_share_started", { meta });
    } else if (start.message) {
      report("screen_share_failed", { meta: { ...meta, reason: start.message } });
    }
    return start;
  }

  function stopScreenShare(): void {
    room.screenShare.stopScreenShare();
    report("screen_share_stopped");
  }

  function lastChoice(): ScreenShareRequest {
    const { screenShareSurface, screenShareQuality, screenShareFps, screenShareAudio } =
      media.getState().settings;
    const { user } = dependencies.session.getState();
    const isPaying = Boolean(user?.subscriptionPremium || user?.subscriptionPro);
    return {
      surface: screenShareSurface === "window" ? "window" : "screen",
      sourceId: "",
      sourceName: "",
      profile: normalizeScreenSharePresetForPlan(screenShareQuality, screenShareFps, isPaying),
      withAudio: screenShareAudio,
    };
  }

  room.follow(() => [media.getState().cameraOn, media.getState().screenOn], applyType);
  room.follow(() => [media.getState().connected], showAfterCut);

  return {
    startCamera,
    startScreenShare,
    stopScreenShare,
    async toggleCamera() {
      if (media.getState().cameraOn) stopCamera();
      else await startCamera();
    },
    async toggleScreen() {
      if (media.getState().screenOn) stopScreenShare();
      else await startScreenShare(lastChoice());
    },
    stop() {
      stopCamera();
      room.screenShare.stopScreenShare();
    },
    prepare(type: DmCallType) {
      const picture = {};
      first = picture;
      showLater = null;
      const request = type === "screen" && !media.getState().screenOn ? lastChoice() : null;
      const captured = request && captureScreen(request);
      captured?.catch(() => {
        // Told when it is to be shown.
      });

      function drop(): void {
        if (first === picture) first = null;
        captured?.then(({ stream }) => stopStreamTracks(stream)).catch(() => {});
      }

      async function show(): Promise<void> {
        showLater = null;
        const isSameSession = room.holdSession();
        let start: PictureStart = { isOn: true };
        if (request && captured) start = await startScreenShare({ ...request, captured });
        else if (type === "video" && !media.getState().cameraOn) start = await startCamera();
        if (type === "video" && !start.isOn && !isSameSession() && first === picture) {
          showLater = show;
          showAfterCut();
          return;
        }
        if (start.isOn) first = first === picture ? null : first;
        else drop();
        applyType();
      }

      return { drop, show };
    },
  };
}
