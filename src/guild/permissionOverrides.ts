import { listOf, toId } from "../core/recordFields";
import type { Id, PermissionOverride } from "../core/records";

/** The overrides of a channel or a category in one form: some services name the role by its record. */
export function normalizeOverrides(rows: unknown): PermissionOverride[] {
  return listOf(rows as Partial<PermissionOverride>[] | null).flatMap((row) => {
    const roleId = toId(row?.role?.id ?? row?.roleId);
    return roleId === null ? [] : [{ roleId, allow: listOf(row.allow), deny: listOf(row.deny) }];
  });
}

/** Somebody as overrides tell him apart. */
export interface Viewer {
  everyoneId: Id | null;
  roleIds: readonly Id[];
}

/**
 * Whether the overrides of a channel, or of its category, show it to him; null where they leave that open. His own
 * roles have the last word, and among them a denial beats an allowance.
 */
export function isShownBy(
  overrides: readonly PermissionOverride[],
  { everyoneId, roleIds }: Viewer,
): boolean | null {
  const own = overrides.filter(({ roleId }) => roleId !== everyoneId && roleIds.includes(roleId));
  const ofEveryone = overrides.filter(({ roleId }) => roleId === everyoneId);
  for (const rows of [own, ofEveryone]) {
    if (rows.some(({ deny }) => deny.includes("channel.view"))) return false;
    if (rows.some(({ allow }) => allow.includes("channel.view"))) return true;
  }
  return null;
}
