import { readFile } from "node:fs/promises";
import { extname, join, normalize } from "node:path";
import type { Context } from "hono";
import { bytesAnswer } from "./bytesAnswer";

const TYPES: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".txt": "text/plain; charset=utf-8",
  ".wasm": "application/wasm",
  ".wav": "audio/wav",
  ".webmanifest": "application/manifest+json",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
  ".yml": "text/yaml; charset=utf-8",
};

/** The built client: its files by name, and the page skeleton for every other address. */
export function clientFiles(folder: string): (context: Context) => Promise<Response> {
  return async (context) => {
    const { path } = context.req;
    const file = await fileAnswer(folder, path, context.req.header("range"));
    if (file) return file;
    if (extname(path)) return context.text("Not found", 404);
    return (
      (await fileAnswer(folder, "/index.html")) ??
      context.text("The client has not been built yet: run `npm run build`.", 503)
    );
  };
}

/** A file of the folder, or null. */
export async function fileAnswer(
  folder: string,
  address: string,
  range?: string,
): Promise<Response | null> {
  // Normalised from the root, a path has no way out of the folder.
  const path = normalize(`/${decoded(address)}`);
  const bytes = path.endsWith("/") ? null : await read(join(folder, path));
  if (!bytes) return null;
  const headers = new Headers({
    "Content-Type": typeOf(path),
    // Built files carry their hash in the name and never change.
    "Cache-Control": path.startsWith("/assets/")
      ? "public, max-age=31536000, immutable"
      : "no-cache",
  });
  return bytesAnswer(bytes, headers, range);
}

function decoded(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return "/";
  }
}

function typeOf(path: string): string {
  // The processors of the audio thread have no ending, yet browsers insist on a script type.
  if (path.startsWith("/worklets/") && !extname(path)) return TYPES[".js"]!;
  return TYPES[extname(path)] ?? "application/octet-stream";
}

async function read(path: string): Promise<Blob | null> {
  try {
    return new Blob([await readFile(path)]);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    // A name with a zero byte names no file.
    const absent = ["ENOENT", "EISDIR", "ENOTDIR", "ENAMETOOLONG", "ERR_INVALID_ARG_VALUE"];
    if (code && absent.includes(code)) return null;
    throw error;
  }
}
