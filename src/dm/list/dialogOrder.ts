import type { CursorPage, Dialog, Id, Time } from "../../core/records";

/** How the held list of dialogs changes. Like the service's, it runs from the latest message down. */

type Dialogs = readonly Dialog[];

/**
 * The first page, read anew. What was read further down stays; what is missing although the page reaches
 * past its place has gone, but for the open dialog, which is asked for by itself.
 */
export function withFirstPage(held: Dialogs, page: CursorPage<Dialog>, openId: Id | null): Dialogs {
  const listed = new Set(page.items.map(({ id }) => id));
  const end = page.hasMore ? timeOf(page.items.at(-1)?.lastMessageAt) : -Infinity;
  const below = held.filter(
    ({ id, lastMessageAt }) => !listed.has(id) && (id === openId || timeOf(lastMessageAt) <= end),
  );
  return [...page.items, ...below];
}

/** A page further down; what is held already is replaced in its place. */
export function withOlderPage(held: Dialogs, items: Dialogs): Dialogs {
  const fresh = new Map(items.map((dialog) => [dialog.id, dialog]));
  const renewed = held.map((dialog) => fresh.get(dialog.id) ?? dialog);
  const known = new Set(held.map(({ id }) => id));
  return [...renewed, ...items.filter(({ id }) => !known.has(id))];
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
