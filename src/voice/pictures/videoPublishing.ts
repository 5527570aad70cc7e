import type { ProducerOptions } from "mediasoup-client/types";
import type { ProducerAppData } from "../session/sending/producerAppData";
import type { VideoProducerConfig } from "./videoEncoding";

/** Publishes a track on the session's sending transport. */
export type Produce<P> = (options: ProducerOptions<ProducerAppData>) => Promise<P>;

/**
 * Tries one configuration after another, and at last none. The refusals tell how far it had to go;
 * when the bare track is refused too, that failure is the caller's.
 */
export async function produceVideoTrack<P>(
  produce: Produce<P>,
  published: { track: MediaStreamTrack; appData: ProducerAppData },
  configs: readonly VideoProducerConfig[],
): Promise<{ producer: P; refusals: unknown[] }> {
  const refusals: unknown[] = [];
  // The next attempt needs the track, and so does the next session.
  const bare = { ...published, stopTracks: false };
  for (const config of configs) {
    try {
      return { producer: await produce({ ...bare, ...config }), refusals };
    } catch (error) {
      refusals.push(error);
    }
  }
  return { producer: await produce(bare), refusals };
}
