import type { Id, PermissionKey, PermissionOverride, Role } from "../../core/records";
import { ACCESS_PERMISSIONS } from "../permissionCatalogue";

/** By role, what one channel or category allows (true) and denies (false); all else is inherited. */
export type OverrideStates = ReadonlyMap<Id, ReadonlyMap<PermissionKey, boolean>>;

/** A key in both lists of a row is denied. */
export function statesOf(rows: readonly PermissionOverride[]): OverrideStates {
  const states = new Map<Id, Map<PermissionKey, boolean>>();
  for (const { roleId, allow, deny } of rows) {
    const row = states.get(roleId) ?? new Map<PermissionKey, boolean>();
    states.set(roleId, row);
    for (const { key } of ACCESS_PERMISSIONS) {
      if (allow.includes(key)) row.set(key, true);
      if (deny.includes(key)) row.set(key, false);
    }
  }
  return states;
}

/** One press: true allows, false denies, null leaves it to the role. */
export interface Decision {
  readonly roleId: Id;
  readonly key: PermissionKey;
  readonly state: boolean | null;
}

export function withDecision(
  states: OverrideStates,
  { roleId, key, state }: Decision,
): OverrideStates {
  const row = new Map(states.get(roleId));
  if (state === null) row.delete(key);
  else row.set(key, state);
  return new Map(states).set(roleId, row);
}

/** The whole list, as it replaces the stored one. Roles that are gone, and those that decide nothing, are left out. */
export function overridesOf(states: OverrideStates, roles: readonly Role[]): PermissionOverride[] {
  return roles
    .map(({ id: roleId }) => {
      const keysIn = (state: boolean): PermissionKey[] =>
        ACCESS_PERMISSIONS.map(({ key }) => key).filter(
          (key) => states.get(roleId)?.get(key) === state,
        );
      return { roleId, allow: keysIn(true), deny: keysIn(false) };
    })
    .filter(({ allow, deny }) => allow.length + deny.length > 0);
}
