/*
 * Gathers what a room needs from the browser and joins it with the stores the caller passes in.
 * The gateway's socket is the shared one, and its address is worked out at once. Node sockets, the
 * media library, streams and audio come from functions, so they are made only when the room asks
 * for them.
 */
import { pageClock } from "../../core/clock";
import { resolveSocketBaseUrl } from "../../core/api/baseAddresses";
import { onCountedPress } from "../../core/countedPress";
import { beforeLeaving } from "../../core/gateway/lastWords";
import { socket } from "../../core/gateway/socket";
import { lazyImportWithRecovery } from "../../core/lazyImport";
import { playToggleOffSound, playToggleOnSound } from "../../core/sounds";
import { createVoiceAudioContext } from "./sound/voiceAudioContext";
import { resolveVoiceJoinHints } from "./joining/voiceNodes";
import { onVoiceSettings } from "../settings/voiceSettings";
import { createDedicatedVoiceSocket } from "./line/voiceSocket";
import type { RoomDependencies } from "./roomDependencies";

/** What a room on a page has around it. */
export function pageDependencies(
  stores: Pick<RoomDependencies, "voice" | "callUi" | "session">,
): RoomDependencies {
  return {
    ...stores,
    gateway: socket,
    gatewayUrl: resolveSocketBaseUrl(),
    createNodeSocket: createDedicatedVoiceSocket,
    rankNodes: resolveVoiceJoinHints,
    // The type import is erased, so mediasoup-client is fetched only when load is called, not with
    // the page.
    async loadDevice() {
      const load = (): Promise<typeof import("mediasoup-client")> => import("mediasoup-client");
      return (await lazyImportWithRecovery(load, "voice-room")).Device;
    },
    onSettings: onVoiceSettings,
    playToggleSound: (isOn) => (isOn ? playToggleOnSound() : playToggleOffSound()),
    // Read at the call, so a value put on the window later is still seen.
    diagnostics: () => window.__vlMediaDiag,
    clock: pageClock,
    page: {
      onHide: beforeLeaving,
      // The event comes on hiding as well as on showing; the job runs only for the latter.
      onVisible: (job) =>
        listen(document, "visibilitychange", () => {
          if (document.visibilityState === "visible") job();
        }),
      onPress: onCountedPress,
    },
    media: {
      createStream: () => new MediaStream(),
      createAudio: createVoiceAudioContext,
    },
  };
}

function listen(target: EventTarget, event: string, job: () => void): () => void {
  // Before any view can keep the event to itself.
  target.addEventListener(event, job, true);
  // The capture flag has to be the same as when adding, or the browser finds no such listener and
  // the job stays attached.
  return () => target.removeEventListener(event, job, true);
}
