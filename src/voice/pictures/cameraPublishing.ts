import {
  getVoiceCameraCompatibilityConfig,
  getVoiceCameraConstraints,
  getVoiceCameraProducerConfig,
} from "./cameraCapture";
import { tuneVideoProducerSender } from "../session/sending/senderTuning";
import { forceSrgbTrack } from "./srgbTrack";
import { type Produce, produceVideoTrack } from "./videoPublishing";

/** The empty text is the system's default camera. Only the stream ends the capture. */
export async function captureCamera(deviceId: string): Promise<MediaStream> {
  const video = getVoiceCameraConstraints(deviceId);
  const stream = await navigator.mediaDevices.getUserMedia({ video });
  const track = stream.getVideoTracks()[0];
  if (track) {
    try {
      // Some cameras take the size only once they run.
      await track.applyConstraints(video);
    } catch {
      // The picture is sent as it comes.
    }
    await forceSrgbTrack(track);
    track.contentHint = "motion";
  }
  return stream;
}

/** The refusals tell how it is published: in three sizes, in one, or without an encoding of ours. */
export async function produceCameraTrack<P extends { readonly rtpSender?: RTCRtpSender }>(
  track: MediaStreamTrack,
  produce: Produce<P>,
): Promise<{ producer: P; refusals: unknown[] }> {
  const published = await produceVideoTrack(produce, { track, appData: { mediaTag: "camera" } }, [
    getVoiceCameraProducerConfig(),
    getVoiceCameraCompatibilityConfig(),
  ]);
  void tuneVideoProducerSender(published.producer);
  return published;
}
