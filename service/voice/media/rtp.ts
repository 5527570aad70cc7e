/** A packet of sound or picture, as a client sent it. */
export interface RtpPacket {
  source: number;
  payloadType: number;
  /** Ends a picture, or begins speech. */
  marker: boolean;
  timestamp: number;
  /** The sequence number, counted on beyond its 16 bits. */
  index: number;
  /** Header extensions by id. */
  extensions: Map<number, Buffer>;
  /** Empty when the packet holds padding alone: browsers probe the line with such ones. */
  payload: Buffer;
}

export type OutgoingRtp = Pick<
  RtpPacket,
  "source" | "payloadType" | "marker" | "timestamp" | "index" | "payload"
>;

export const RTP_HEADER = 12;

/** Reports share the line with media; they carry their type where media carries the payload's. */
export function isRtcp(datagram: Buffer): boolean {
  return datagram[1]! >= 192 && datagram[1]! <= 223;
}

/** Where the payload begins; null for what is no packet of this kind. */
export function rtpHeaderLength(packet: Buffer): number | null {
  if (packet.length < RTP_HEADER || packet[0]! >> 6 !== 2) return null;
  let length = RTP_HEADER + (packet[0]! & 0x0f) * 4;
  if (packet[0]! & 0x10) {
    if (packet.length < length + 4) return null;
    length += 4 + packet.readUInt16BE(length + 2) * 4;
  }
  return packet.length < length ? null : length;
}

/** Null when the padding is longer than the packet. */
export function readRtp(packet: Buffer, headerLength: number, index: number): RtpPacket | null {
  const padding = packet[0]! & 0x20 ? packet.at(-1)! : 0;
  const end = packet.length - padding;
  if (end < headerLength) return null;
  return {
    source: packet.readUInt32BE(8),
    payloadType: packet[1]! & 0x7f,
    marker: packet[1]! >= 0x80,
    timestamp: packet.readUInt32BE(4),
    index,
    extensions: readExtensions(packet, headerLength),
    payload: packet.subarray(headerLength, end),
  };
}

export function writeRtp(packet: OutgoingRtp): Buffer {
  const header = Buffer.alloc(RTP_HEADER);
  header[0] = 0x80;
  header[1] = packet.payloadType | (packet.marker ? 0x80 : 0);
  header.writeUInt16BE(packet.index % 0x10000, 2);
  header.writeUInt32BE(packet.timestamp, 4);
  header.writeUInt32BE(packet.source, 8);
  return Buffer.concat([header, packet.payload]);
}

function readExtensions(packet: Buffer, end: number): RtpPacket["extensions"] {
  const found: RtpPacket["extensions"] = new Map();
  if (!(packet[0]! & 0x10)) return found;
  let at = RTP_HEADER + (packet[0]! & 0x0f) * 4;
  const profile = packet.readUInt16BE(at);
  const isShort = profile === 0xbede;
  if (!isShort && profile >> 4 !== 0x100) return found;
  at += 4;
  while (at < end) {
    const first = packet[at++]!;
    if (first === 0) continue;
    const id = isShort ? first >> 4 : first;
    if (isShort && id === 15) break;
    const length = isShort ? (first & 0x0f) + 1 : (packet[at++] ?? 0);
    if (at + length > end) break;
    found.set(id, packet.subarray(at, at + length));
    at += length;
  }
  return found;
}
