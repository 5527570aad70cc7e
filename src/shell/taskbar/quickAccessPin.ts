/*
 * Defines a pin and brings unknown values into its form, both those read from storage and those
 * made from a chosen candidate. Storage holds the kind, refId, label and avatar; the id is put
 * together again from the first two on each reading, so a stored pin can't carry an id that
 * disagrees with them.
 */
import { toId } from "../../core/recordFields";
import type { Id, Path } from "../../core/records";
import { storedRecord } from "../../core/storedPreference";
import type { StoredPreference } from "../../core/storedPreference";
import { toText } from "../../core/toText";

export type QuickAccessKind = "friend" | "guild";

/** A shortcut to a friend's dialog or to a server. */
export interface QuickAccessItem {
  /** "<kind>:<refId>" */
  id: string;
  kind: QuickAccessKind;
  refId: Id;
  label: string;
  avatar: Path;
}

export const QUICK_ACCESS_LIMIT = 6;

/** How a kind is called in the interface. */
export const KIND_NAMES: Record<QuickAccessKind, string> = { friend: "Друг", guild: "Сервер" };
const DEFAULT_LABELS: Record<QuickAccessKind, string> = { friend: "Пользователь", guild: "Сервер" };

/**
 * Gives null for a non-object, an unknown kind or a refId that toId turns down. A missing label or
 * avatar doesn't cost the pin: a server with a blank label becomes "Сервер", and an avatar that
 * isn't a string becomes empty.
 */
export function normalizeQuickAccessItem(value: unknown): QuickAccessItem | null {
  if (typeof value !== "object" || value === null) {
    return null;
  }
  const { kind, refId, label, avatar } = value as Partial<Record<keyof QuickAccessItem, unknown>>;
  const id = toId(refId);
  if ((kind !== "friend" && kind !== "guild") || id === null) {
    return null;
  }
  return {
    id: `${kind}:${id}`,
    kind,
    refId: id,
    label: toText(label).trim() || DEFAULT_LABELS[kind],
    avatar: typeof avatar === "string" ? avatar : "",
  };
}

type Pins = readonly QuickAccessItem[];

/** Each user of a browser has pins of their own; null where none are stored. */
export function storedQuickAccess(userId: Id | null): StoredPreference<Pins | null> {
  return storedRecord<Pins | null>({
    key: `taskbar.quickAccess.v1:${userId ?? "guest"}`,
    // Null marks a value that isn't a list, while an emptied list stays an empty list. Unusable
    // entries are dropped before the cut, so they take none of the 6 places.
    parse: (items) =>
      Array.isArray(items)
        ? items
            .map(normalizeQuickAccessItem)
            .filter((item) => item !== null)
            .slice(0, QUICK_ACCESS_LIMIT)
        : null,
    format: (items) =>
      (items ?? [])
        .slice(0, QUICK_ACCESS_LIMIT)
        .map(({ kind, refId, label, avatar }) => ({ kind, refId, label, avatar })),
  });
}
