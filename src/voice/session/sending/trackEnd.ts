/**
 * Runs `react` when the track ends by itself: the device is gone, or the user has ended the share outside the page.
 * That may have been while the track was on its way to the others, and is not told again.
 */
export function whenTrackEnds(track: MediaStreamTrack | null | undefined, react: () => void): void {
  if (track?.readyState === "ended") react();
  else track?.addEventListener("ended", react);
}
