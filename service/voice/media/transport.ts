import { randomBytes, randomUUID } from "node:crypto";
import { DtlsLink, type Fingerprint, type Identity } from "./dtls";
import type { Line, MediaPort } from "./mediaPort";
import type { Path } from "./relay";
import { isRtcp, readRtp, RTP_HEADER, rtpHeaderLength, type RtpPacket } from "./rtp";
import { SrtpReceiver, SrtpSender } from "./srtp";

interface IceParameters {
  usernameFragment: string;
  password: string;
  iceLite: true;
}

export interface Receiver {
  /** The way stands and the keys are agreed. */
  connected(): void;
  rtp(packet: RtpPacket): void;
  rtcp(reports: Buffer): void;
}

/** One line between a client and the node, for everything it sends or for everything it receives. */
export class Transport implements Line {
  readonly id = randomUUID();
  /** After a restart the client may still use the older one for a moment. */
  #ice: IceParameters[] = [newIceParameters()];
  #path: Path | null = null;
  #dtls: DtlsLink | null = null;
  #keys: { incoming: SrtpReceiver; outgoing: SrtpSender } | null = null;

  constructor(
    private readonly port: MediaPort,
    private readonly identity: Identity,
    private readonly receiver: Receiver,
  ) {
    port.join(this);
  }

  /** What the SFU client builds its side of, which has found this machine at `foundAt`. */
  offer(foundAt: string) {
    const address = this.port.addressFor(foundAt);
    const { username, credential } = this.port.relay;
    return {
      id: this.id,
      iceParameters: this.#ice[0]!,
      iceCandidates: [
        {
          foundation: "udp",
          priority: 1_076_302_079,
          ip: address,
          address,
          protocol: "udp",
          port: this.port.number,
          type: "host",
        },
      ],
      dtlsParameters: { role: "auto", fingerprints: [this.identity.fingerprint] },
      iceServers: [
        { urls: `turn:${address}:${this.port.number}?transport=udp`, username, credential },
      ],
    };
  }

  /** From now on the client with this certificate may agree on keys. */
  connect(fingerprints: Fingerprint[]): void {
    if (this.#dtls) return;
    this.#dtls = new DtlsLink(
      this.identity,
      fingerprints,
      (datagram) => this.#path?.send(datagram),
      (keys) => {
        this.#keys = {
          incoming: new SrtpReceiver(keys.incoming),
          outgoing: new SrtpSender(keys.outgoing),
        };
        this.receiver.connected();
      },
    );
  }

  restartIce(): IceParameters {
    this.#ice = [newIceParameters(), this.#ice[0]!];
    return this.#ice[0]!;
  }

  close(): void {
    this.port.leave(this);
    this.#dtls?.close();
    this.#path = null;
    this.#keys = null;
  }

  passwordOf(name: string): string | null {
    return this.#ice.find((ice) => ice.usernameFragment === name)?.password ?? null;
  }

  reached(path: Path, isChosen: boolean): void {
    if (!this.#path || isChosen) this.#path = path;
  }

  receive(datagram: Buffer): void {
    if (datagram[0]! < 128) return this.#dtls?.receive(datagram);
    const keys = this.#keys?.incoming;
    if (!keys || datagram.length < 8) return undefined;
    if (isRtcp(datagram)) {
      const reports = keys.openRtcp(datagram);
      return reports ? this.receiver.rtcp(reports) : undefined;
    }
    const headerLength = rtpHeaderLength(datagram);
    const opened = headerLength && keys.openRtp(datagram, headerLength);
    const packet = opened && readRtp(opened.packet, headerLength, opened.index);
    return packet ? this.receiver.rtp(packet) : undefined;
  }

  get isConnected(): boolean {
    return this.#keys !== null;
  }

  /** The result is what went out, to send it again if need be. */
  sendRtp(packet: Buffer, index: number): Buffer {
    const sealed = this.#keys!.outgoing.sealRtp(packet, RTP_HEADER, index);
    this.#path?.send(sealed);
    return sealed;
  }

  sendRtcp(report: Buffer): void {
    if (this.#keys) this.#path?.send(this.#keys.outgoing.sealRtcp(report));
  }

  resend(sealed: Buffer): void {
    this.#path?.send(sealed);
  }
}

function newIceParameters(): IceParameters {
  return {
    usernameFragment: randomBytes(8).toString("hex"),
    password: randomBytes(16).toString("hex"),
    iceLite: true,
  };
}
