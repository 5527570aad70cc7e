import { askShell, desktopShell } from "../desktopShell";
import type { DevLogEntry, DevLogLevel, DevLogSettings } from "./devLogEntry";
import {
  normalizeLevel,
  normalizeLevels,
  normalizeScopes,
  readDevLogSettings,
} from "./devLogSettings";
import { maskAddress } from "./maskAddress";
import { sanitizeDevLogMeta } from "./sanitizeDevLogMeta";

export type { DevLogEntry, DevLogLevel, DevLogSettings } from "./devLogEntry";
export { readDevLogSettings } from "./devLogSettings";
export { sanitizeDevLogMeta } from "./sanitizeDevLogMeta";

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

export interface WriteDevLogOptions {
  /** Instead of the stored filter. */
  settings?: DevLogSettings;
  /** False keeps the entry from the desktop shell. */
  forwardToDesktop?: boolean;
}

const LEVEL_METHODS = { debug: "debug", info: "info", warn: "warn", error: "error" } as const;

export function createDevLogger(scope = "default"): DevLogger {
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

export function writeDevLog(
  level: unknown,
  scope: string | null | undefined,
  message: string | null | undefined,
  meta?: unknown,
  options: WriteDevLogOptions = {},
): void {
  const entry: DevLogEntry = {
    ts: Date.now(),
    level: normalizeLevel(level),
    scope: String(scope || "default"),
    message: maskAddress(String(message ?? "")),
  };
  if (meta !== undefined) {
    entry.meta = sanitizeDevLogMeta(meta);
  }
  if (!shouldEmitDevLog(entry, options.settings)) {
    return;
  }
  printDevLog(entry);
  if (options.forwardToDesktop !== false) {
    forwardDevLogToDesktop(entry);
  }
}

export function shouldEmitDevLog(
  entry: Pick<DevLogEntry, "level" | "scope">,
  settings: DevLogSettings = readDevLogSettings(),
): boolean {
  return (
    settings.enabled &&
    settings.levels.includes(normalizeLevel(entry.level)) &&
    (settings.scopes.length === 0 || settings.scopes.includes(entry.scope || "default"))
  );
}

export function printDevLog(entry: DevLogEntry): void {
  const { console } = globalThis;
  const print = console[LEVEL_METHODS[entry.level]] ?? console.log;
  const text = `[${entry.scope}] ${entry.message}`.trim();
  if ("meta" in entry) {
    print.call(console, text, entry.meta);
  } else {
    print.call(console, text);
  }
}

export function forwardDevLogToDesktop(entry: DevLogEntry): void {
  void askShell((shell) => shell.writeDevLog?.(entry));
}

/** Tells the shell which entries to keep; false when it did not take the settings. */
export async function syncDesktopDevLogConfig(
  settings: DevLogSettings = readDevLogSettings(),
): Promise<boolean> {
  const shell = desktopShell();
  if (!shell?.setDevLogConfig) {
    return false;
  }
  try {
    await shell.setDevLogConfig({
      enabled: true,
      levels: normalizeLevels(settings.levels),
      scopes: normalizeScopes(settings.scopes),
    });
    return true;
  } catch {
    return false;
  }
}
