import { getOpusMaxBitrate } from "../microphone/opusOptions";
import { screenAppData } from "../session/sending/producerAppData";
import { getScreenTrackConstraints } from "./screenCapture";
import {
  ENABLE_SCREEN_SIMULCAST,
  getScreenProducerCompatibilityConfig,
  getScreenProducerConfig,
} from "./screenProducer";
import {
  captureDesktopSource,
  desktopSound,
  LOST_SCREEN_SOUND,
  type ScreenCapture,
} from "./screenShareCapture";
import { forceSrgbTrack } from "./srgbTrack";
import { type Produce, produceVideoTrack } from "./videoPublishing";

interface PublishedPicture<P> {
  producer: P;
  track: MediaStreamTrack;
  /** What the voice node refused before it took the track. */
  refusals: unknown[];
}

/**
 * Null when the capture holds no picture, or the user has ended it already; fails when the voice node refuses it in
 * every form.
 */
export async function publishScreenPicture<P>(
  { stream, appliedProfile }: ScreenCapture,
  produce: Produce<P>,
): Promise<PublishedPicture<P> | null> {
  const track = stream.getVideoTracks()[0];
  if (!track) {
    return null;
  }
  const { quality, fps } = appliedProfile;
  try {
    await track.applyConstraints(getScreenTrackConstraints(quality, fps));
  } catch {
    // The source can't be scaled: it is sent as it comes.
  }
  await forceSrgbTrack(track);
  track.contentHint = "detail";
  if (track.readyState === "ended") return null;

  const single = getScreenProducerCompatibilityConfig(quality, fps);
  const configs = ENABLE_SCREEN_SIMULCAST
    ? [getScreenProducerConfig(quality, fps), single]
    : [single];
  const published = { track, appData: screenAppData(appliedProfile) };
  return { track, ...(await produceVideoTrack(produce, published, configs)) };
}

/** The sound of what is shared; a share without its sound goes on, with a notice for the user. */
export async function publishScreenSound<P>(
  { stream, isAudioWanted, desktopSourceId }: ScreenCapture,
  produce: Produce<P>,
): Promise<{ producer: P | null; notice: string | null }> {
  const captured = stream.getAudioTracks()[0];
  if (!isAudioWanted) {
    captured?.stop();
    return { producer: null, notice: null };
  }
  const track = captured ?? (await captureSoundAlone(desktopSourceId));
  if (!track) {
    return { producer: null, notice: LOST_SCREEN_SOUND };
  }
  try {
    return { producer: await produceScreenSound(track, produce), notice: null };
  } catch {
    track.stop();
    return { producer: null, notice: LOST_SCREEN_SOUND };
  }
}

/** A refusal leaves the track running. */
export function produceScreenSound<P>(track: MediaStreamTrack, produce: Produce<P>): Promise<P> {
  return produce({
    track,
    appData: { mediaTag: "screen-audio" },
    codecOptions: { opusStereo: true, opusMaxAverageBitrate: getOpusMaxBitrate() },
    stopTracks: false,
  });
}

async function captureSoundAlone(sourceId: string | null): Promise<MediaStreamTrack | undefined> {
  if (!sourceId) {
    return undefined;
  }
  try {
    const constraints = { audio: desktopSound(sourceId), video: false as const };
    return (await captureDesktopSource(constraints)).getAudioTracks()[0];
  } catch {
    return undefined;
  }
}
