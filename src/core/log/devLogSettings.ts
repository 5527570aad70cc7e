import { storedPreference } from "../storedPreference";
import { toText } from "../toText";
import type { DevLogLevel, DevLogSettings } from "./devLogEntry";

const DEFAULT_LEVELS: readonly DevLogLevel[] = ["debug", "info", "warn", "error"];

// Developers set both by hand, as lists with commas; the client never writes them.
const storedLevels = storedPreference({ key: "devLogLevels", parse: normalizeLevels });
const storedScopes = storedPreference({ key: "devLogScopes", parse: normalizeScopes });

/** Read anew for every entry, so that a change by hand counts at once. */
export function readDevLogSettings(): DevLogSettings {
  return { enabled: true, levels: storedLevels.read(), scopes: storedScopes.read() };
}

export function normalizeLevel(value: unknown): DevLogLevel {
  const level = toText(value).toLowerCase();
  return level === "debug" || level === "warn" || level === "error" ? level : "info";
}

function normalizeLevels(stored: string | null): DevLogLevel[] {
  const levels = new Set(listIn(stored).map(normalizeLevel));
  return levels.size > 0 ? [...levels] : [...DEFAULT_LEVELS];
}

function normalizeScopes(stored: string | null): string[] {
  return [...new Set(listIn(stored))];
}

function listIn(stored: string | null): string[] {
  return (stored ?? "")
    .split(",")
    .map((item) => item.trim())
    .filter((item) => item !== "");
}
