import { PERMISSION_KEYS } from "../../core/records";
import type { PermissionKey, Role } from "../../core/records";
import { editsWithoutSent } from "../../core/withoutSent";
import { PERMISSION_GROUPS } from "../permissionCatalogue";
import type { PermissionItem } from "../permissionCatalogue";

/** Of a new role, and of one that has none. */
export const DEFAULT_COLOR = "#9ca3af";

export const NO_ROLE: Role = {
  id: 0,
  name: "",
  position: 0,
  hoist: false,
  mentionable: false,
  permissions: [],
};

/** A role's fields, and whether it has each of the permissions. */
interface RoleFields extends Required<Pick<Role, "name" | "hoist" | "mentionable">> {
  readonly color: string;
}
type RoleValues = RoleFields & Readonly<Record<PermissionKey, boolean>>;

/** What was changed of a role and is not saved yet; all else follows the role as the service keeps it. */
export type RoleEdits = Partial<RoleValues>;

export type WorkingCopy = RoleFields & Pick<Role, "permissions">;

const storedPermissions = ({ permissions }: Role): PermissionKey[] =>
  Array.isArray(permissions) ? permissions : [];

export function valuesOf(role: Role): RoleValues {
  const held = storedPermissions(role);
  return {
    name: role.name ?? "",
    color: role.color || DEFAULT_COLOR,
    hoist: Boolean(role.hoist),
    mentionable: Boolean(role.mentionable),
    ...(Object.fromEntries(PERMISSION_KEYS.map((key) => [key, held.includes(key)])) as Record<
      PermissionKey,
      boolean
    >),
  };
}

export function workingCopyOf(role: Role, edits: RoleEdits): WorkingCopy {
  const { name, color, hoist, mentionable } = { ...valuesOf(role), ...edits };
  const held = storedPermissions(role);
  const added = PERMISSION_KEYS.filter((key) => edits[key] && !held.includes(key));
  const permissions = [...held.filter((key) => edits[key] !== false), ...added];
  return { name, color, hoist, mentionable, permissions };
}

/** Without what is as the role has it. */
export function changesOf(role: Role, edits: RoleEdits): RoleEdits {
  return editsWithoutSent(edits, valuesOf(role));
}

/** What is typed or pasted into a colour's field, as far as it can become "#RRGGBB". */
export function normalizeHex(typed: string): string {
  const text = typed.trim().replaceAll(/[^0-9a-f#]/gi, "");
  if (text === "") return "";
  return (text.startsWith("#") ? text : `#${text}`).slice(0, 7).toUpperCase();
}

export type PermissionFilter = "all" | "enabled" | "disabled";

export interface ShownPermissions {
  readonly title: string;
  readonly enabledCount: number;
  readonly totalCount: number;
  readonly items: readonly PermissionItem[];
}

/** The catalogue, narrowed down by what is searched for. A group's counts are always about all of it. */
export function findPermissions(
  enabled: ReadonlySet<PermissionKey>,
  query: string,
  filter: PermissionFilter,
): ShownPermissions[] {
  const text = query.trim().toLowerCase();
  const isWanted = ({ key, label, description }: PermissionItem): boolean =>
    `${label}\n${description}`.toLowerCase().includes(text) &&
    (filter === "all" || enabled.has(key) === (filter === "enabled"));
  return PERMISSION_GROUPS.map(({ title, items }) => ({
    title,
    enabledCount: items.filter(({ key }) => enabled.has(key)).length,
    totalCount: items.length,
    items: items.filter(isWanted),
  })).filter(({ items }) => items.length > 0);
}
