import { storedPreference } from "../storedPreference";
import { toText } from "../toText";
import type { DevLogLevel, DevLogSettings } from "./devLogEntry";

export const DEFAULT_LEVELS: readonly DevLogLevel[] = ["debug", "info", "warn", "error"];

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

export function normalizeLevels(value: unknown): DevLogLevel[] {
  const levels = new Set(normalizeListInput(value).map(normalizeLevel));
  return levels.size > 0 ? [...levels] : [...DEFAULT_LEVELS];
}

export function normalizeScopes(value: unknown): string[] {
  const scopes = normalizeListInput(value).map((scope) => toText(scope).trim());
  return [...new Set(scopes.filter((scope) => scope !== ""))];
}

function normalizeListInput(value: unknown): unknown[] {
  if (Array.isArray(value)) {
    return value;
  }
  if (typeof value !== "string") {
    return [];
  }
  return value
    .split(",")
    .map((item) => item.trim())
    .filter((item) => item !== "");
}
