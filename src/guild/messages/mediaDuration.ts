/** The length of a sound in seconds; a recording without one in its head tells it by what can be played. */
export function resolveMediaDuration(media: HTMLMediaElement): number | null {
  const { duration, seekable } = media;
  const lastSecond = seekable.length > 0 ? seekable.end(seekable.length - 1) : NaN;
  return [duration, lastSecond].find((value) => Number.isFinite(value) && value > 0) ?? null;
}
