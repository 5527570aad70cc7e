import { desktopShell, type DisplaySurface } from "../../core/desktopShell";
import { mediaErrorName } from "../session/sending/mediaErrorMessage";
import { stopStreamTracks } from "../microphone/microphoneStream";
import {
  getDesktopSourceConstraints,
  getScreenCaptureProfiles,
  normalizeScreenProfileBySource,
  type SourceSize,
} from "./screenCapture";
import {
  getScreenShareQualityLabel,
  isSameScreenProfile,
  type ScreenShareProfile,
} from "./screenSharePresets";

export const LOST_SCREEN_SOUND = "Не удалось передать звук демонстрации экрана.";

export interface ScreenShareRequest {
  surface: DisplaySurface;
  /** Of the source chosen in the desktop shell's list; the empty text leaves it to the platform. */
  sourceId: string;
  sourceName: string;
  /** Within what the user's tier allows. */
  profile: ScreenShareProfile;
  withAudio: boolean;
  /** It was chosen already: browsers let that be done only within moments of a press. */
  captured?: Promise<ScreenCapture>;
}

export interface ScreenCapture {
  stream: MediaStream;
  requestedProfile: ScreenShareProfile;
  /** The one that the stream was really captured with. */
  appliedProfile: ScreenShareProfile;
  /** The source is so wide that it got a profile of its own. */
  isUltrawide: boolean;
  /** The source's sound is still to be published. */
  isAudioWanted: boolean;
  /** The desktop shell's source, whose sound can be captured by itself. */
  desktopSourceId: string | null;
  /** For the user: what he gets instead of what he asked for. */
  notice: string | null;
}

interface Attempt extends Omit<ScreenCapture, "stream"> {
  stream: MediaStream | null;
  error: unknown;
}

/**
 * Captures a display or a window, in whatever way this platform can. The ways follow each other:
 * the platform's own, the source chosen in the desktop shell (which replaces the first), the
 * platform's way prepared by the shell, and the plainest request. Fails with the telling failure, and
 * at once when the user has refused.
 */
export async function captureScreen(request: ScreenShareRequest): Promise<ScreenCapture> {
  const attempt: Attempt = {
    stream: null,
    requestedProfile: request.profile,
    appliedProfile: request.profile,
    isUltrawide: false,
    isAudioWanted: request.withAudio,
    desktopSourceId: null,
    notice: null,
    error: null,
  };
  await tryDisplay(attempt, request.withAudio);
  await tryDesktopSource(attempt, request);
  await tryPreparedDisplay(attempt, request);
  await tryPlainDisplay(attempt, request);

  const { stream, error, ...capture } = attempt;
  if (!stream) {
    throw error ?? new DOMException("Display capture is not available", "NotSupportedError");
  }
  const { requestedProfile, appliedProfile, isAudioWanted } = capture;
  if (isAudioWanted && !isSameScreenProfile(requestedProfile, appliedProfile)) {
    capture.notice = lowerProfileNotice(requestedProfile, appliedProfile);
  }
  return { stream, ...capture };
}

/**
 * Without what the page itself plays, or the others would hear themselves. What helps a voice spoils music; but where
 * the browser can't leave the page out, its echo canceller may be all that does.
 */
function screenSound(): MediaTrackConstraints {
  const leavesPageOut = "restrictOwnAudio" in navigator.mediaDevices.getSupportedConstraints();
  return {
    restrictOwnAudio: true,
    autoGainControl: false,
    noiseSuppression: false,
    echoCancellation: !leavesPageOut,
  } as MediaTrackConstraints;
}

/** The platform's own chooser. */
async function tryDisplay(attempt: Attempt, withAudio: boolean): Promise<boolean> {
  // Missing on phones.
  const { mediaDevices }: { mediaDevices?: Partial<MediaDevices> } = navigator;
  if (attempt.stream || !mediaDevices?.getDisplayMedia) {
    return false;
  }
  try {
    const audio = withAudio && screenSound();
    attempt.stream = await mediaDevices.getDisplayMedia({ video: true, audio });
    attempt.appliedProfile = attempt.requestedProfile;
    return true;
  } catch (error) {
    if (mediaErrorName(error) === "NotAllowedError" && isAskedByBrowser()) {
      throw error;
    }
    noteFailure(attempt, error);
    return false;
  }
}

