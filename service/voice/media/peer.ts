/*
 * Ties a client's transports to the tracks it sends and receives: each transport has a line with
 * its own producers and consumers. Incoming media goes to the first producer that claims the
 * packet, incoming reports to the producer or consumer with their source number. In the other
 * direction, report() tells the client how its streams arrive. The producer given to consume() may
 * belong to another peer, so closing a consumer touches the producer's set as well as the line's.
 */
import type { MediaKind, RtpCapabilities, RtpParameters } from "./capabilities";
import { canPlay } from "./capabilities";
import { Consumer } from "./consumer";
import type { Fingerprint, Identity } from "./dtls";
import type { MediaPort } from "./mediaPort";
import { Producer } from "./producer";
import { readReports, writeBitrate, writeReceiverReport } from "./rtcp";
import type { RtpPacket } from "./rtp";
import { Transport } from "./transport";

/** More than any camera sends, so that the browser alone decides. */
const MOST_BITS_PER_SECOND = 30_000_000;

interface Line {
  transport: Transport;
  producers: Set<Producer>;
  consumers: Set<Consumer>;
  /** Counts the consumers that ever were. */
  consumed: number;
}

/** Everything that one client sends and receives. What it names and doesn't have gives null. */
export class Peer {
  readonly #lines = new Map<string, Line>();

  constructor(
    private readonly port: MediaPort,
    private readonly identity: Identity,
    private readonly closed: (peer: Peer) => void,
  ) {}

  openTransport(address: string): ReturnType<Transport["offer"]> {
    const line: Line = {
      transport: new Transport(this.port, this.identity, {
        // These callbacks use `line` while it is still being built, so they must not run inside
        // the Transport constructor: that would throw a ReferenceError.
        connected: () => line.consumers.forEach((consumer) => consumer.refresh()),
        rtp: (packet) => receiveMedia(line, packet),
        rtcp: (reports) => receiveReports(line, reports),
      }),
      producers: new Set(),
      consumers: new Set(),
      consumed: 0,
    };
    this.#lines.set(line.transport.id, line);
    return line.transport.offer(address);
  }

  get transportCount(): number {
    return this.#lines.size;
  }

  transport(id: string): Transport | null {
    return this.#lines.get(id)?.transport ?? null;
  }

  /**
   * True says only that the transport exists, not that the connection came about.
   */
  connect(transportId: string, fingerprints: Fingerprint[]): boolean {
    this.transport(transportId)?.connect(fingerprints);
    return this.#lines.has(transportId);
  }

  produce(transportId: string, kind: MediaKind, parameters: RtpParameters): Producer | null {
    const line = this.#lines.get(transportId);
    // Key frame requests and lists of missing packets go back over the transport that the track
    // belongs to.
    const report = (packet: Buffer): void => line?.transport.sendRtcp(packet);
    const producer = line ? Producer.of(kind, parameters, report) : null;
    if (producer) line?.producers.add(producer);
    return producer;
  }

  /** `name` is shared by the tracks that belong together. */
  consume(
    transportId: string,
    producer: Producer,
    capabilities: RtpCapabilities,
    name: string,
  ): Consumer | null {
    const line = this.#lines.get(transportId);
    if (!line || !canPlay(producer.kind, capabilities)) return null;
    // Who asks again has not got the first one, and would cost everybody time by receiving a track a thousand times.
    for (const earlier of this.consumersOf(producer)) this.closeConsumer(earlier);
    // The count never goes down: with "0" closed and "1" still open, the next is "2", where the
    // size of the set would give "1" twice.
    const consumer = new Consumer(producer, line.transport, String(line.consumed++), name);
    line.consumers.add(consumer);
    return consumer;
  }

  /**
   * A new array each time, so that callers can close consumers while they loop over it.
   */
  get consumers(): Consumer[] {
    return [...this.#lines.values()].flatMap((line) => [...line.consumers]);
  }

  consumersOf(producer: Producer): Consumer[] {
    return this.consumers.filter((consumer) => consumer.producer === producer);
  }

  closeProducer(producer: Producer): void {
    for (const line of this.#lines.values()) line.producers.delete(producer);
  }

  /**
   * Taken out of the producer's set, it gets no more packets; taken out of the line's, no more
   * reports find it.
   */
  closeConsumer(consumer: Consumer): void {
    consumer.producer.consumers.delete(consumer);
    for (const line of this.#lines.values()) line.consumers.delete(consumer);
  }

  close(): void {
    // Goes first, because the consumers are found through the lines, which are cleared below.
    for (const consumer of this.consumers) this.closeConsumer(consumer);
    for (const { transport } of this.#lines.values()) transport.close();
    this.#lines.clear();
    this.closed(this);
  }

  /** Once a second: browsers send better pictures only while they hear that the last ones arrive. */
  report(now: number): void {
    for (const { transport, producers } of this.#lines.values()) {
      const streams = [...producers].flatMap((producer) => producer.streams);
      // A producer has no stream until its first packet of the right payload type has come.
      if (!streams.length) continue;
      const sources = streams.map((stream) => stream.source);
      transport.sendRtcp(
        Buffer.concat([
          writeReceiverReport(streams.map((stream) => stream.report(now))),
          writeBitrate(sources, MOST_BITS_PER_SECOND),
        ]),
      );
    }
  }
}

function receiveMedia(line: Line, packet: RtpPacket): void {
  const now = performance.now();
  for (const producer of line.producers) {
    // Layer 0 is a valid answer; only -1 means that the packet belongs to another track.
    const layer = producer.layerOf(packet);
    if (layer >= 0) return producer.receive(packet, layer, now);
  }
  return undefined;
}

function receiveReports(line: Line, packet: Buffer): void {
  const now = performance.now();
  for (const report of readReports(packet)) {
    if (report.kind === "sender") {
      // A sender report is about what the client sends; the other kinds are about what it
      // receives, so they look among the consumers.
      const sender = [...line.producers].find((producer) => producer.sends(report.source));
      sender?.senderReported(report, now);
      continue;
    }
    const consumer = [...line.consumers].find((one) => one.source === report.source);
    if (report.kind === "keyFrame") consumer?.refresh();
    else consumer?.resend(report.sequences);
  }
}
