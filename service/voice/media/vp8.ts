/** The numbers in front of each piece of a VP8 picture; a receiver that misses one stops drawing. */
export interface Vp8Numbers {
  /** 15 bits. */
  picture: number;
  /** Counts the pictures that others build on; 8 bits. */
  base: number;
}

interface Descriptor {
  pictureAt: number | null;
  baseAt: number | null;
  length: number;
}

/** A receiver can begin here. */
export function startsKeyFrame(payload: Buffer): boolean {
  const descriptor = describe(payload);
  const isFirstPiece = (payload[0]! & 0x10) !== 0 && (payload[0]! & 0x07) === 0;
  return descriptor !== null && isFirstPiece && (payload[descriptor.length]! & 1) === 0;
}

/** Null where the sender leaves the numbers out or writes them short, so that nothing has to continue. */
export function readVp8Numbers(payload: Buffer): Vp8Numbers | null {
  const descriptor = describe(payload);
  if (!descriptor || descriptor.pictureAt === null) return null;
  const { pictureAt, baseAt } = descriptor;
  return {
    picture: payload.readUInt16BE(pictureAt) & 0x7fff,
    base: baseAt === null ? 0 : payload[baseAt]!,
  };
}

export function withVp8Numbers(payload: Buffer, { picture, base }: Vp8Numbers): Buffer {
  const descriptor = describe(payload);
  if (!descriptor || descriptor.pictureAt === null) return payload;
  const copy = Buffer.from(payload);
  copy.writeUInt16BE(0x8000 | (picture & 0x7fff), descriptor.pictureAt);
  if (descriptor.baseAt !== null) copy[descriptor.baseAt] = base & 0xff;
  return copy;
}

function describe(payload: Buffer): Descriptor | null {
  const descriptor: Descriptor = { pictureAt: null, baseAt: null, length: 1 };
  if (payload.length < 2) return null;
  if (payload[0]! & 0x80) {
    const present = payload[1]!;
    let at = 2;
    if (present & 0x80) {
      const isLong = (payload[at] ?? 0) >= 0x80;
      if (isLong) descriptor.pictureAt = at;
      at += isLong ? 2 : 1;
    }
    if (present & 0x40) descriptor.baseAt = at++;
    if (present & 0x30) at++;
    descriptor.length = at;
  }
  return payload.length > descriptor.length ? descriptor : null;
}
