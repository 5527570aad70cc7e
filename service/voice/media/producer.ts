import { randomUUID } from "node:crypto";
import { carriedCodec, extensionIds, type MediaKind, type RtpParameters } from "./capabilities";
import { IncomingStream } from "./incomingStream";
import { writeKeyFrameRequest, writeMissing, type Report } from "./rtcp";
import type { RtpPacket } from "./rtp";

/** Whoever gets the track. */
interface Receiver {
  forward(packet: RtpPacket, layer: number, now: number): void;
  passSenderReport(report: Report & { kind: "sender" }, layer: number): void;
  /** The track pauses. */
  interrupt(): void;
}

/** A track that a client sends: one stream, or the same picture in several sizes, the smallest first. */
export class Producer {
  readonly id = randomUUID();
  readonly consumers = new Set<Receiver>();
  readonly codecParameters: RtpParameters["codecs"][number]["parameters"];
  readonly #codec: RtpParameters["codecs"][number];
  readonly #streams: (IncomingStream | null)[];
  #paused = false;

  /** Null when the client offers nothing that the node carries. */
  static of(
    kind: MediaKind,
    parameters: RtpParameters,
    report: (packet: Buffer) => void,
  ): Producer | null {
    const codec = carriedCodec(kind, parameters);
    return codec ? new Producer(kind, parameters, codec, report) : null;
  }

  private constructor(
    readonly kind: MediaKind,
    private readonly parameters: RtpParameters,
    codec: RtpParameters["codecs"][number],
    private readonly report: (packet: Buffer) => void,
  ) {
    this.#codec = codec;
    this.codecParameters = codec.parameters;
    this.#streams = parameters.encodings.map(() => null);
  }

  get isPaused(): boolean {
    return this.#paused;
  }

  pause(): void {
    this.#paused = true;
    for (const consumer of this.consumers) consumer.interrupt();
  }

  resume(): void {
    this.#paused = false;
    this.#streams.forEach((_, layer) => this.askForKeyFrame(layer));
  }

  /** Which of the track's streams the packet belongs to; -1 when it is none of this track's. */
  layerOf(packet: RtpPacket): number {
    const known = this.#streams.findIndex((stream) => stream?.source === packet.source);
    if (known >= 0) return known;
    const { encodings, mid } = this.parameters;
    const named = encodings.findIndex(({ ssrc }) => ssrc === packet.source);
    if (named >= 0) return named;
    // Streams in several sizes come without a source number: their first packets name track and size.
    const ids = extensionIds(this.parameters);
    const told = (id: number | undefined) => id && packet.extensions.get(id)?.toString();
    if (!mid || told(ids.mid) !== mid) return -1;
    const rid = told(ids.rid);
    return encodings.findIndex((encoding) => encoding.rid !== undefined && encoding.rid === rid);
  }

  receive(packet: RtpPacket, layer: number, now: number): void {
    if (packet.payloadType !== this.#codec.payloadType) return;
    let stream = this.#streams[layer];
    if (stream?.source !== packet.source) {
      stream = new IncomingStream(packet.source, this.#codec.clockRate, packet.index);
      this.#streams[layer] = stream;
    }
    stream.receive(packet, now);
    if (this.kind === "video") {
      const missing = stream.missing(now);
      if (missing.length) this.report(writeMissing(stream.source, missing));
    }
    if (this.#paused) return;
    for (const consumer of this.consumers) consumer.forward(packet, layer, now);
  }

  senderReported(report: Report & { kind: "sender" }, now: number): void {
    const layer = this.#streams.findIndex((stream) => stream?.source === report.source);
    this.#streams[layer]?.senderReported(report.ntp, now);
    for (const consumer of this.consumers) consumer.passSenderReport(report, layer);
  }

  askForKeyFrame(layer: number, now = performance.now()): void {
    const stream = this.#streams[layer];
    if (this.kind === "audio" || !stream?.mayAskForKeyFrame(now)) return;
    this.report(writeKeyFrameRequest(stream.source));
  }

  sends(source: number): boolean {
    return this.#streams.some((stream) => stream?.source === source);
  }

  get streams(): IncomingStream[] {
    return this.#streams.filter((stream) => stream !== null);
  }

  /** The largest size that is being sent: browsers stop the larger ones on a weak line. */
  largestLayer(now: number): number {
    return this.#streams.findLastIndex((stream) => stream?.isLive(now));
  }

  smallestLayer(now: number): number {
    return this.#streams.findIndex((stream) => stream?.isLive(now));
  }
}
