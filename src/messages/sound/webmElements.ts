/** A WebM consists of elements: a name, the length of what follows, and that, which may be elements again. */
export interface WebmElement {
  id: number;
  start: number;
  body: number;
  next: number;
}

/** All elements in their order; in place of one of the `parents` come itself and then its own ones. */
export function* elementsOf(
  bytes: Uint8Array,
  parents: readonly number[] = [],
): Generator<WebmElement> {
  let at = 0;
  while (at < bytes.length) {
    const start = at;
    const idWidth = widthAt(bytes, at);
    const sizeWidth = widthAt(bytes, at + idWidth);
    // What is torn or something else altogether ends here.
    if (idWidth > 4 || sizeWidth > 8) return;
    const id = numberAt(bytes, at, idWidth);
    const body = at + idWidth + sizeWidth;
    // Without the bit that tells the width: all of it together would be too long for a number.
    const sizeStart = numberAt(bytes, at + idWidth, 1) % 2 ** (8 - sizeWidth);
    const size =
      sizeStart * 256 ** (sizeWidth - 1) + numberAt(bytes, body - sizeWidth + 1, sizeWidth - 1);
    const next = body + size;
    yield { id, start, body, next };
    at = parents.includes(id) ? body : next;
  }
}

/** The first bits tell how many bytes a name or a length has. */
function widthAt(bytes: Uint8Array, at: number): number {
  return Math.clz32(bytes[at] ?? 0) - 23;
}

export function numberAt(bytes: Uint8Array, at: number, width: number): number {
  let value = 0;
  for (let place = at; place < at + width; place += 1) value = value * 256 + (bytes[place] ?? 0);
  return value;
}

/** Written with a length of eight bytes, however short it is. */
export function element(id: number, ...content: readonly number[][]): number[] {
  const body = content.flat();
  const name = whole(id);
  return [...name.slice(name.findIndex(Boolean)), 1, ...whole(body.length).slice(1), ...body];
}

/** A whole number in eight bytes. */
export function whole(value: number): number[] {
  return Array.from({ length: 8 }, (_, place) => Math.floor(value / 256 ** (7 - place)) % 256);
}

export function fraction(value: number): number[] {
  const view = new DataView(new ArrayBuffer(8));
  view.setFloat64(0, value);
  return [...new Uint8Array(view.buffer)];
}
