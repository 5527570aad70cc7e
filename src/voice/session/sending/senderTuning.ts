/*
 * Sets how much of the network a published track may take, through the parameters of its WebRTC
 * sender. Both exported functions work out a ceiling and hand `tuneSender` a callback, which may
 * change the parameters as a whole and returns a second one that is asked about each encoding.
 * `tuneSender` reads the parameters, merges the answers into the encodings and gives the same
 * object back to the sender. A sender that is missing or refuses changes nothing for the caller.
 */
import { CAMERA_DEFAULT_FPS, CAMERA_DEFAULT_MAX_BITRATE } from "../../pictures/cameraCapture";
import { getOpusMaxBitrate } from "../../microphone/opusOptions";

/** Whatever sends a track; a producer without access to its sender is left as it is. */
interface TrackSending {
  readonly rtpSender?: RTCRtpSender | null;
}

type Encoding = RTCRtpEncodingParameters & { dtx?: boolean };

const MIN_CAMERA_BITRATE = 150_000;
const MAX_CAMERA_BITRATE = 4_000_000;
const HALF_SIZE_BITRATE = 650_000;
const QUARTER_SIZE_BITRATE = 180_000;

/** Lets the voice go first in a crowded network. */
export async function tuneAudioProducerSender(
  producer: TrackSending | null | undefined,
  maxAverageBitrate?: unknown,
): Promise<void> {
  const maxBitrate = getOpusMaxBitrate(maxAverageBitrate);
  await tuneSender(producer, (parameters) => {
    // Fills only a gap, while the video's tuning overrides whatever was set.
    parameters.degradationPreference ??= "maintain-framerate";
    return () => ({ maxBitrate, dtx: true });
  });
}

export async function tuneVideoProducerSender(
  producer: TrackSending | null | undefined,
  maxBitrate: unknown = CAMERA_DEFAULT_MAX_BITRATE,
): Promise<void> {
  // Zero and text that is no number become the default before the clamp: 100 gives 150,000 and 9e9
  // gives 4,000,000.
  const ceiling = Math.min(
    MAX_CAMERA_BITRATE,
    Math.max(MIN_CAMERA_BITRATE, Number(maxBitrate) || CAMERA_DEFAULT_MAX_BITRATE),
  );
  await tuneSender(producer, (parameters) => {
    // A lone encoding gets the whole ceiling, however far it is scaled down.
    const hasLayers = parameters.encodings.length > 1;
    parameters.degradationPreference = "maintain-framerate";
    return (encoding) => ({
      maxBitrate: Math.min(
        ceiling,
        hasLayers ? layerBitrate(encoding.scaleResolutionDownBy || 1) : ceiling,
      ),
      maxFramerate: Math.min(CAMERA_DEFAULT_FPS, encoding.maxFramerate ?? CAMERA_DEFAULT_FPS),
    });
  });
}

function layerBitrate(scale: number): number {
  if (scale >= 4) {
    return QUARTER_SIZE_BITRATE;
  }
  // Infinity leaves a large layer to the caller's ceiling, through its `Math.min`.
  return scale >= 2 ? HALF_SIZE_BITRATE : Infinity;
}

async function tuneSender(
  producer: TrackSending | null | undefined,
  tune: (parameters: RTCRtpSendParameters) => (encoding: Encoding) => Partial<Encoding>,
): Promise<void> {
  const sender = producer?.rtpSender;
  if (!sender?.getParameters || !sender.setParameters) {
    return;
  }
  try {
    const parameters = sender.getParameters() ?? {};
    // Comes before `tune`, which counts the encodings and would throw without a list.
    parameters.encodings = parameters.encodings?.length ? parameters.encodings : [{}];
    const tuned = tune(parameters);
    parameters.encodings = parameters.encodings.map((encoding) => ({
      ...encoding,
      ...tuned(encoding),
      priority: "high",
      networkPriority: "high",
    }));
    await sender.setParameters(parameters);
  } catch {
    // A sender that refuses goes on as it was: the track is published all the same.
  }
}
