/** Watches a captured microphone: it ends by itself when the device is unplugged or taken away. */
export function bindVoiceRawTrackEnded({
  rawTrack,
  shouldIgnore = () => false,
  onEnded,
}: {
  rawTrack: MediaStreamTrack | null | undefined;
  shouldIgnore?: () => boolean;
  onEnded: () => void;
}): void {
  if (rawTrack) {
    rawTrack.onended = () => {
      if (!shouldIgnore()) {
        onEnded();
      }
    };
  }
}