/** Else the shell answers display requests, and refuses one that it was not prepared for. */
function isAskedByBrowser(): boolean {
  const shell = desktopShell();
  return !shell?.getDisplaySource && !shell?.prepareDisplayMedia;
}

/** Some platforms give a picture only at the second request. */
async function tryDisplayTwice(attempt: Attempt): Promise<boolean> {
  return (await tryDisplay(attempt, false)) || tryDisplay(attempt, false);
}

async function tryDesktopSource(attempt: Attempt, request: ScreenShareRequest): Promise<void> {
  const shell = desktopShell();
  if (!shell?.getDisplaySource || !navigator.mediaDevices) {
    return;
  }
  try {
    const source = await shell.getDisplaySource(request.surface, request.sourceId);
    const profile = normalizeScreenProfileBySource(attempt.requestedProfile, source);
    attempt.isUltrawide = profile !== attempt.requestedProfile;
    attempt.requestedProfile = attempt.appliedProfile = profile;
    if (!source?.id) {
      return;
    }
    await tryProfiles(attempt, source.id, source, request.withAudio);
    if (!attempt.stream && request.withAudio) {
      attempt.isAudioWanted = false;
      await tryProfiles(attempt, source.id, source, false);
      attempt.notice = attempt.stream ? LOST_SCREEN_SOUND : null;
    }
  } catch (error) {
    noteFailure(attempt, error);
  }
}

async function tryProfiles(
  attempt: Attempt,
  sourceId: string,
  size: SourceSize,
  withAudio: boolean,
): Promise<void> {
  const { quality: wantedQuality, fps: wantedFps } = attempt.requestedProfile;
  for (const profile of getScreenCaptureProfiles(wantedQuality, wantedFps)) {
    try {
      const stream = await captureDesktopSource({
        video: getDesktopSourceConstraints(sourceId, profile.quality, profile.fps, size),
        audio: withAudio && desktopSound(sourceId),
      });
      stopStreamTracks(attempt.stream);
      attempt.stream = stream;
      attempt.desktopSourceId = sourceId;
      attempt.appliedProfile = profile;
      return;
    } catch (error) {
      noteFailure(attempt, error);
    }
  }
}

async function tryPreparedDisplay(attempt: Attempt, request: ScreenShareRequest): Promise<void> {
  const shell = desktopShell();
  if (attempt.stream || !shell?.prepareDisplayMedia) {
    return;
  }
  try {
    const { surface, sourceId, sourceName } = request;
    await shell.prepareDisplayMedia({ surface, sourceId, sourceName });
  } catch (error) {
    noteFailure(attempt, error);
    return;
  }
  await tryDisplay(attempt, request.withAudio);
  await tryWithoutSound(attempt, request);
}

async function tryPlainDisplay(attempt: Attempt, request: ScreenShareRequest): Promise<void> {
  if (!attempt.stream) {
    await tryDisplayTwice(attempt);
    await tryWithoutSound(attempt, request);
  }
}

async function tryWithoutSound(attempt: Attempt, request: ScreenShareRequest): Promise<void> {
  if (!attempt.stream && request.withAudio) {
    attempt.isAudioWanted = false;
    if (await tryDisplayTwice(attempt)) {
      attempt.notice = LOST_SCREEN_SOUND;
    }
  }
}

/** A repeated request refused for want of a fresh click hides why the first one failed. */
function noteFailure(attempt: Attempt, error: unknown): void {
  if (attempt.error === null || mediaErrorName(error) !== "InvalidStateError") {
    attempt.error = error;
  }
}

/** The sound of a desktop source, in the browser engine's own older form. */
export function desktopSound(sourceId: string): object {
  return { mandatory: { chromeMediaSource: "desktop", chromeMediaSourceId: sourceId } };
}

export async function captureDesktopSource(constraints: {
  video: object | false;
  audio: object | false;
}): Promise<MediaStream> {
  return navigator.mediaDevices.getUserMedia(constraints as MediaStreamConstraints);
}

function lowerProfileNotice(requested: ScreenShareProfile, applied: ScreenShareProfile): string {
  const [wanted, used] = [requested, applied].map(
    ({ quality, fps }) => `${getScreenShareQualityLabel(quality)} ${fps} FPS`,
  );
  return `Профиль ${wanted} недоступен. Используем ${used}.`;
}
