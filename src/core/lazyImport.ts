import { isWithin } from "./clock";
import { storedPreference } from "./storedPreference";
import { errorText } from "./toText";

/** The shortest time between two recovery reloads, so that the page does not reload for ever. */
const CHUNK_RELOAD_WINDOW_MS = 30_000;
/** For the question whether there is a page to reload. */
const PATIENCE_MS = 5000;

/** As the browsers and the bundler word it. */
const CHUNK_ERROR_TEXTS = [
  "chunkloaderror",
  "loading chunk",
  "failed to fetch dynamically imported module",
  "error loading dynamically imported module",
  "importing a module script failed",
  // What a host answers that has the page itself for every missing file.
  "is not a valid javascript mime type",
  "unable to preload css",
];

/** When the last recovery reload happened, in milliseconds since the epoch; unreadable text is NaN. */
const chunkReloadMark = storedPreference<number>({
  key: "__vl_chunk_reload_at",
  storage: "session",
  parse: (stored) => Number(stored ?? 0),
});

/**
 * The part for which the page has reloaded itself. Others may load meanwhile, which says nothing about
 * this one: without its name the page would reload again and again.
 */
const missingPart = storedPreference({
  key: "__vl_chunk_reload_part",
  storage: "session",
  parse: (stored) => stored ?? "",
});

/** Their callers deal with these, and report them: a report must not reload the page after all. */
const handedOn = new Set<unknown>();

let holders = 0;

/** Keeps the page from reloading itself while something would be lost. Returns what lets it go. */
export function holdPage(): () => void {
  holders += 1;
  return () => {
    holders -= 1;
  };
}

/** Whether a missing part may make the page reload itself now: not while that would cost more, or has not helped. */
export function mayReload(): boolean {
  return (
    navigator.onLine &&
    holders === 0 &&
    !isWithin(CHUNK_RELOAD_WINDOW_MS, chunkReloadMark.read(), Date.now())
  );
}

/**
 * Loads a part of the client on demand. After a deployment an old page cannot find its parts any
 * more: then the page reloads itself, and the returned promise stays open until it goes away.
 */
export async function lazyImportWithRecovery<T>(
  importer: () => Promise<T>,
  context = "lazy-import",
): Promise<T> {
  try {
    const part = await importer();
    if (missingPart.read() === context) {
      missingPart.remove();
      chunkReloadMark.remove();
    }
    return part;
  } catch (error) {
    if (isDynamicImportChunkError(error) && (await canPageBeHad()) && reload(error, context)) {
      return new Promise<never>(() => {});
    }
    handedOn.add(error);
    throw error;
  }
}

/** Without a line or a service, a reload would not help and would lose the page that still works. */
async function canPageBeHad(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(PATIENCE_MS);
    const { ok } = await fetch(window.location.href, { method: "HEAD", cache: "no-store", signal });
    return ok;
  } catch {
    return false;
  }
}

/** For errors that nobody caught: reloads the page when a part has failed to load; tells whether it did. */
export function recoverFromChunkLoadError(error: unknown, context = "dynamic-import"): boolean {
  return isDynamicImportChunkError(error) && !handedOn.has(error) && reload(error, context);
}

function reload(error: unknown, context: string): boolean {
  if (!mayReload()) return false;
  const now = Date.now();
  chunkReloadMark.write(now);
  // Where the browser keeps nothing, the page would reload for ever.
  if (chunkReloadMark.read() !== now) return false;
  missingPart.write(context);
  console.warn(`[ChunkRecovery] Reloading page after ${context} failure`, error);
  window.location.reload();
  return true;
}

function isDynamicImportChunkError(error: unknown): boolean {
  const text = errorText(error).toLowerCase();
  return CHUNK_ERROR_TEXTS.some((part) => text.includes(part));
}
