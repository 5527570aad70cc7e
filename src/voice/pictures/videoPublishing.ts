import type { ProducerOptions } from "mediasoup-client/types";
import type { ProducerAppData } from "../session/producerAppData";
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
  for (const config of configs) {
    try {
      // A refusal would end the track, which the next attempt needs.
      const options = { ...published, ...config, stopTracks: false };
      return { producer: await produce(options), refusals };
    } catch (error) {
      refusals.push(error);
    }
  }
  return { producer: await produce(published), refusals };
}
