import { speak } from "./knownVoice";

/** Counts what a page captures, and lets its microphones say what is known. To be called before anything is captured. */
export function watchCaptures() {
  const microphones: MediaStreamTrack[] = [];
  let cameras = 0;
  const capture = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  navigator.mediaDevices.getUserMedia = async (constraints) => {
    const stream = await capture(constraints);
    speak(stream);
    microphones.push(...stream.getAudioTracks());
    cameras += stream.getVideoTracks().length;
    return stream;
  };
  const running = () => microphones.filter(({ readyState }) => readyState === "live");

  return {
    unplugMicrophone: (): void => {
      for (const track of running()) {
        track.stop();
        // Whoever stops a track himself is not told.
        track.dispatchEvent(new Event("ended"));
      }
    },
    /** `cameras` tells how often one was asked for. */
    now: () => ({ microphones: running().length, cameras }),
  };
}
