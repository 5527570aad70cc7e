import { crc32, deflateSync } from "node:zlib";

type Colour = readonly [red: number, green: number, blue: number];
/** How far a point lies inside the shape; below 0 it lies outside. Coordinates run from -1 to 1. */
type Shape = (x: number, y: number) => number;

const circle =
  (cx: number, cy: number, radius: number): Shape =>
  (x, y) =>
    radius - Math.sqrt((x - cx) ** 2 + (y - cy) ** 2);
const without =
  (shape: Shape, hole: Shape): Shape =>
  (x, y) =>
    Math.min(shape(x, y), -hole(x, y));
const both =
  (one: Shape, other: Shape): Shape =>
  (x, y) =>
    Math.max(one(x, y), other(x, y));
const peak =
  (cx: number, top: number): Shape =>
  (x, y) =>
    (y - top - Math.abs(x - cx) * 1.2) * 0.6;
const wave =
  (level: number, height: number, shift: number): Shape =>
  (x, y) =>
    y - level - height * Math.sin(x * 3.2 + shift);

const SHAPES = {
  moon: without(circle(0, 0, 0.55), circle(0.28, -0.18, 0.5)),
  hills: both(peak(-0.35, -0.15), peak(0.45, 0.15)),
  sea: both(wave(0.25, 0.12, 0), circle(0.35, -0.3, 0.24)),
  ring: without(circle(0, 0, 0.58), circle(0, 0, 0.36)),
  drops: both(circle(-0.25, 0.2, 0.36), circle(0.32, -0.22, 0.26)),
  eclipse: both(circle(0, 0, 0.3), without(circle(0, 0, 0.62), circle(0, 0, 0.52))),
  cup: both(
    without(circle(0, 0.1, 0.5), (_x, y) => -0.05 - y),
    without(circle(0.5, 0.2, 0.22), circle(0.5, 0.2, 0.12)),
  ),
} satisfies Record<string, Shape>;

export interface Drawing {
  shape: keyof typeof SHAPES;
  /** Of the corners; the shape is drawn in a light tone over them. */
  colours: readonly [string, string];
  width?: number;
  height?: number;
}

const drawn = new Map<string, File>();

/** A soft gradient with one simple shape, as a PNG of a few KB. */
export function draw(drawing: Drawing): File {
  const name = `${drawing.shape}.png`;
  const key = JSON.stringify(drawing);
  let file = drawn.get(key);
  if (!file) drawn.set(key, (file = new File([png(drawing)], name, { type: "image/png" })));
  return file;
}

function png({ shape, colours, width = 160, height = 160 }: Drawing): Uint8Array<ArrayBuffer> {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 2], 8);
  const [from, to] = colours.map(parsed) as [Colour, Colour];
  const lines = paint(SHAPES[shape], from, to, width, height);
  return new Uint8Array(
    Buffer.concat([
      Buffer.from("\x89PNG\r\n\x1a\n", "latin1"),
      chunk("IHDR", header),
      chunk("IDAT", deflateSync(lines)),
      chunk("IEND", Buffer.alloc(0)),
    ]),
  );
}

/** Lines as PNG packs them: written as differences to the line above, a gradient is nearly nothing. */
function paint(shape: Shape, from: Colour, to: Colour, width: number, height: number): Buffer {
  const scale = Math.min(width, height) / 2;
  const stride = width * 3 + 1;
  const lines = Buffer.alloc(stride * height);
  const above = new Uint8Array(width * 3);
  for (let row = 0; row < height; row++) {
    let at = row * stride;
    lines[at] = 2;
    let light = 0;
    let edgeFrom = 0;
    for (let column = 0; column < width; column++) {
      const way = (column / width + row / height) / 2;
      if (column >= edgeFrom) {
        const inside = shape((column - width / 2) / scale, (row - height / 2) / scale) * scale;
        // One pixel of transition keeps the edge smooth.
        light = 0.75 * Math.max(0, Math.min(1, inside + 0.5));
        // No shape grows faster than this, so that up to there nothing changes.
        edgeFrom = column + (Math.abs(inside) - 0.5) * 0.9;
      }
      for (let part = 0; part < 3; part++) {
        const ground = from[part]! + (to[part]! - from[part]!) * way;
        const value = Math.round(ground + (255 - ground) * light);
        lines[++at] = value - above[column * 3 + part]!;
        above[column * 3 + part] = value;
      }
    }
  }
  return lines;
}

function parsed(colour: string): Colour {
  const value = Number.parseInt(colour.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, "latin1"), data]);
  const frame = Buffer.alloc(4);
  frame.writeUInt32BE(data.length);
  const sum = Buffer.alloc(4);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([frame, body, sum]);
}
