import { readFile } from "node:fs/promises";
import { extname, join, normalize } from "node:path";
import type { Context } from "hono";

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
    const path = normalize(decoded(context.req.path));
    const file = path.endsWith("/") ? null : await read(join(folder, path));
    if (file) return answer(file, typeOf(path), path.startsWith("/assets/"));
    if (extname(path)) return context.text("Not found", 404);
    const page = await read(join(folder, "index.html"));
    if (page) return answer(page, TYPES[".html"]!, false);
    return context.text("The client has not been built yet: run `npm run build`.", 503);
  };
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

function answer(bytes: Uint8Array<ArrayBuffer>, type: string, named: boolean): Response {
  return new Response(bytes, {
    headers: {
      "Content-Type": type,
      // Built files carry their hash in the name and never change.
      "Cache-Control": named ? "public, max-age=31536000, immutable" : "no-cache",
    },
  });
}

async function read(path: string): Promise<Uint8Array<ArrayBuffer> | null> {
  try {
    return new Uint8Array(await readFile(path));
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === "ENOENT" || code === "EISDIR" || code === "ENOTDIR") return null;
    throw error;
  }
}
