import { randomBytes } from "node:crypto";
import { extname } from "node:path";
import type { Context, Hono } from "hono";
import type { Path } from "../../src/core/records";
import { requireSession } from "../accounts/sessions";
import type { Call } from "./api";
import { bytesAnswer } from "./bytesAnswer";
import { limitBody, readLarge } from "./bodies";
import { found, refuse } from "./refusal";
import type { Service } from "./service";

const MB = 1024 * 1024;
export const PICTURE_LIMIT = 10 * MB;
export const STICKER_LIMIT = 2 * MB;
export const MESSAGE_FILE_LIMIT = 50 * MB;
/** What comes with a file in one form. */
const REST_OF_FORM = 100_000;
/** No disk takes a longer one. */
const LONGEST_NAME = 255;

/** What a browser may show; everything else, SVG and HTML included, could run as a page and is only downloaded. */
const SHOWN: Record<string, string> = {
  avif: "image/avif",
  bmp: "image/bmp",
  gif: "image/gif",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  png: "image/png",
  webp: "image/webp",
  m4a: "audio/mp4",
  mp3: "audio/mpeg",
  oga: "audio/ogg",
  ogg: "audio/ogg",
  opus: "audio/ogg",
  wav: "audio/wav",
  weba: "audio/webm",
  mov: "video/quicktime",
  mp4: "video/mp4",
  webm: "video/webm",
};

export interface Upload<Place> {
  place: Place;
  file: File;
  /** The text fields that came with it. */
  fields: Record<string, string>;
}

/**
 * The file of a multipart request, in the field "file". `enter` finds the place that it is meant for, and refuses who
 * has no right there: it is asked before the file comes, and once more after it, since that may take minutes.
 */
export async function readUpload<Place>(
  { service, context, user }: Pick<Call, "service" | "context" | "user">,
  limit: number,
  enter: () => Place,
): Promise<Upload<Place>> {
  enter();
  const form = await readLarge(service, user.id, async () => {
    await limitBody(context, limit + REST_OF_FORM);
    return context.req.formData().catch(() => {
      throw refuse.input("Запрос должен содержать файл.");
    });
  });
  requireSession(service, context);
  const place = enter();
  const file = form.get("file");
  if (!(file instanceof File)) throw refuse.input("Запрос должен содержать файл.");
  if (file.size > limit) throw refuse.tooLarge();
  if (file.name.length > LONGEST_NAME) throw refuse.input("Слишком длинное имя файла.");
  if (file.type.length > LONGEST_NAME) throw refuse.input();
  const texts = [...form].filter(
    (entry): entry is [string, string] => typeof entry[1] === "string",
  );
  return { place, file, fields: Object.fromEntries(texts) };
}

/** Keeps any file under a name that can't be guessed. */
export async function storeFile(service: Service, file: File): Promise<Path> {
  const ending = /^\.[a-z0-9]{1,8}$/.exec(extname(file.name).toLowerCase())?.[0] ?? ".bin";
  return store(service, new Uint8Array(await file.arrayBuffer()), ending);
}

/** Keeps a bitmap picture, judged by its content and not by its name. */
export async function storePicture(service: Service, file: Blob): Promise<Path> {
  if (file.size > PICTURE_LIMIT) throw refuse.tooLarge();
  const bytes = new Uint8Array(await file.arrayBuffer());
  const kind = pictureKind(bytes);
  if (!kind) throw refuse.input("Нужна картинка в формате PNG, JPG, GIF или WebP.");
  return store(service, bytes, `.${kind}`);
}

export async function isGif(file: Blob): Promise<boolean> {
  return (await file.slice(0, 4).text()) === "GIF8";
}

/** A picture that came as a data URL; a path of an upload that is there stays as it is. */
export async function storePictureText(service: Service, text: string): Promise<Path> {
  if (await service.storage.readFile(nameOf(text))) return text;
  const [, data] = /^data:image\/[\w.+-]+;base64,([\w+/=]+)$/.exec(text) ?? [];
  if (!data) throw refuse.input("Картинку не удалось прочитать.");
  return storePicture(service, new Blob([Buffer.from(data, "base64")]));
}

export async function deleteUpload(service: Service, path: Path | null): Promise<void> {
  if (path) await service.storage.deleteFile(nameOf(path));
}

/**
 * The stored file as an answer; a name of its own is offered for a download. Only an address that names the file
 * can be kept unasked: one with an id means another file in another world.
 */
export async function uploadResponse(
  service: Service,
  context: Context,
  path: Path,
  name = context.req.query("name"),
): Promise<Response> {
  const file = found(await service.storage.readFile(nameOf(path)));
  const type = SHOWN[extname(path).slice(1)];
  const isNamed = context.req.path.endsWith(path);
  const tag = `"${nameOf(path)}"`;
  const headers = new Headers({
    "Cache-Control": isNamed ? "private, max-age=31536000, immutable" : "private, no-cache",
    ETag: tag,
    "Content-Disposition": disposition(type ? "inline" : "attachment", name),
    "Content-Type": type ?? "application/octet-stream",
    "X-Content-Type-Options": "nosniff",
  });
  if (context.req.header("if-none-match") === tag) {
    return new Response(null, { status: 304, headers });
  }
  return bytesAnswer(file, headers, context.req.header("range"));
}

export const uploads = {
  pages(site: Hono, service: Service): void {
    site.on("GET", ["/uploads/:name", "/api/uploads/:name"], (context) =>
      uploadResponse(service, context, `/uploads/${context.req.param("name")}`),
    );
  },
};

async function store(
  service: Service,
  bytes: Uint8Array<ArrayBuffer>,
  ending: string,
): Promise<Path> {
  const name = randomBytes(16).toString("hex") + ending;
  await service.storage.writeFile(name, [bytes]);
  return `/uploads/${name}`;
}

/** Only names that `store` makes reach the storage. */
function nameOf(path: Path): string {
  return /^\/uploads\/([0-9a-f]{32}\.[a-z0-9]{1,8})$/.exec(path)?.[1] ?? "none";
}

function pictureKind(bytes: Uint8Array): string | null {
  const head = Buffer.from(bytes.subarray(0, 12)).toString("latin1");
  if (head.startsWith("\x89PNG")) return "png";
  if (head.startsWith("\xff\xd8\xff")) return "jpg";
  if (head.startsWith("GIF8")) return "gif";
  if (head.startsWith("RIFF") && head.endsWith("WEBP")) return "webp";
  return null;
}

function disposition(kind: "inline" | "attachment", name: string | undefined): string {
  return name ? `${kind}; filename*=UTF-8''${encodeURIComponent(name)}` : kind;
}
