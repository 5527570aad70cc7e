/** Minutes and seconds: 0:07, 12:30, 60:00. */
export function formatDuration(seconds: number | null | undefined): string {
  const whole = Math.max(0, Math.floor(seconds || 0));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, "0")}`;
}

/** The length of a sound in seconds; a recording without one in its head tells it by what can be played. */
export function resolveMediaDuration(media: HTMLMediaElement): number | null {
  const { duration, seekable } = media;
  const lastSecond = seekable.length > 0 ? seekable.end(seekable.length - 1) : NaN;
  return [duration, lastSecond].find((value) => Number.isFinite(value) && value > 0) ?? null;
}
