import { bySeniority, EVERYONE } from "../../core/guilds/roleRank";
import type { Id, Role } from "../../core/records";
import { mayManageRole } from "../rights";
import type { SettingsRights } from "../rights";

export type Direction = "up" | "down";

/** Roles that were moved past each other, the most senior first. */
export type Moved = readonly Id[];

/**
 * The most senior first, and the role that everybody has at the end. What was moved shares out its own places
 * anew: no other role moves, whatever has come, gone or been arranged since.
 */
export function rolesInOrder(roles: readonly Role[], moved: Moved | null): Role[] {
  const listed = roles.toSorted(
    (left, right) =>
      Number(left.name === EVERYONE) - Number(right.name === EVERYONE) || bySeniority(left, right),
  );
  const next = (moved ?? []).flatMap((id) => listed.find((role) => role.id === id) ?? []);
  return listed.map((role) => {
    const position = role.position ?? 0;
    return moved?.includes(role.id) ? { ...next.shift()!, position } : { ...role, position };
  });
}

/** What is moved once the two have changed places too. */
export function exchanged(
  roles: readonly Role[],
  moved: Moved | null,
  one: Role,
  other: Role,
): Moved {
  const takers = new Map([
    [one.id, other.id],
    [other.id, one.id],
  ]);
  return roles
    .map(({ id }) => takers.get(id) ?? id)
    .filter((id) => takers.has(id) || moved?.includes(id));
}

/** A new role takes the lowest place, and those from there up make room for it. */
export function withNewRole(roles: readonly Role[], added: Role): Role[] {
  const others = roles.filter(({ id }) => id !== added.id);
  const makesRoom = others.some(({ position }) => position === added.position);
  const moveUp = (role: Role): Role => {
    const position = role.position ?? 0;
    return position < added.position ? role : { ...role, position: position + 1 };
  };
  return [...(makesRoom ? others.map(moveUp) : others), added];
}

/** With which role it would change places; none beyond the ends, and nothing goes past "@everyone". */
export function neighbourOf(
  roles: readonly Role[],
  { id, name }: Role,
  direction: Direction,
): Role | null {
  const index = roles.findIndex((role) => role.id === id);
  const neighbour = roles[index + (direction === "up" ? -1 : 1)];
  const isFixed = name === EVERYONE || neighbour?.name === EVERYONE;
  return index === -1 || isFixed ? null : (neighbour ?? null);
}

export function mayMoveRole(
  rights: SettingsRights,
  roles: readonly Role[],
  role: Role,
  direction: Direction,
): boolean {
  const neighbour = neighbourOf(roles, role, direction);
  return neighbour !== null && mayManageRole(rights, role) && mayManageRole(rights, neighbour);
}
