import type { ReceiverReport } from "./rtcp";
import type { RtpPacket } from "./rtp";

/** A stream that has been silent for this long has been switched off by its sender. */
const SILENT_AFTER_MS = 1500;
/** Key frames are large: the browser is asked for one at most so often. */
const KEY_FRAME_PAUSE_MS = 300;
const ASKED_AGAIN_AFTER_MS = 50;
const MOST_ASKED = 5;
/** With more than this missing at once, only a new key frame helps. */
const MOST_MISSING = 100;

/** One stream of a client as it arrives: a microphone, or one size of a camera's picture. */
export class IncomingStream {
  #first: number;
  #highest: number;
  #received = 0;
  #jitter = 0;
  #lastTransit: number | null = null;
  #carriedAt = -Infinity;
  #reported = { expected: 0, received: 0 };
  #senderReport: { middle: number; at: number } | null = null;
  #askedForKeyFrameAt = -Infinity;
  readonly #missing = new Map<number, { asked: number; at: number }>();

  constructor(
    readonly source: number,
    private readonly clockRate: number,
    firstIndex: number,
  ) {
    this.#first = firstIndex;
    this.#highest = firstIndex - 1;
  }

  receive(packet: RtpPacket, now: number): void {
    const gap = packet.index - this.#highest - 1;
    const mayHelp = this.#missing.size + gap <= MOST_MISSING;
    for (let index = this.#highest + 1; mayHelp && index < packet.index; index++) {
      this.#missing.set(index, { asked: 0, at: -Infinity });
    }
    this.#missing.delete(packet.index);
    this.#highest = Math.max(this.#highest, packet.index);
    this.#received++;
    // Browsers also probe the line with sizes that they don't send yet.
    if (packet.payload.length > 0) this.#carriedAt = now;

    const transit = (now * this.clockRate) / 1000 - packet.timestamp;
    const drift = this.#lastTransit === null ? 0 : Math.abs(transit - this.#lastTransit);
    // The timestamp's wrap is no delay.
    if (drift < 0x80000000) this.#jitter += (drift - this.#jitter) / 16;
    this.#lastTransit = transit;
  }

  isLive(now: number): boolean {
    return now - this.#carriedAt < SILENT_AFTER_MS;
  }

  /** Whether the sender may be asked for a key frame now. */
  mayAskForKeyFrame(now: number): boolean {
    if (now - this.#askedForKeyFrameAt < KEY_FRAME_PAUSE_MS) return false;
    this.#askedForKeyFrameAt = now;
    return true;
  }

  /** The sequence numbers to ask for, each a few times and then no more. */
  missing(now: number): number[] {
    const wanted: number[] = [];
    for (const [index, ask] of this.#missing) {
      if (now - ask.at < ASKED_AGAIN_AFTER_MS) continue;
      if (ask.asked >= MOST_ASKED) {
        this.#missing.delete(index);
        continue;
      }
      ask.asked++;
      ask.at = now;
      wanted.push(index % 0x10000);
    }
    return wanted;
  }

  senderReported(ntp: Buffer, now: number): void {
    this.#senderReport = { middle: ntp.readUInt32BE(2), at: now };
  }

  report(now: number): ReceiverReport {
    const expected = this.#highest - this.#first + 1;
    const expectedSince = expected - this.#reported.expected;
    const lostSince = expectedSince - (this.#received - this.#reported.received);
    this.#reported = { expected, received: this.#received };
    return {
      source: this.source,
      lostFraction: lostSince > 0 ? Math.floor((lostSince * 255) / expectedSince) : 0,
      lostInAll: Math.max(0, expected - this.#received),
      highestIndex: this.#highest,
      jitter: this.#jitter,
      lastSenderReport: this.#senderReport?.middle ?? 0,
      delay: this.#senderReport ? Math.round(((now - this.#senderReport.at) * 65536) / 1000) : 0,
    };
  }
}
