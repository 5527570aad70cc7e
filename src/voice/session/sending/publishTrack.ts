import type { types } from "mediasoup-client";
import type { OwnProducer } from "./producers";
import type { ProducerAppData } from "./producerAppData";
import type { RoomTransport } from "../roomSession";

/** What the service said against a track, by the data that the track was published with. */
const refusals = new WeakMap<object, unknown>();

/**
 * Asks the service for every track that is published here. Told of a refusal, the media client takes the
 * track back while it works on the next one already, and two changes at a time break the connection for
 * good. So it hears of none, and what is refused is closed, which it does in its turn.
 */
export function answerProduce(
  transport: RoomTransport,
  ask: (request: Record<string, unknown>) => Promise<{ id: string }>,
): void {
  transport.on("produce", ({ kind, rtpParameters, appData }, onProduced) => {
    ask({ kind, rtpParameters, appData }).then(onProduced, (error: unknown) => {
      refusals.set(appData, error);
      onProduced({ id: "refused" });
    });
  });
}

/** Fails with the service's refusal. */
export async function publishTrack(
  transport: RoomTransport,
  options: types.ProducerOptions<ProducerAppData>,
): Promise<OwnProducer> {
  // The next attempt may come with the same data.
  const appData = options.appData && { ...options.appData };
  const producer = await transport.produce({ ...options, appData });
  if (!refusals.has(producer.appData)) return producer;
  producer.close();
  throw refusals.get(producer.appData);
}
