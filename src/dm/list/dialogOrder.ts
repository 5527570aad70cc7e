import type { Dialog, Id, Time } from "../../core/records";

/** How the held list of dialogs changes. Like the service's, it runs from the latest message down. */

type Dialogs = readonly Dialog[];

/** The first page, read anew, leads. */
export function withFirstPage(held: Dialogs, items: Dialogs): Dialogs {
  const listed = new Set(items.map(({ id }) => id));
  return [...items, ...held.filter(({ id }) => !listed.has(id))];
}

/** A page further down; what is held already is replaced in its place. */
export function withOlderPage(held: Dialogs, items: Dialogs): Dialogs {
  const fresh = new Map(items.map((dialog) => [dialog.id, dialog]));
  const renewed = held.map((dialog) => fresh.get(dialog.id) ?? dialog);
  const known = new Set(held.map(({ id }) => id));
  return [...renewed, ...items.filter(({ id }) => !known.has(id))];
}

interface Reading {
  /** What was held when it began. */
  before: Dialogs;
  /** All that the service has named. */
  listed: Dialogs;
  /** The open dialog is asked for by itself. */
  keptId: Id | null;
}

/**
 * After the last page: what was held before the first and is on none of them has gone. One whose record has changed
 * meanwhile may have moved from page to page.
 */
export function withoutGone(held: Dialogs, { before, listed, keptId }: Reading): Dialogs {
  const old = new Set(before);
  const ids = new Set(listed.map(({ id }) => id)).add(keptId ?? 0);
  return held.filter((dialog) => ids.has(dialog.id) || !old.has(dialog));
}

/** One dialog read by itself. A new one has no message yet, and leads. */
export function withRecord(held: Dialogs, dialog: Dialog): Dialogs {
  if (held.some(({ id }) => id === dialog.id)) return withOlderPage(held, [dialog]);
  const at = timeOf(dialog.lastMessageAt) || Infinity;
  const place = held.findIndex(({ lastMessageAt }) => timeOf(lastMessageAt) < at);
  return held.toSpliced(place < 0 ? held.length : place, 0, dialog);
}

/** A message has come, or was written here: its dialog leads. */
export function withMessage(held: Dialogs, dialogId: Id, at: Time | null | undefined): Dialogs {
  const dialog = held.find(({ id }) => id === dialogId);
  if (!dialog || timeOf(at) <= timeOf(dialog.lastMessageAt)) return held;
  return [{ ...dialog, lastMessageAt: at }, ...held.filter((other) => other !== dialog)];
}

/** In milliseconds; 0 without a time. */
export function timeOf(time: Time | null | undefined): number {
  return Date.parse(time ?? "") || 0;
}
