import { bySeniority, EVERYONE } from "../../core/guilds/roleRank";
import type { Id, Role } from "../../core/records";
import type { Places } from "../../core/guilds/ordersInTurn";
import { mayManageRole } from "../rights";
import type { SettingsRights } from "../rights";

export type Direction = "up" | "down";

/** The most senior first, and the role that everybody has at the end. */
export function rolesInOrder(roles: readonly Role[], places: Places | null): Role[] {
  const positions = new Map(places?.map(({ id, position }) => [id, position]));
  return roles
    .map((role) => ({ ...role, position: positions.get(role.id) ?? role.position ?? 0 }))
    .sort(
      (left, right) =>
        Number(left.name === EVERYONE) - Number(right.name === EVERYONE) ||
        bySeniority(left, right),
    );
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

/** Where every role stands once the two have changed places. */
export function exchangedPlaces(roles: readonly Role[], one: Role, other: Role): Places {
  const taken = new Map([
    [one.id, other.position],
    [other.id, one.position],
  ]);
  return roles.map(({ id, position }) => ({ id, position: taken.get(id) ?? position }));
}

/** Of these places only those that are new. */
export function movedPlaces(roles: readonly Role[], places: Places): ReadonlyMap<Id, number> {
  const before = new Map(roles.map(({ id, position }) => [id, position ?? 0]));
  const moved = places.filter(({ id, position }) => before.get(id) !== position);
  return new Map(moved.map(({ id, position }) => [id, position]));
}
