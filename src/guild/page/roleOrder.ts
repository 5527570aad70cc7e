import type { Role } from "../../core/records";

/** The most senior first, without the role that everybody has. */
export function sortRolesByPosition(roles: readonly Role[]): Role[] {
  return roles
    .filter(({ name }) => name !== "@everyone")
    .sort((left, right) => (right.position ?? 0) - (left.position ?? 0) || right.id - left.id);
}
