/*
 * Runs RTP, RTCP, VP8 and SRTP bytes through writing, sealing, opening and reading, and checks
 * that bad input is refused without an exception. The later tests feed packets to `Splice`, which
 * renumbers them into one unbroken stream, and to `IncomingStream`, which judges whether a source
 * still carries something. Both get the time as a plain number and keep state between calls, so
 * the order of calls within a test matters.
 */
import { expect, test } from "vitest";
import { IncomingStream } from "./incomingStream";
import { noiseOf } from "./noise.testing";
import { readReports, writeMissing, writeReceiverReport } from "./rtcp";
import { readRtp, RTP_HEADER, rtpHeaderLength, writeRtp, type RtpPacket } from "./rtp";
import { Splice } from "./splice";
import { SrtpReceiver, SrtpSender } from "./srtp";
import { readVp8Numbers, startsKeyFrame } from "./vp8";

const aPacket = (index: number, more: Partial<RtpPacket> = {}): RtpPacket => ({
  source: 7,
  payloadType: 96,
  marker: false,
  timestamp: index * 3000,
  index,
  extensions: new Map(),
  payload: Buffer.from("sound"),
  ...more,
});

/** One packet of a VP8 picture with its numbers. */
const aPicture = (picture: number, base: number, isKeyFrame = false): Buffer =>
  Buffer.from([0x90, 0xe0, 0x80 | (picture >> 8), picture & 0xff, base, 0, isKeyFrame ? 0 : 1, 5]);

test("packets open with the right key alone, once each, and beyond the wrap of their numbers", () => {
  const master = { key: noiseOf(16), salt: noiseOf(12) };
  const sender = new SrtpSender(master);
  const receiver = new SrtpReceiver(master);
  const seal = (index: number): Buffer =>
    sender.sealRtp(writeRtp(aPacket(index)), RTP_HEADER, index);
  const open = (sealed: Buffer) => receiver.openRtp(sealed, RTP_HEADER);

  // Each jump forward stays below 32,768, half the range of the 16-bit number in the header, so
  // the receiver can work out the rest: 65,537 travels as 1 and still comes back as 65,537. 65,536
  // arrives late on purpose.
  for (const index of [65_534, 65_535, 65_537, 65_536, 98_000, 130_000, 131_073]) {
    const opened = open(seal(index));
    expect(opened?.index).toBe(index);
    expect(readRtp(opened!.packet, RTP_HEADER, index)).toEqual(aPacket(index));
  }
  expect(open(seal(65_537))).toBeNull();
  const damaged = seal(131_074);
  damaged[20]! ^= 1;
  expect(open(damaged)).toBeNull();
  expect(open(noiseOf(60))).toBeNull();
  // The damaged copy must not have marked its index as seen, or the genuine packet would now be
  // refused as a repeat.
  expect(open(seal(131_074))).not.toBeNull();

  const report = writeMissing(7, [3, 9]);
  const sealed = sender.sealRtcp(report);
  expect(receiver.openRtcp(sealed)).toEqual(report);
  expect(new SrtpReceiver({ ...master, key: noiseOf(16) }).openRtcp(sealed)).toBeNull();
});

test("packets and reports of any shape are read or refused, never choked on", () => {
  // 0xb0 announces version 2, padding and extensions. 0x90 is id 9 with one byte, 0x10 is id 1
  // with one byte, and the final 2 counts the padding, itself included, which leaves 1, 2, 3.
  const extended = Buffer.concat([
    Buffer.from([0xb0, 0x60, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3]),
    Buffer.from([0xbe, 0xde, 0, 1, 0x90, 0x30, 0x10, 0x31]),
    Buffer.from([1, 2, 3, 0, 2]),
  ]);
  const headerLength = rtpHeaderLength(extended)!;
  const packet = readRtp(extended, headerLength, 1)!;
  expect(packet.extensions).toEqual(
    new Map([
      [9, Buffer.from("0")],
      [1, Buffer.from("1")],
    ]),
  );
  expect(packet.payload).toEqual(Buffer.from([1, 2, 3]));
  expect(readReports(writeMissing(7, [3, 9]))).toEqual([
    { kind: "missing", source: 7, sequences: [3, 9] },
  ]);

  for (let attempt = 0; attempt < 3000; attempt++) {
    const noise = noiseOf(attempt % 60);
    // Sets the version bits to 2, so that noise isn't turned away for its version alone; the other
    // six bits stay random.
    if (noise.length) noise[0] = 0x80 | (noise[0]! & 0x3f);
    const length = rtpHeaderLength(noise);
    const read = length && readRtp(noise, length, 0);
    if (read) startsKeyFrame(read.payload);
    readReports(noise);
    readReports(Buffer.concat([writeReceiverReport([]), noise]));
  }
});

