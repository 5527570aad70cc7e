/** The reports that flow beside the media. Only those that the node acts on are read. */
export type Report =
  | { kind: "sender"; source: number; ntp: Buffer; timestamp: number }
  | { kind: "keyFrame"; source: number }
  | { kind: "missing"; source: number; sequences: number[] };

/**
 * One incoming stream's block of 24 bytes in a receiver report.
 */
export interface ReceiverReport {
  source: number;
  /** Of 256 packets since the last report. */
  lostFraction: number;
  /**
   * May be negative, since it is written as a signed number of 24 bits.
   */
  lostInAll: number;
  /**
   * Goes on counting past 16 bits: 65541 is written as 0x00010005, one wrap and sequence number 5.
   */
  highestIndex: number;
  jitter: number;
  /** The middle of the last sender report's time, and the seconds / 65536 since it came. */
  lastSenderReport: number;
  delay: number;
}

const TYPE = { sender: 200, receiver: 201, transportFeedback: 205, payloadFeedback: 206 };
/** In whose name the node reports. */
const NODE_SOURCE = 1;
/** As many as the header can count. */
const MOST_BLOCKS = 31;

export function readReports(datagram: Buffer): Report[] {
  const reports: Report[] = [];
  for (let at = 0; at + 4 <= datagram.length;) {
    // The length field counts words of 4 bytes behind the header: 6 makes a packet of 28 bytes.
    // One that claims more than is there ends the reading, but the reports before it are kept.
    const end = at + 4 + datagram.readUInt16BE(at + 2) * 4;
    if (end > datagram.length) break;
    reports.push(...readReport(datagram.subarray(at, end)));
    at = end;
  }
  return reports;
}

function readReport(packet: Buffer): Report[] {
  // These five bits are a format in feedback packets and a count of blocks in sender reports.
  const format = packet[0]! & 0x1f;
  const type = packet[1]!;
  if (type === TYPE.sender && packet.length >= 28) {
    const source = packet.readUInt32BE(4);
    const timestamp = packet.readUInt32BE(16);
    // `ntp` is a view into the datagram, not a copy, so it changes if that memory is used again.
    return [{ kind: "sender", source, ntp: packet.subarray(8, 16), timestamp }];
  }
  if (type === TYPE.payloadFeedback && format === 1 && packet.length >= 12) {
    return [{ kind: "keyFrame", source: packet.readUInt32BE(8) }];
  }
  if (type === TYPE.payloadFeedback && format === 4 && packet.length >= 20) {
    // This format names its stream in an entry behind the two common source fields; only the first
    // entry is read.
    return [{ kind: "keyFrame", source: packet.readUInt32BE(12) }];
  }
  if (type === TYPE.transportFeedback && format === 1 && packet.length >= 16) {
    const sequences: number[] = [];
    for (let at = 12; at + 4 <= packet.length; at += 4) {
      const first = packet.readUInt16BE(at);
      const following = packet.readUInt16BE(at + 2);
      sequences.push(first);
      for (let bit = 0; bit < 16; bit++) {
        // Each bit stands for one of the 16 numbers after `first`, across the wrap: 65535 with the
        // mask 0b101 gives 65535, 0 and 2.
        if (following & (1 << bit)) sequences.push((first + bit + 1) % 0x10000);
      }
    }
    return [{ kind: "missing", source: packet.readUInt32BE(8), sequences }];
  }
  return [];
}

/** Tells a client how its streams arrive; browsers raise their quality by nothing else. */
export function writeReceiverReport(all: ReceiverReport[]): Buffer {
  // Streams beyond the 31st are left out, as the count has only five bits.
  const blocks = all.slice(0, MOST_BLOCKS);
  const body = Buffer.alloc(4 + blocks.length * 24);
  body.writeUInt32BE(NODE_SOURCE);
  blocks.forEach((block, number) => {
    const at = 4 + number * 24;
    body.writeUInt32BE(block.source, at);
    body[at + 4] = block.lostFraction;
    // Numbers too large for their field would make the write throw, hence the limits and
    // remainders here.
    body.writeIntBE(Math.min(block.lostInAll, 0x7fffff), at + 5, 3);
    body.writeUInt32BE(block.highestIndex % 0x100000000, at + 8);
    body.writeUInt32BE(Math.min(Math.round(block.jitter), 0xffffffff), at + 12);
    body.writeUInt32BE(block.lastSenderReport, at + 16);
    body.writeUInt32BE(Math.min(block.delay, 0xffffffff), at + 20);
  });
  return packet(TYPE.receiver, blocks.length, body);
}

export function writeSenderReport(
  source: number,
  sent: { ntp: Buffer; timestamp: number; packets: number; bytes: number },
): Buffer {
  // With the header these are the 28 bytes that readReport() asks of a sender report.
  const body = Buffer.alloc(24);
  body.writeUInt32BE(source);
  sent.ntp.copy(body, 4);
  body.writeUInt32BE(sent.timestamp, 12);
  body.writeUInt32BE(sent.packets % 0x100000000, 16);
  body.writeUInt32BE(sent.bytes % 0x100000000, 20);
  return packet(TYPE.sender, 0, body);
}

export function writeKeyFrameRequest(source: number): Buffer {
  return packet(TYPE.payloadFeedback, 1, feedback(source));
}

export function writeMissing(source: number, sequences: number[]): Buffer {
  const wanted = Buffer.alloc(sequences.length * 4);
  // The mask behind each number stays zero, so every missing packet takes an entry of its own. The
  // numbers must already fit in 16 bits.
  sequences.forEach((sequence, number) => wanted.writeUInt16BE(sequence, number * 4));
  return packet(TYPE.transportFeedback, 1, Buffer.concat([feedback(source), wanted]));
}

/** How many bits a second the node can take from these streams together. */
export function writeBitrate(all: number[], bitsPerSecond: number): Buffer {
  const sources = all.slice(0, MOST_BLOCKS);
  let exponent = 0;
  // The rate is sent as 18 bits and an exponent: 30,000,000 is halved 7 times to 234,375. The
  // shifts work on signed 32-bit numbers, so the rate must stay below 2^31.
  while (bitsPerSecond >> exponent > 0x3ffff) exponent++;
  const body = Buffer.alloc(8 + sources.length * 4);
  body.write("REMB");
  body[4] = sources.length;
  body.writeUIntBE((exponent << 18) | (bitsPerSecond >> exponent), 5, 3);
  sources.forEach((source, number) => body.writeUInt32BE(source, 8 + number * 4));
  // The common source field stays 0, because the streams are listed in the body.
  return packet(TYPE.payloadFeedback, 15, Buffer.concat([feedback(0), body]));
}

function feedback(source: number): Buffer {
  const body = Buffer.alloc(8);
  body.writeUInt32BE(NODE_SOURCE);
  body.writeUInt32BE(source, 4);
  return body;
}

/**
 * The body must be a multiple of 4 bytes long, since its length is written in words, and `count`
 * at most 31, or it would spill into the version bits.
 */
function packet(type: number, count: number, body: Buffer): Buffer {
  const header = Buffer.from([0x80 | count, type, 0, 0]);
  header.writeUInt16BE(body.length / 4, 2);
  return Buffer.concat([header, body]);
}
