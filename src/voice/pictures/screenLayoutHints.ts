import type { GuildVoiceRoom } from "../session/voiceRoom";

/** Tells the voice server how large each received screen is seen, so that it sends no more than that. */
export function followScreenLayouts({
  state,
  signalling,
  remoteMedia,
  follow,
}: GuildVoiceRoom): void {
  let told = new Map<string, string>();

  function tellLayouts(): void {
    const { connected, fullscreenScreenUserId } = state.getState();
    const current = new Map<string, string>();
    for (const { producerId } of connected ? remoteMedia.consumers.values() : []) {
      const { userId = null, mediaTag } = remoteMedia.producers.get(producerId) ?? {};
      if (userId === null || mediaTag !== "screen") continue;
      const layoutProfile = userId === fullscreenScreenUserId ? "fullscreen" : "default";
      current.set(producerId, layoutProfile);
      if (told.get(producerId) !== layoutProfile) {
        signalling.emitVoiceEvent("voice.consumerLayout", { producerId, layoutProfile });
      }
    }
    told = current;
  }

  follow(() => {
    // The pictures are gathered anew whenever one comes or goes.
    const { connected, fullscreenScreenUserId, remotePictures } = state.getState();
    return [connected, fullscreenScreenUserId, remotePictures];
  }, tellLayouts);
}
