import type { ScreenLayout } from "../session/roomState";
import type { VoiceRoom } from "../session/voiceRoom";

/** Tells the voice server how large each received screen is seen, so that it sends no more than that. */
export function followScreenLayouts({ state, signalling, remoteMedia, follow }: VoiceRoom): void {
  let told = new Map<string, ScreenLayout>();

  function tellLayouts(): void {
    const { connected, screenLayouts } = state.getState();
    const current = new Map<string, ScreenLayout>();
    for (const { producerId } of connected ? remoteMedia.consumers.values() : []) {
      const { userId = null, mediaTag } = remoteMedia.producers.get(producerId) ?? {};
      if (userId === null || mediaTag !== "screen") continue;
      const layoutProfile = screenLayouts.get(userId) ?? "default";
      current.set(producerId, layoutProfile);
      if (told.get(producerId) !== layoutProfile) {
        signalling.emitVoiceEvent("consumerLayout", { producerId, layoutProfile });
      }
    }
    told = current;
  }

  follow(() => {
    // The pictures are gathered anew whenever one comes or goes.
    const { connected, screenLayouts, remotePictures } = state.getState();
    return [connected, screenLayouts, remotePictures];
  }, tellLayouts);
}
