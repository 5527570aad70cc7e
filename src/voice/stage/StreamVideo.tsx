interface Props {
  stream: MediaStream;
  className?: string;
  /** Told whenever the picture gets another shape: its width to its height. */
  onShape?: (ratio: number) => void;
}

/** A picture without its sound, which comes from elements of its own with a volume for each member. */
export function StreamVideo({ stream, className = "", onShape }: Props) {
  function play(video: HTMLVideoElement | null): void {
    if (!video) return;
    video.defaultMuted = true;
    video.muted = true;
    video.volume = 0;
    // The same stream given again would start anew, with a black moment.
    if (video.srcObject !== stream) video.srcObject = stream;
  }
  return (
    <video
      ref={play}
      className={`vl-call-video ${className}`}
      autoPlay
      playsInline
      muted
      onResize={({ currentTarget: { videoWidth, videoHeight } }) => {
        if (videoWidth > 0 && videoHeight > 0) onShape?.(videoWidth / videoHeight);
      }}
    />
  );
}
