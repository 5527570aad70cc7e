const SCREEN_LABELS = ["screen", "display", "window", "monitor", "tab"];

/** A guess from the track itself, for a video whose producer does not say that it is a screen. */
export function isScreenVideoTrack(track: MediaStreamTrack | null | undefined): boolean {
  if (!track) {
    return false;
  }
  const { displaySurface } = track.getSettings?.() ?? {};
  if (displaySurface && displaySurface !== "camera") {
    return true;
  }
  const label = (track.label ?? "").toLowerCase();
  return SCREEN_LABELS.some((word) => label.includes(word)) || track.contentHint === "detail";
}
