import { listOf, toId } from "../core/recordFields";
import type { PermissionOverride } from "../core/records";

/** The overrides of a channel or a category in one form: some services name the role by its record. */
export function normalizeOverrides(rows: unknown): PermissionOverride[] {
  return listOf(rows as Partial<PermissionOverride>[] | null).flatMap((row) => {
    const roleId = toId(row?.role?.id ?? row?.roleId);
    return roleId === null ? [] : [{ roleId, allow: listOf(row.allow), deny: listOf(row.deny) }];
  });
}
