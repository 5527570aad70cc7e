/*
 * Starts, stops and swaps the camera and screen pictures of one call, and keeps the call's type in
 * step with them. The room does the actual starting and stopping, while this code remembers the
 * screen that the call opens with, the source chosen last and which picture was there first. Two
 * followers on the room read the media state: one derives the call type, the other takes away the
 * older picture once both are on. A first picture comes in two steps, prepared on the press and
 * then either shown or dropped.
 */
import { stopStreamTracks } from "../../voice/microphone/microphoneStream";
import type { PictureStart } from "../../voice/pictures/screen-picker/screenPicker";
import { captureScreen } from "../../voice/pictures/screenShareCapture";
import type { ScreenShareRequest } from "../../voice/pictures/screenShareCapture";
import { normalizeScreenSharePresetForPlan } from "../../voice/pictures/screenSharePlan";
import { shut } from "../../voice/session/ownWishes";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import type { CallPictures, FirstPicture } from "../callSession";
import type { DmCallType } from "../dmCallState";
import type { CallBase } from "../lifecycle/callBase";

interface PictureStarts extends CallPictures {
  readonly startCamera: (takenBack?: AbortSignal) => Promise<PictureStart>;
  readonly startScreenShare: (
    request: ScreenShareRequest,
    takenBack?: AbortSignal,
  ) => Promise<PictureStart>;
  readonly stopScreenShare: () => void;
}

export function callPictures(call: CallBase, room: VoiceRoom): PictureStarts {
  const { media, store, dependencies, report } = call;
  /** The screen that the call begins with. Until it is shown or has failed, the call counts as one with a screen. */
  let firstScreen: object | null = null;
  /** The window or screen that was chosen last. */
  let chosen: Pick<ScreenShareRequest, "surface" | "sourceId" | "sourceName"> | null = null;

  function applyType(): void {
    const { wishes, screenOn } = media.getState();
    const { status } = store.getState().callState;
    // While the first screen is still pending, screenOn is false, so deriving the type now would
    // turn "screen" into "video" or "audio". In other states, such as a call that still rings as
    // "incoming", the type stays as it was set.
    if (firstScreen || (status !== "outgoing" && status !== "connected")) return;
    // A screen wins over a camera. The camera counts by the wish and not by the picture: a wish
    // for it with cameraOn still false already gives "video".
    call.change({ type: screenOn ? "screen" : wishes.camera ? "video" : "audio" });
  }

  const stopCamera = (): void => shut(media, "camera");

  /** The picture that was there before the other one. */
  let first: "camera" | "screen" | null = null;

  /**
   * Whichever comes replaces the other one. It goes by what is shown, since a camera that was pressed just before a
   * cut comes only with the next session.
   */
  function makeWay(): void {
    const { cameraOn, screenOn } = media.getState();
    // With at most one picture on, that one is noted as the first. Say the camera is on alone, so
    // first is "camera"; when the screen joins it, both are on, first is left as it was, and the
    // camera is stopped. That leaves the screen alone, which becomes the first in its turn. If
    // both turn up in one step, first is null and the camera goes.
    if (!cameraOn || !screenOn) first = cameraOn ? "camera" : screenOn ? "screen" : null;
    else if (first === "screen") room.screenShare.stopScreenShare();
    else stopCamera();
  }

  async function startCamera(takenBack?: AbortSignal): Promise<PictureStart> {
    const start = await room.camera.startCamera(takenBack);
    // Only a start with a message counts as a failure here; one that ends without a picture and
    // without a message goes back to the caller unreported.
    if (start.message) report("camera_start_failed", { error: start.message });
    return start;
  }

  async function startScreenShare(
    request: ScreenShareRequest,
    takenBack?: AbortSignal,
  ): Promise<PictureStart> {
    const { surface, sourceId, sourceName, profile } = request;
    // Kept before the start is awaited, so a choice that fails is still the one that lastChoice
    // offers next. Quality and sound are left out because lastChoice reads those from the settings
    // each time.
    chosen = { surface, sourceId, sourceName };
    const start = await room.screenShare.startScreenShare(request, takenBack);
    const meta = { surface, sourceId: sourceId || null, ...profile };
    // A start that is neither on nor has a message is not reported at all.
    if (start.isOn) report("screen_share_started", { meta });
    else if (start.message) report("screen_share_failed", { error: start.message, meta });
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
    const surface = screenShareSurface === "window" ? "window" : "screen";
    // The remembered source is used only for the same kind of surface. If a window was chosen last
    // and the settings now say "screen", source is null and the request names no source.
    const source = chosen?.surface === surface ? chosen : null;
    return {
      surface,
      sourceId: source?.sourceId ?? "",
      sourceName: source?.sourceName ?? "",
      profile: normalizeScreenSharePresetForPlan(screenShareQuality, screenShareFps, isPaying),
      withAudio: screenShareAudio,
    };
  }

  room.follow(() => [media.getState().wishes.camera, media.getState().screenOn], applyType);
  room.follow(() => [media.getState().cameraOn, media.getState().screenOn], makeWay);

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
      // Goes to the room directly and not through stopScreenShare above, so no
      // "screen_share_stopped" is reported here.
      room.screenShare.stopScreenShare();
    },
    prepare(type: DmCallType) {
      // A screen left over from an earlier prepare must not hold back the call type any longer.
      firstScreen = null;
      if (type === "screen") return prepareScreen();
      return {
        async show() {
          const { wishes, cameraOn } = media.getState();
          // Nothing is captured ahead for a camera. The wish is read when the picture is to be
          // shown, so one that was withdrawn since prepare starts nothing, whatever type was
          // passed.
          if (wishes.camera && !cameraOn) await startCamera();
        },
        drop() {},
      };
    },
  };

  /** A browser lets the user choose a screen only within moments of his press. */
  function prepareScreen(): FirstPicture {
    // An empty object serves as a token. Forget compares by identity, so a late show or drop of
    // this screen can't clear the token of a newer one.
    const screen = {};
    firstScreen = screen;
    call.change({ type: "screen" });
    const request = lastChoice();
    // Called before anything is awaited, so that it still belongs to the press. The promise is
    // handed to startScreenShare later, in show.
    const captured = captureScreen(request);
    // Keeps a refusal that comes before show from surfacing as an unhandled rejection. The promise
    // itself stays rejected, so whoever awaits it later still gets the error.
    captured.catch(() => {
      // Told when it is to be shown.
    });

    function forget(): void {
      if (firstScreen === screen) firstScreen = null;
    }

    return {
      async show() {
        const { isOn } = await startScreenShare({ ...request, captured });
        // Has to come before applyType, which returns early as long as the token is set.
        forget();
        // The capture may have succeeded although the share did not come on; its tracks would then
        // run on.
        if (!isOn) drop();
        applyType();
      },
      drop,
    };

    function drop(): void {
      forget();
      // Waits for a capture that is still open, so a stream that arrives after the drop is stopped
      // as well. A failed capture has nothing to stop.
      captured.then(({ stream }) => stopStreamTracks(stream)).catch(() => {});
    }
  }
}
