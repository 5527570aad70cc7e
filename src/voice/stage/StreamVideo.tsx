interface Props {
  stream: MediaStream;
  className?: string;
}

/** A picture without its sound, which comes from elements of its own with a volume for each member. */
export function StreamVideo({ stream, className = "" }: Props) {
  function play(video: HTMLVideoElement | null): void {
    if (!video) return;
    video.defaultMuted = true;
    video.muted = true;
    video.volume = 0;
    // The same stream given again would start anew, with a black moment.
    if (video.srcObject !== stream) video.srcObject = stream;
  }
  return <video ref={play} className={`vl-call-video ${className}`} autoPlay playsInline muted />;
}
