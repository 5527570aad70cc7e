import { randomBytes } from "node:crypto";
import { extname } from "node:path";
import type { Context, Hono } from "hono";
import type { Path } from "../../src/core/records";
import { requireSession } from "../accounts/sessions";
import type { Call } from "./api";
import { bytesAnswer } from "./bytesAnswer";
import { blobOf, readLarge } from "./bodies";
import { readForm, type Form, type SentFile } from "./forms";
import { allowShells } from "./origins";
import { found, refuse } from "./refusal";
import type { Service } from "./service";
import type { Pieces } from "./storage";

const MB = 1024 * 1024;
export const PICTURE_LIMIT = 10 * MB;
export const STICKER_LIMIT = 2 * MB;
const MESSAGE_FILE_LIMIT = 50 * MB;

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

export interface Upload<Place, Taken> extends Form<Taken> {
  place: Place;
  file: Taken;
}

/**
 * The file of a multipart request, in the field "file". `enter` finds the place that it is meant for, and refuses who
 * has no right there: it is asked before the file comes, and once more after it, since that may take minutes.
 */
async function readUpload<Place, Taken>(
  { service, context, user }: Pick<Call, "service" | "context" | "user">,
  limit: number,
  enter: () => Place,
  take: (file: SentFile) => Promise<Taken>,
): Promise<Upload<Place, Taken>> {
  enter();
  const { file, fields } = await readLarge(service, user.id, () => readForm(context, limit, take));
  requireSession(service, context);
  const place = enter();
  if (!file) throw refuse.input("Запрос должен содержать файл.");
  return { place, file, fields };
}

export const readPicture = <Place>(call: Call, limit: number, enter: () => Place) =>
  readUpload(call, limit, enter, (file) => blobOf(file.stream()));

export const readMessageFile = <Place>(call: Call, enter: () => Place) =>
  readUpload(call, MESSAGE_FILE_LIMIT, enter, (file) => storeFile(call.service, file));

export interface StoredFile {
  name: string;
  type: string;
  size: number;
  path: Path;
}

/** Keeps any file under a name that can't be guessed, and writes it as it comes. */
export async function storeFile(service: Service, file: SentFile): Promise<StoredFile> {
  const { name, type } = file;
  const ending = /^\.[a-z0-9]{1,8}$/.exec(extname(name).toLowerCase())?.[0] ?? ".bin";
  const path = await store(service, file.stream(), ending);
  const { size } = found(await service.storage.readFile(nameOf(path)));
  return { name, type, size, path };
}

/** Keeps a bitmap picture, judged by its content and not by its name. */
export async function storePicture(service: Service, file: Blob): Promise<Path> {
  if (file.size > PICTURE_LIMIT) throw refuse.tooLarge();
  const kind = pictureKind(Buffer.from(await file.slice(0, 12).arrayBuffer()).toString("latin1"));
  if (!kind) throw refuse.input("Нужна картинка в формате PNG, JPG, GIF или WebP.");
  return store(service, file.stream(), `.${kind}`);
}

export async function isGif(file: Blob): Promise<boolean> {
  return (await file.slice(0, 4).text()) === "GIF8";
}

/** The path of an upload that is there stays as it is. */
export async function storeSentPicture(service: Service, sent: Blob | Path): Promise<Path> {
  if (typeof sent !== "string") return storePicture(service, sent);
  if (await service.storage.readFile(nameOf(sent))) return sent;
  throw refuse.input("Картинку не удалось прочитать.");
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
    site.on("GET", ["/uploads/:name", "/api/uploads/:name"], allowShells, (context) =>
      uploadResponse(service, context, `/uploads/${context.req.param("name")}`),
    );
  },
};

async function store(service: Service, pieces: Pieces, ending: string): Promise<Path> {
  const name = randomBytes(16).toString("hex") + ending;
  await service.storage.writeFile(name, pieces);
  return `/uploads/${name}`;
}

/** Only names that `store` makes reach the storage. */
function nameOf(path: Path): string {
  return /^\/uploads\/([0-9a-f]{32}\.[a-z0-9]{1,8})$/.exec(path)?.[1] ?? "none";
}

function pictureKind(head: string): string | null {
  if (head.startsWith("\x89PNG")) return "png";
  if (head.startsWith("\xff\xd8\xff")) return "jpg";
  if (head.startsWith("GIF8")) return "gif";
  if (head.startsWith("RIFF") && head.endsWith("WEBP")) return "webp";
  return null;
}

function disposition(kind: "inline" | "attachment", name = ""): string {
  // An apostrophe would end the name's language, and browsers then make up a name.
  const written = encodeURIComponent(name).replaceAll("'", "%27");
  return name ? `${kind}; filename*=UTF-8''${written}` : kind;
}
