interface ColorCapabilities extends MediaTrackCapabilities {
  colorSpace?: string[];
}

/** Some captures come in another colour space, which viewers see as washed out. */
export async function forceSrgbTrack(track: MediaStreamTrack | null | undefined): Promise<void> {
  try {
    const { colorSpace }: ColorCapabilities = track?.getCapabilities?.() ?? {};
    if (track && colorSpace?.some((name) => name.toLowerCase() === "srgb")) {
      const advanced = [{ colorSpace: "srgb" } as MediaTrackConstraintSet];
      await track.applyConstraints({ advanced });
    }
  } catch {
    // The track stays as it was captured.
  }
}
