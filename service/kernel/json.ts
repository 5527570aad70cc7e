import { text } from "node:stream/consumers";
import type { Context } from "hono";
import { blobOf, Body, piecesOf } from "./bodies";
import { refuse } from "./refusal";

/** Far more than any form holds; only what carries files and pictures is longer. */
const WORDS_LIMIT = 1_000_000;
/** Three of the largest pictures, as text. */
const PICTURES_LIMIT = 45_000_000;
/** No form has as many. */
const MOST_PICTURES = 10;
/** To take apart a million empty records holds everybody for a second. */
const MOST_BETWEEN_TEXTS = 100_000;
const BASE64 = ";base64,";
/** At the beginning of a text, and not quoted in one. */
const PICTURE_TYPE = /(?<!\\)"(data:image\/[\w.+-]+)$/;

export async function readJson(context: Context): Promise<unknown> {
  return parse(await text(piecesOf(context, WORDS_LIMIT)));
}

/** Of what comes with pictures only these may be long: they are decoded as they come, and are no part of the text. */
export async function readJsonWithPictures(context: Context): Promise<unknown> {
  const body = new Body(context, PICTURES_LIMIT, WORDS_LIMIT);
  const pictures = new Map<unknown, Blob>();
  const parts: string[] = [];
  try {
    for (;;) {
      const part = await body.textUpTo(BASE64);
      parts.push(part);
      if (body.isOver) break;
      parts.push(BASE64);
      const [, type] = PICTURE_TYPE.exec(part) ?? [];
      if (!type) continue;
      if (pictures.size >= MOST_PICTURES) throw refuse.tooLarge();
      const number = String(pictures.size);
      parts.push(number, '"');
      pictures.set(type + BASE64 + number, await blobOf(decoded(body.upTo('"'))));
    }
  } finally {
    await body.close();
  }
  return parse(parts.join(""), (_, value: unknown) => pictures.get(value) ?? value);
}

async function* decoded(pieces: AsyncIterable<Buffer>): AsyncGenerator<Buffer<ArrayBuffer>> {
  let rest = "";
  for await (const piece of pieces) {
    rest += piece.toString("latin1");
    // Four letters make three bytes.
    const length = rest.length - (rest.length % 4);
    yield Buffer.from(rest.slice(0, length), "base64");
    rest = rest.slice(length);
  }
  yield Buffer.from(rest, "base64");
}

function parse(json: string, reviver?: (key: string, value: unknown) => unknown): unknown {
  if (!isMostlyText(json)) throw refuse.tooLarge();
  try {
    return JSON.parse(json || "{}", reviver);
  } catch {
    throw refuse.input("Тело запроса не в формате JSON.");
  }
}

/** To be asked before JSON is taken apart: its texts may be long, and nothing else. */
export function isMostlyText(json: string): boolean {
  let between = 0;
  let isInText = false;
  for (let at = 0; at < json.length && between <= MOST_BETWEEN_TEXTS; at++) {
    const letter = json[at];
    if (letter === '"') isInText = !isInText;
    else if (!isInText) between += 1;
    // What follows it never ends the text.
    else if (letter === "\\") at += 1;
  }
  return between <= MOST_BETWEEN_TEXTS;
}
