import { reasonsOf, toId } from "../../core/recordFields";
import type { Sync } from "../../core/recordFields";
import type { Id } from "../../core/records";

/** What of an open guild has to be read again. */
export interface ChangedParts {
  /** Channels, categories, roles and the user's rights, and the guild's record with them. */
  readonly structure?: boolean;
  /** The guild's name, looks and settings alone. */
  readonly record?: boolean;
  readonly people?: boolean;
}

const EVERYTHING: ChangedParts = { structure: true, people: true };
const NOTHING: ChangedParts = {};

/** In a large guild something happens all the time, and its people are megabytes. */
const PARTS: ReadonlyMap<string, ChangedParts> = new Map<string, ChangedParts>([
  ["guild-updated", { record: true }],
  ["permissions-updated", { structure: true }],
  ["invite-created", NOTHING],
  ["invite-rejected", NOTHING],
  // These arrive as events of their own.
  ["voice", NOTHING],
  ["channel-created", NOTHING],
  ["channel-deleted", NOTHING],
  ["channel-moved", NOTHING],
  ["channels-reordered", NOTHING],
  ["category-created", NOTHING],
  ["category-updated", NOTHING],
  ["category-removed", NOTHING],
  ["categories-reordered", NOTHING],
  ["role-created", NOTHING],
  ["role-updated", NOTHING],
  ["role-deleted", NOTHING],
  ["roles-reordered", NOTHING],
]);

export function changedParts(event: Sync & { userId?: Id | null }, ownId: Id | null): ChangedParts {
  const reasons = reasonsOf(event);
  if (reasons.length === 0) return EVERYTHING;
  const userId = toId(event.userId);
  const isOfOther = userId !== null && userId !== ownId;
  const parts = reasons.map((reason) => {
    // With other roles the user himself has other rights, and sees other channels.
    if (isOfOther && reason.startsWith("member-")) return { people: true };
    return PARTS.get(reason) ?? EVERYTHING;
  });
  return {
    structure: parts.some(({ structure }) => structure),
    record: parts.some(({ record }) => record),
    people: parts.some(({ people }) => people),
  };
}
