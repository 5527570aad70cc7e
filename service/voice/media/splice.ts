import { routerCodec, type MediaKind } from "./capabilities";
import type { RtpPacket } from "./rtp";
import { readVp8Numbers, withVp8Numbers, type Vp8Numbers } from "./vp8";

/** Dropped packets that are still looked at when one comes late. */
const REMEMBERED = 256;

interface Piece {
  firstIndex: number;
  highestIndex: number;
  index: number;
  timestamp: number;
  numbers: Vp8Numbers | null;
  dropped: number[];
}

interface Sent {
  index: number;
  timestamp: number;
  at: number;
  numbers: Vp8Numbers | null;
}

/**
 * Makes one stream without gaps out of pieces of others: of picture layers, and of what lies between
 * pauses. Receivers take every gap for a loss, and stop drawing when the numbers of the pictures jump.
 */
export class Splice {
  /** What is added to the numbers of the current piece. */
  #piece: Piece | null = null;
  #sent: Sent;

  /** Beginning low, a receiver that misses the first packets can't miss the first wrap of the numbers. */
  constructor(
    private readonly kind: MediaKind,
    now: number,
    firstIndex = Math.floor(Math.random() * 0x7fff),
  ) {
    this.#sent = { index: firstIndex - 1, timestamp: 0, at: now, numbers: null };
  }

  get hasBegun(): boolean {
    return this.#piece !== null;
  }

  /** Goes on with another stream, or with the same one after a pause; the packet is its first. */
  begin(packet: RtpPacket, now: number): void {
    const { index, timestamp, at, numbers } = this.#sent;
    const { clockRate } = routerCodec(this.kind);
    const elapsed = Math.max(1, Math.round(((now - at) * clockRate) / 1000));
    // Pictures alone have numbers in front: in sound the same bytes are the voice.
    const own = this.kind === "video" ? readVp8Numbers(packet.payload) : null;
    this.#piece = {
      firstIndex: packet.index,
      highestIndex: packet.index - 1,
      index: index + 1 - packet.index,
      timestamp: timestamp + elapsed - packet.timestamp,
      numbers: own && {
        picture: (numbers?.picture ?? -1) + 1 - own.picture,
        base: (numbers?.base ?? -1) + 1 - own.base,
      },
      dropped: [],
    };
  }

  /** After a pause the next packet begins a new piece. */
  end(): void {
    this.#piece = null;
  }

  /** The packet with its place in the stream; null when it comes too late for one. */
  place(packet: RtpPacket, now: number): RtpPacket | null {
    const piece = this.#piece;
    if (!piece || packet.index < piece.firstIndex || piece.dropped.includes(packet.index)) {
      return null;
    }
    const droppedBefore = piece.dropped.filter((index) => index < packet.index).length;
    const own = piece.numbers && readVp8Numbers(packet.payload);
    const numbers = own && {
      picture: (own.picture + piece.numbers!.picture) & 0x7fff,
      base: (own.base + piece.numbers!.base) & 0xff,
    };
    const placed = {
      ...packet,
      index: packet.index + piece.index - droppedBefore,
      timestamp: this.timestampOf(packet.timestamp),
      payload: numbers ? withVp8Numbers(packet.payload, numbers) : packet.payload,
    };
    if (packet.index > piece.highestIndex) {
      piece.highestIndex = packet.index;
      this.#sent = { index: placed.index, timestamp: placed.timestamp, at: now, numbers };
    }
    return placed;
  }

  /** Leaves a packet out and closes the numbers over it. */
  drop(packet: RtpPacket): void {
    const piece = this.#piece;
    // Those behind it have their numbers already: a packet that comes late leaves its gap.
    if (!piece || packet.index <= piece.highestIndex) return;
    piece.highestIndex = packet.index;
    piece.dropped.push(packet.index);
    if (piece.dropped.length <= REMEMBERED) return;
    piece.firstIndex = piece.dropped.shift()! + 1;
    piece.index--;
  }

  /** A time of the current piece, as receivers know it. */
  timestampOf(timestamp: number): number {
    return (timestamp + (this.#piece?.timestamp ?? 0)) >>> 0;
  }
}
