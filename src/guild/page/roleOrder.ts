import { bySeniority, EVERYONE } from "../../core/guilds/roleRank";
import type { Role } from "../../core/records";

/** The most senior first, without the role that everybody has. */
export function sortRolesByPosition(roles: readonly Role[]): Role[] {
  return roles.filter(({ name }) => name !== EVERYONE).sort(bySeniority);
}
