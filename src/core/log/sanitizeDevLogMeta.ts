import { maskAddress } from "./maskAddress";

const MAX_DEPTH = 4;
const MAX_ITEMS = 16;
const MAX_FIELDS = 32;
const MAX_TEXT = 2000;

/** A copy small enough to print and to hand to the desktop shell, whatever the writer passed. */
export function sanitizeDevLogMeta(value: unknown): unknown {
  return copy(value, 0, new Set());
}

function copy(value: unknown, depth: number, path: Set<object>): unknown {
  if (value === null || value === undefined) {
    return value;
  }
  if (depth > MAX_DEPTH) {
    return "[truncated]";
  }
  if (value instanceof Error) {
    return {
      name: value.name || "Error",
      message: maskAddress(value.message) || "unknown",
      stack: value.stack ? maskAddress(value.stack) : null,
    };
  }
  if (Array.isArray(value)) {
    return value.slice(0, MAX_ITEMS).map((item) => copy(item, depth + 1, path));
  }
  if (typeof value === "object") {
    return copyRecord(value, depth, path);
  }
  if (typeof value === "string") {
    const text = maskAddress(value);
    return text.length > MAX_TEXT ? `${text.slice(0, MAX_TEXT)}...` : text;
  }
  return value;
}

function copyRecord(record: object, depth: number, path: Set<object>): unknown {
  if (path.has(record)) {
    return "[circular]";
  }
  path.add(record);
  const fields = Object.keys(record).slice(0, MAX_FIELDS);
  const result = Object.fromEntries(
    fields.map((key) => [key, copy(readField(record, key), depth + 1, path)]),
  );
  path.delete(record);
  return result;
}

function readField(record: object, key: string): unknown {
  try {
    return (record as Record<string, unknown>)[key];
  } catch {
    // A getter may fail; writing a log line must not.
    return undefined;
  }
}