test("what a receiver sees is one stream, whatever was left out or put together", () => {
  const splice = new Splice("video", 0, 100);
  const indexes = (...packets: RtpPacket[]) =>
    packets.map((packet) => splice.place(packet, 40)?.index ?? null);

  // Padding is left out; what comes late still finds its own place.
  splice.begin(aPacket(500), 0);
  expect(indexes(aPacket(500), aPacket(501))).toEqual([100, 101]);
  splice.drop(aPacket(503));
  // 500 became 100, so the late 502 still gets 102, while 504 moves down to 103 because 503 was
  // dropped.
  expect(indexes(aPacket(504), aPacket(502), aPacket(505))).toEqual([103, 102, 104]);
  expect(indexes(aPacket(499), aPacket(503))).toEqual([null, null]);

  // Another size of the picture goes on where the last one stopped.
  const small = aPacket(9, { payload: aPicture(300, 40, true), timestamp: 5 });
  // The source jumps from 505 to 9, yet the receiver's numbers go on at 105, one past the last one
  // placed.
  splice.begin(small, 140);
  const first = splice.place(small, 140)!;
  expect(startsKeyFrame(first.payload)).toBe(true);
  const second = splice.place(aPacket(10, { payload: aPicture(301, 41), timestamp: 3005 }), 180)!;
  const large = aPacket(77, { payload: aPicture(0x7fff, 255, true), timestamp: 9_000_000 });
  splice.begin(large, 220);
  const third = splice.place(large, 220)!;
  // Picture numbers wrap after 0x7fff and base numbers after 255, so 0 and 0 are the next step,
  // from 2 to 3 for the receiver.
  const fourth = splice.place(aPacket(78, { payload: aPicture(0, 0) }), 260)!;
  const placed = [first, second, third, fourth];
  expect(placed.map(({ index }) => index)).toEqual([105, 106, 107, 108]);
  expect(placed.map(({ payload }) => readVp8Numbers(payload))).toEqual(
    [0, 1, 2, 3].map((number) => ({ picture: number, base: number })),
  );
  // In 40 ms the clock of pictures counts 3600.
  expect(third.timestamp - second.timestamp).toBe(3600);
});

test("a voice passes as it was sent, also where its bytes look like the numbers of a picture", () => {
  const splice = new Splice("audio", 0);
  // These bytes parse as a VP8 descriptor with picture 300, so only the kind given to the splice
  // keeps them from being renumbered.
  const voice = aPacket(500, { payload: aPicture(300, 40) });
  splice.begin(voice, 0);
  expect(splice.place(voice, 0)?.payload).toEqual(voice.payload);
});

test("a stream is live while it carries something, and not while the browser only probes the line", () => {
  const stream = new IncomingStream(7, 90_000, 1);
  stream.receive(aPacket(1, { payload: Buffer.alloc(0) }), 0);
  expect(stream.isLive(0)).toBe(false);
  stream.receive(aPacket(2), 100);
  expect(stream.isLive(1000)).toBe(true);
  // Empty packets don't renew the stream: its last payload came at 100, which still counts at 1000
  // but no longer at 2000.
  for (let index = 3; index < 9; index++) {
    stream.receive(aPacket(index, { payload: Buffer.alloc(0) }), 1000);
  }
  expect(stream.isLive(2000)).toBe(false);
});
