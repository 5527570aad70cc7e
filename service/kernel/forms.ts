import { text } from "node:stream/consumers";
import type { Context } from "hono";
import { Body, piecesOf } from "./bodies";
import { refuse } from "./refusal";

/** Of a page's own form. */
const LONGEST_FIELDS = 1000;
/** Of all that comes with a file. */
const LONGEST_WORDS = 100_000;
/** No disk takes a longer one. */
const LONGEST_NAME = 255;

/** One that is still coming, or, as any `File`, one that is there. */
export interface SentFile {
  name: string;
  type: string;
  stream(): AsyncIterable<Uint8Array<ArrayBuffer>>;
}

export interface Form<Taken> {
  fields: Record<string, string>;
  /** What was made of the file in the field "file". */
  file: Taken | undefined;
}

/** The fields of a page's own form. */
export async function readFields(context: Context): Promise<URLSearchParams> {
  return new URLSearchParams(await text(piecesOf(context, LONGEST_FIELDS)));
}

/** Reads a multipart form. The file is handed on while it comes, and has to be read to its end. */
export async function readForm<Taken>(
  context: Context,
  longestFile: number,
  take: (file: SentFile) => Promise<Taken>,
): Promise<Form<Taken>> {
  const form: Form<Taken> = { fields: {}, file: undefined };
  const [, boundary] = /boundary="?([^";]+)/i.exec(context.req.header("content-type") ?? "") ?? [];
  if (!boundary) return form;
  const line = "\r\n";
  const end = `${line}--${boundary}`;
  // Each part stands behind such an end, the first one too.
  const body = new Body(context, longestFile + LONGEST_WORDS, LONGEST_WORDS, line);
  try {
    await body.textUpTo(end);
    for (;;) {
      const head = await body.textUpTo(line + line);
      if (body.isOver || !head.startsWith(line)) return form;
      const name = quoted("name", head);
      const fileName = quoted("filename", head);
      if (name !== "file" || fileName === undefined || form.file) {
        form.fields[name ?? ""] = await body.textUpTo(end);
        continue;
      }
      const type = /^content-type:\s*(.*)$/im.exec(head)?.[1] ?? "";
      if (fileName.length > LONGEST_NAME) throw refuse.input("Слишком длинное имя файла.");
      if (type.length > LONGEST_NAME) throw refuse.input();
      const stream = () => atMost(longestFile, body.upTo(end));
      form.file = await take({ name: fileName, type, stream });
    }
  } finally {
    await body.close();
  }
}

async function* atMost(
  longest: number,
  pieces: ReturnType<SentFile["stream"]>,
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  let length = 0;
  for await (const piece of pieces) {
    length += piece.length;
    if (length > longest) throw refuse.tooLarge();
    yield piece;
  }
}

/** Browsers write the few letters that would end a name as in an address. */
function quoted(name: string, head: string): string | undefined {
  const value = new RegExp(`\\b${name}="([^"]*)"`, "i").exec(head)?.[1];
  return value?.replace(/%(22|0a|0d)/gi, decodeURIComponent);
}
