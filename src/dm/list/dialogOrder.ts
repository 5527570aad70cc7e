import type { Dialog, Id, Time } from "../../core/records";

/** How the held list of dialogs changes. Like the service's, it runs from the latest message down. */

type Dialogs = readonly Dialog[];

/** The first page, read anew, leads. Only what has been written since stands above it. */
export function withFirstPage(held: Dialogs, items: Dialogs): Dialogs {
  const newest = Math.max(...items.map(writtenAt));
  const since = held.filter((dialog) => writtenAt(dialog) > newest);
  // Each stands where it is named first.
  return withOlderPage([...since, ...items, ...held], items);
}

/** A page further down; what is held already is replaced in its place. A message may have come since. */
export function withOlderPage(held: Dialogs, items: Dialogs): Dialogs {
  const dialogs = new Map(held.map((dialog) => [dialog.id, dialog]));
  for (const told of items) {
    const known = dialogs.get(told.id) ?? told;
    const { lastMessageAt } = writtenAt(known) > writtenAt(told) ? known : told;
    dialogs.set(told.id, { ...told, lastMessageAt });
  }
  return [...dialogs.values()];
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
  const at = writtenAt(dialog) || Infinity;
  const place = held.findIndex((other) => writtenAt(other) < at);
  return held.toSpliced(place < 0 ? held.length : place, 0, dialog);
}

/** A message has come, or was written here: its dialog leads. */
export function withMessage(held: Dialogs, dialogId: Id, at: Time | null | undefined): Dialogs {
  const dialog = held.find(({ id }) => id === dialogId);
  if (!dialog || timeOf(at) <= writtenAt(dialog)) return held;
  return [{ ...dialog, lastMessageAt: at }, ...held.filter((other) => other !== dialog)];
}

function writtenAt({ lastMessageAt }: Dialog): number {
  return timeOf(lastMessageAt);
}

/** In milliseconds; 0 without a time. */
export function timeOf(time: Time | null | undefined): number {
  return Date.parse(time ?? "") || 0;
}
