/*
 * Turns each call of a logger into one entry and sends it through a single path, `writeDevLog`.
 * There the level, scope and message are brought into shape, the filter decides, and only then is
 * the meta cut down, printed and handed to the shell. Loggers hold nothing but their scope, so any
 * number of them may exist for the same one. The filter is shared by all, as it comes from the
 * stored settings.
 */
import { askShell } from "../desktopShell";
import type { DevLogEntry, DevLogLevel } from "./devLogEntry";
import { normalizeLevel, readDevLogSettings } from "./devLogSettings";
import { maskAddress } from "./maskAddress";
import { sanitizeDevLogMeta } from "./sanitizeDevLogMeta";

export interface DevLogger {
  debug(message: string, meta?: unknown): void;
  info(message: string, meta?: unknown): void;
  warn(message: string, meta?: unknown): void;
  error(message: string, meta?: unknown): void;
  /** The same as `info`. */
  log(message: string, meta?: unknown): void;
  /** An info entry with the text "[<tag>] <message>". */
  event(tag: string, message: string, meta?: unknown): void;
}

export function createDevLogger(scope = "default"): DevLogger {
  // Fixes the level and leaves message and meta to the caller. The methods don't use `this`, so
  // they can be passed around on their own.
  const at = (level: DevLogLevel) => (message: string, meta?: unknown) =>
    writeDevLog(level, scope, message, meta);
  return {
    debug: at("debug"),
    info: at("info"),
    warn: at("warn"),
    error: at("error"),
    log: at("info"),
    event: (tag, message, meta) => writeDevLog("info", scope, `[${tag}] ${message}`, meta),
  };
}

export const runtimeLogger = createDevLogger();

/** On the page's console and, unless it came from there, in the desktop shell's log. */
export function writeDevLog(
  level: unknown,
  scope: string | null | undefined,
  message: string | null | undefined,
  meta?: unknown,
  { forwardToDesktop = true }: { forwardToDesktop?: boolean } = {},
): void {
  // Shaped before the filter looks at it: an entry without a scope is matched as "default", and an
  // unknown level as "info".
  const entry: DevLogEntry = {
    ts: Date.now(),
    level: normalizeLevel(level),
    scope: String(scope || "default"),
    message: maskAddress(String(message ?? "")),
  };
  if (!shouldEmitDevLog(entry)) {
    return;
  }
  // Done after the filter, so that a dropped entry costs no copying. The key is set only for a
  // meta that was passed, because `printDevLog` goes by whether it exists; null counts as passed.
  if (meta !== undefined) {
    entry.meta = sanitizeDevLogMeta(meta);
  }
  printDevLog(entry);
  if (forwardToDesktop) {
    // Not awaited: the writer never waits for the shell. A shell without `writeDevLog` is passed
    // over.
    void askShell((shell) => shell.writeDevLog?.(entry));
  }
}

function shouldEmitDevLog({ level, scope }: DevLogEntry): boolean {
  const { levels, scopes } = readDevLogSettings();
  return levels.includes(level) && (scopes.length === 0 || scopes.includes(scope));
}

function printDevLog(entry: DevLogEntry): void {
  const { console } = globalThis;
  // Falls back to `log` on a console that lacks a method for the level.
  const print = console[entry.level] ?? console.log;
  const text = `[${entry.scope}] ${entry.message}`.trim();
  if ("meta" in entry) {
    print.call(console, text, entry.meta);
  } else {
    // A call of its own, since passing a missing meta would print "undefined" after the text.
    print.call(console, text);
  }
}
