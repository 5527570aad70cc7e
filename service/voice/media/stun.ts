/*
 * Reads and writes STUN messages, a 20-byte header followed by attributes padded to four bytes.
 * Reading checks the framing and collects the attributes, and leaves it to the caller to test the
 * signature with a key of his choice. Writing appends the signature first and the fingerprint
 * last, and sets the length field anew for each, because each sum covers a length that already
 * counts its own attribute.
 */
import { createHmac, timingSafeEqual } from "node:crypto";
import { crc32 } from "node:zlib";

/** The messages by which a browser finds a way to the node, and by which it speaks to the relay. */
export interface StunMessage {
  type: number;
  transactionId: Buffer;
  attributes: Map<number, Buffer>;
  /** Whether whoever sent it knows the key. */
  isSignedWith(key: string | Buffer): boolean;
}

export interface Address {
  address: string;
  port: number;
}

export const ATTRIBUTE = {
  mappedAddress: 0x0020,
  username: 0x0006,
  useCandidate: 0x0025,
  errorCode: 0x0009,
} as const;

const COOKIE = 0x2112a442;
const HEADER = 20;
const INTEGRITY = 0x0008;
const FINGERPRINT = 0x8028;
const FINGERPRINT_MASK = 0x5354554e;

export function readStun(datagram: Buffer): StunMessage | null {
  // STUN shares its port with other traffic: DTLS datagrams start at 20 and RTP at 128, so a first
  // byte above 3 isn't a message for this reader.
  if (datagram.length < HEADER || datagram[0]! > 3) return null;
  if (datagram.readUInt32BE(4) !== COOKIE) return null;
  if (datagram.readUInt16BE(2) !== datagram.length - HEADER) return null;
  const attributes = new Map<number, Buffer>();
  let signedTo = 0;
  for (let at = HEADER; at < datagram.length;) {
    if (at + 4 > datagram.length) return null;
    const type = datagram.readUInt16BE(at);
    const end = at + 4 + datagram.readUInt16BE(at + 2);
    if (end > datagram.length) return null;
    if (type === INTEGRITY) signedTo = at;
    // Whatever follows the signature isn't covered by it.
    if (!signedTo || type === INTEGRITY) attributes.set(type, datagram.subarray(at + 4, end));
    // The stated length leaves out the padding, so a value of 5 bytes ends at 9 and the next
    // attribute starts at 12.
    at = padded(end);
  }
  return {
    type: datagram.readUInt16BE(0),
    transactionId: datagram.subarray(8, HEADER),
    attributes,
    isSignedWith(key) {
      const signature = attributes.get(INTEGRITY);
      // `timingSafeEqual` throws on unequal lengths, so a missing or odd-sized signature has to be
      // turned away before it.
      if (signature?.length !== 20) return false;
      return timingSafeEqual(signature, sign(datagram.subarray(0, signedTo), key));
    },
  };
}

export function writeStun(
  type: number,
  transactionId: Buffer,
  attributes: [type: number, value: Buffer][],
  key?: string | Buffer,
): Buffer {
  const header = Buffer.alloc(HEADER);
  header.writeUInt16BE(type, 0);
  header.writeUInt32BE(COOKIE, 4);
  transactionId.copy(header, 8);
  let message = Buffer.concat([header, ...attributes.map(([name, value]) => field(name, value))]);
  if (key !== undefined) message = Buffer.concat([message, field(INTEGRITY, sign(message, key))]);
  const sum = Buffer.alloc(4);
  // The 8 is the fingerprint attribute still to come, 4 bytes of head and 4 of sum. XOR gives a
  // signed number, and without `>>> 0` a negative one would make the write throw.
  sum.writeUInt32BE((crc32(withLength(message, 8)) ^ FINGERPRINT_MASK) >>> 0);
  return withLength(Buffer.concat([message, field(FINGERPRINT, sum)]), 0);
}

/** Addresses travel masked, because some routers rewrite every address they find. */
export function writeAddress({ address, port }: Address): Buffer {
  const value = Buffer.alloc(8);
  value[1] = 1;
  // The port is masked with the upper half of the cookie, 0x2112: port 80, or 0x0050, travels as
  // 0x2142.
  value.writeUInt16BE(port ^ (COOKIE >>> 16), 2);
  const plain = Buffer.from(address.split(".").map(Number));
  value.writeUInt32BE((plain.readUInt32BE() ^ COOKIE) >>> 0, 4);
  return value;
}

/** The signature counts as part of the length that it signs. */
function sign(message: Buffer, key: string | Buffer): Buffer {
  return createHmac("sha1", key).update(withLength(message, 24)).digest();
}

function withLength(message: Buffer, following: number): Buffer {
  // Works on a copy, so a message can be summed under one length and sent under another.
  const copy = Buffer.from(message);
  copy.writeUInt16BE(message.length - HEADER + following, 2);
  return copy;
}

function field(type: number, value: Buffer): Buffer {
  const bytes = Buffer.alloc(padded(4 + value.length));
  bytes.writeUInt16BE(type, 0);
  bytes.writeUInt16BE(value.length, 2);
  value.copy(bytes, 4);
  return bytes;
}

function padded(length: number): number {
  return (length + 3) & ~3;
}
