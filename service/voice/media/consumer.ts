import { randomInt, randomUUID } from "node:crypto";
import { routerCodec } from "./capabilities";
import type { Producer } from "./producer";
import { writeSenderReport, type Report } from "./rtcp";
import { writeRtp, type RtpPacket } from "./rtp";
import { Splice } from "./splice";
import { startsKeyFrame } from "./vp8";

/** Packets kept for a client that has missed some. */
const KEPT = 512;
/** In opus. */
const SILENCE = Buffer.from([0xfc, 0xff, 0xfe]);
const SILENCE_MS = 20;

export interface Outlet {
  /** Before that nothing can be sent, and a key frame would be asked for in vain. */
  readonly isConnected: boolean;
  /** Encrypts and sends; the result is what went out. */
  sendRtp(packet: Buffer, index: number): Buffer;
  sendRtcp(packet: Buffer): void;
  resend(sealed: Buffer): void;
}

/** A track as another client receives it. */
export class Consumer {
  readonly id = randomUUID();
  readonly source = randomInt(1, 0x100000000);
  readonly #splice: Splice;
  readonly #sent = new Map<number, Buffer>();
  #packets = 0;
  #bytes = 0;
  #isPaused = true;
  /** Somebody who may not hear gets no sound, whatever his client asks for. */
  #isSilenced = false;
  #wantsSmall = false;
  #layer = 0;

  constructor(
    readonly producer: Producer,
    private readonly outlet: Outlet,
    /** Never used again on its line, not even when the consumer has gone. */
    private readonly mid: string,
    private readonly name: string,
  ) {
    this.#splice = new Splice(producer.kind, performance.now());
    producer.consumers.add(this);
  }

  /** In the words of the SFU client. */
  get rtpParameters() {
    const { mimeType, preferredPayloadType, clockRate, channels, rtcpFeedback } = {
      channels: undefined,
      ...routerCodec(this.producer.kind),
    };
    const { codecParameters: parameters } = this.producer;
    return {
      mid: this.mid,
      codecs: [
        {
          mimeType,
          payloadType: preferredPayloadType,
          clockRate,
          channels,
          parameters,
          rtcpFeedback,
        },
      ],
      headerExtensions: [],
      encodings: [{ ssrc: this.source }],
      // Browsers play tracks of one name in step.
      rtcp: { cname: this.name, reducedSize: true, mux: true },
    };
  }

  resume(): void {
    this.#isPaused = false;
    this.refresh();
  }

  silence(isSilenced: boolean): void {
    this.#isSilenced = isSilenced;
    if (isSilenced) this.interrupt();
  }

  /** Small pictures do for small places. */
  prefer(isSmall: boolean): void {
    this.#wantsSmall = isSmall;
    this.refresh();
  }

  /** What comes next has no connection with what came before. */
  interrupt(): void {
    this.#splice.end();
  }

  /** The client can't go on without a whole picture. */
  refresh(): void {
    if (this.#isPaused || !this.outlet.isConnected) return;
    this.producer.askForKeyFrame(this.#wantedLayer(performance.now()));
  }

  forward(packet: RtpPacket, layer: number, now: number): void {
    if (this.#isPaused || this.#isSilenced || !this.outlet.isConnected) return;
    const isVideo = this.producer.kind === "video";
    const isKeyFrame = isVideo && startsKeyFrame(packet.payload);
    if (!this.#splice.hasBegun || layer !== this.#layer) {
      if (isVideo && layer !== this.#wantedLayer(now)) return;
      if (isVideo && !isKeyFrame) return this.producer.askForKeyFrame(layer, now);
      this.#layer = layer;
      if (!isVideo) this.#beginWithSilence(packet, now - SILENCE_MS);
      this.#splice.begin(packet, now);
    }
    if (packet.payload.length === 0) return this.#splice.drop(packet);
    return this.#send(packet, now);
  }

  /** A voice is told by what it was before. Who has missed that would hear it begin with a loud crack. */
  #beginWithSilence(packet: RtpPacket, now: number): void {
    const silence = { ...packet, payload: SILENCE };
    this.#splice.begin(silence, now);
    this.#send(silence, now);
  }

  #send(packet: RtpPacket, now: number): void {
    const placed = this.#splice.place(packet, now);
    if (!placed) return;
    const payloadType = routerCodec(this.producer.kind).preferredPayloadType;
    const bytes = writeRtp({ ...placed, payloadType, source: this.source });
    const sealed = this.outlet.sendRtp(bytes, placed.index);
    this.#packets++;
    this.#bytes += placed.payload.length;
    if (this.producer.kind === "video") this.#keep(placed.index, sealed);
  }

  passSenderReport({ ntp, timestamp }: Report & { kind: "sender" }, layer: number): void {
    if (layer !== this.#layer || !this.#splice.hasBegun || this.#packets === 0) return;
    const sent = { packets: this.#packets, bytes: this.#bytes };
    const own = this.#splice.timestampOf(timestamp);
    this.outlet.sendRtcp(writeSenderReport(this.source, { ntp, timestamp: own, ...sent }));
  }

  resend(sequences: number[]): void {
    for (const sequence of sequences) {
      const sealed = this.#sent.get(sequence);
      if (sealed) this.outlet.resend(sealed);
    }
  }

  #wantedLayer(now: number): number {
    const { producer } = this;
    return Math.max(0, this.#wantsSmall ? producer.smallestLayer(now) : producer.largestLayer(now));
  }

  #keep(index: number, sealed: Buffer): void {
    this.#sent.set(index % 0x10000, sealed);
    this.#sent.delete((index - KEPT) & 0xffff);
  }
}
