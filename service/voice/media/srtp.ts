import { createCipheriv, createDecipheriv } from "node:crypto";

/** What the handshake gives for one direction: a key of 16 bytes and a salt of 12. */
export interface MasterKey {
  key: Buffer;
  salt: Buffer;
}

const TAG = 16;
const RTCP_HEADER = 8;
const ENCRYPTED = 0x80000000;
/** How far back a packet may come late; older ones and repeats are dropped. */
const WINDOW = 1024;
/** Browsers begin a new stream with each camera and screen; the one unheard for longest makes room. */
const MOST_SOURCES = 200;

/** Encrypts what goes to a client. */
export class SrtpSender {
  readonly #rtp: MasterKey;
  readonly #rtcp: MasterKey;
  #rtcpIndex = 0;

  constructor(master: MasterKey) {
    this.#rtp = deriveKey(master, 0);
    this.#rtcp = deriveKey(master, 3);
  }

  /** `index` is the sequence number counted on beyond its 16 bits. */
  sealRtp(packet: Buffer, headerLength: number, index: number): Buffer {
    const header = packet.subarray(0, headerLength);
    const nonce = rtpNonce(this.#rtp.salt, packet.readUInt32BE(8), index);
    return Buffer.concat([
      header,
      seal(this.#rtp.key, nonce, header, packet.subarray(headerLength)),
    ]);
  }

  sealRtcp(packet: Buffer): Buffer {
    const trailer = Buffer.alloc(4);
    trailer.writeUInt32BE((ENCRYPTED | this.#rtcpIndex) >>> 0);
    const header = packet.subarray(0, RTCP_HEADER);
    const nonce = rtcpNonce(this.#rtcp.salt, packet.readUInt32BE(4), this.#rtcpIndex);
    this.#rtcpIndex = (this.#rtcpIndex + 1) % ENCRYPTED;
    const signed = Buffer.concat([header, trailer]);
    const body = seal(this.#rtcp.key, nonce, signed, packet.subarray(RTCP_HEADER));
    return Buffer.concat([header, body, trailer]);
  }
}

interface Received {
  highest: number;
  /** The last packet seen in each place of the window. */
  seen: Float64Array;
}

/** Decrypts what a client sends; null for whatever the client has not sent, or sent before. */
export class SrtpReceiver {
  readonly #rtp: MasterKey;
  readonly #rtcp: MasterKey;
  readonly #sources = new Map<number, Received>();

  constructor(master: MasterKey) {
    this.#rtp = deriveKey(master, 0);
    this.#rtcp = deriveKey(master, 3);
  }

  openRtp(packet: Buffer, headerLength: number): { packet: Buffer; index: number } | null {
    if (packet.length < headerLength + TAG) return null;
    const source = packet.readUInt32BE(8);
    const known = this.#sources.get(source);
    const index = indexOf(packet.readUInt16BE(2), known?.highest);
    if (index < 0) return null;
    if (known && (index <= known.highest - WINDOW || known.seen[index % WINDOW] === index)) {
      return null;
    }
    const header = packet.subarray(0, headerLength);
    const nonce = rtpNonce(this.#rtp.salt, source, index);
    const payload = open(this.#rtp.key, nonce, header, packet.subarray(headerLength));
    if (!payload) return null;
    const received = known ?? { highest: index, seen: new Float64Array(WINDOW).fill(-1) };
    received.highest = Math.max(received.highest, index);
    received.seen[index % WINDOW] = index;
    this.#sources.delete(source);
    this.#sources.set(source, received);
    const [oldest] = this.#sources.keys();
    if (this.#sources.size > MOST_SOURCES) this.#sources.delete(oldest!);
    return { packet: Buffer.concat([header, payload]), index };
  }

  openRtcp(packet: Buffer): Buffer | null {
    if (packet.length < RTCP_HEADER + TAG + 4) return null;
    const trailer = packet.subarray(packet.length - 4);
    const index = trailer.readUInt32BE() % ENCRYPTED;
    const header = packet.subarray(0, RTCP_HEADER);
    const nonce = rtcpNonce(this.#rtcp.salt, packet.readUInt32BE(4), index);
    const signed = Buffer.concat([header, trailer]);
    const body = packet.subarray(RTCP_HEADER, packet.length - 4);
    const payload = open(this.#rtcp.key, nonce, signed, body);
    return payload && Buffer.concat([header, payload]);
  }
}

/** The round of the 16-bit number that lies nearest to the highest packet so far. */
function indexOf(sequence: number, highest: number | undefined): number {
  if (highest === undefined) return sequence;
  const index = highest - (highest % 0x10000) + sequence;
  if (index - highest > 0x8000) return index - 0x10000;
  return highest - index > 0x8000 ? index + 0x10000 : index;
}

/** Labels: 0 and 2 make key and salt for media, 3 and 5 for reports. */
function deriveKey({ key, salt }: MasterKey, label: 0 | 3): MasterKey {
  const derive = (own: number, length: number): Buffer => {
    const counter = Buffer.alloc(16);
    salt.copy(counter);
    counter[7]! ^= own;
    return createCipheriv("aes-128-ctr", key, counter).update(Buffer.alloc(length));
  };
  return { key: derive(label, 16), salt: derive(label + 2, 12) };
}

function rtpNonce(salt: Buffer, source: number, index: number): Buffer {
  const nonce = Buffer.alloc(12);
  nonce.writeUInt32BE(source, 2);
  nonce.writeUIntBE(index, 6, 6);
  return masked(nonce, salt);
}

function rtcpNonce(salt: Buffer, source: number, index: number): Buffer {
  const nonce = Buffer.alloc(12);
  nonce.writeUInt32BE(source, 2);
  nonce.writeUInt32BE(index, 8);
  return masked(nonce, salt);
}

function masked(nonce: Buffer, salt: Buffer): Buffer {
  for (let at = 0; at < nonce.length; at++) nonce[at]! ^= salt[at]!;
  return nonce;
}

function seal(key: Buffer, nonce: Buffer, signed: Buffer, plain: Buffer): Buffer {
  const cipher = createCipheriv("aes-128-gcm", key, nonce).setAAD(signed);
  return Buffer.concat([cipher.update(plain), cipher.final(), cipher.getAuthTag()]);
}

function open(key: Buffer, nonce: Buffer, signed: Buffer, sealed: Buffer): Buffer | null {
  const end = sealed.length - TAG;
  const decipher = createDecipheriv("aes-128-gcm", key, nonce, { authTagLength: TAG });
  decipher.setAAD(signed).setAuthTag(sealed.subarray(end));
  const plain = decipher.update(sealed.subarray(0, end));
  try {
    decipher.final();
    return plain;
  } catch {
    // Not written with this key: somebody else's, or damaged on the way.
    return null;
  }
}
