import type { Role } from "../../core/records";

/** The most senior first, without the role that everybody has. */
function sortRolesByPosition(roles: readonly (Role | null | undefined)[] | null): Role[] {
  return (roles ?? [])
    .filter((role): role is Role => role != null && role.name !== "@everyone")
    .sort((left, right) => (right.position ?? 0) - (left.position ?? 0) || right.id - left.id);
}

/** The role that colours a member's name. */
export function getTopRole(roles: readonly (Role | null | undefined)[] | null): Role | null {
  return sortRolesByPosition(roles)[0] ?? null;
}
