import type { PermissionKey, Role } from "../../core/records";
import { withoutSent } from "../edits";
import { PERMISSION_GROUPS } from "../permissionCatalogue";
import type { PermissionItem } from "../permissionCatalogue";
import { DEFAULT_COLOR } from "./roleList";

/** What was changed of a role and is not saved yet; all else follows the role as the service keeps it. */
export interface RoleEdits extends Partial<Pick<Role, "name" | "hoist" | "mentionable">> {
  readonly color?: string;
  /** Switched on or off, by key. */
  readonly permissions?: ReadonlyMap<PermissionKey, boolean>;
}

export type WorkingCopy = Required<Omit<Role, "id" | "position">> & { readonly color: string };

export function workingCopyOf(role: Role, { permissions, ...edits }: RoleEdits): WorkingCopy {
  const stored = Array.isArray(role.permissions) ? role.permissions : [];
  const added = [...(permissions ?? [])].filter(([key, isOn]) => isOn && !stored.includes(key));
  return {
    name: role.name ?? "",
    color: role.color || DEFAULT_COLOR,
    hoist: Boolean(role.hoist),
    mentionable: Boolean(role.mentionable),
    ...edits,
    permissions: [
      ...stored.filter((key) => permissions?.get(key) !== false),
      ...added.map(([key]) => key),
    ],
  };
}

/** Without what is as the role has it: that goes on following the role. */
export function editsOver(role: Role, edits: RoleEdits): RoleEdits {
  const stored = workingCopyOf(role, {});
  const switched = [...(edits.permissions?.keys() ?? [])];
  const permissions = new Map(switched.map((key) => [key, stored.permissions.includes(key)]));
  return editsLeft(edits, { ...stored, permissions });
}

/** What was changed while the rest was on its way. */
export function editsLeft(edits: RoleEdits, sent: RoleEdits): RoleEdits {
  const switched = [...(edits.permissions ?? [])].filter(
    ([key, isOn]) => sent.permissions?.get(key) !== isOn,
  );
  const { permissions: _, ...left } = withoutSent(edits, sent);
  return switched.length > 0 ? { ...left, permissions: new Map(switched) } : left;
}

export function hasRoleChanges(role: Role, edits: RoleEdits): boolean {
  const stored = workingCopyOf(role, {});
  const copy = workingCopyOf(role, edits);
  const held = new Set(stored.permissions);
  const wanted = new Set(copy.permissions);
  return (
    copy.name !== stored.name ||
    copy.color !== stored.color ||
    copy.hoist !== stored.hoist ||
    copy.mentionable !== stored.mentionable ||
    held.size !== wanted.size ||
    [...held].some((key) => !wanted.has(key))
  );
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
