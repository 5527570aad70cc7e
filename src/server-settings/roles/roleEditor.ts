import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { listRoles, updateRole } from "../../core/api/roles";
import { listOf } from "../../core/recordFields";
import type { Id, PermissionKey, Role } from "../../core/records";
import { PERMISSION_GROUPS } from "../permissionCatalogue";
import { mayManageRole } from "../rights";
import type { SettingsDependencies } from "../settingsDependencies";
import type { RoleList } from "./roleList";
import { editsLeft, editsOver, workingCopyOf } from "./workingCopy";
import type { PermissionFilter, RoleEdits } from "./workingCopy";

/** The roles as they are being changed, and the search through what the selected one may allow. */
export interface RoleEditor {
  /** By role, until they are saved or reset: neither another selection nor a closing drops them. */
  readonly edits: ReadonlyMap<Id, RoleEdits>;
  readonly query: string;
  readonly filter: PermissionFilter;
  /** Titles of groups whose permissions don't show. */
  readonly closedGroups: ReadonlySet<string>;
  // All of these are about the selected role.
  readonly change: (changes: Omit<RoleEdits, "permissions">) => void;
  readonly togglePermission: (key: PermissionKey) => void;
  readonly toggleGroup: (title: string) => void;
  readonly reset: () => void;
  readonly save: () => Promise<void>;
}

interface Dependencies extends SettingsDependencies {
  roles: StoreApi<RoleList>;
}

export function createRoleEditor({
  guildId,
  roles,
  rights,
  steps,
}: Dependencies): StoreApi<RoleEditor> {
  const { run, refuse } = steps.getState();
  const selectedRole = (): Role | undefined => selectedRoleOf(roles.getState());

  return createStore<RoleEditor>((set, get) => {
    const editsOf = ({ id }: Role): RoleEdits => get().edits.get(id) ?? {};
    const keep = (role: Role, edits: RoleEdits): void =>
      set(({ edits: all }) => ({ edits: new Map(all).set(role.id, edits) }));
    function edit(role: Role, changes: RoleEdits): void {
      // A list that comes late must not lead away from it.
      roles.getState().select(role.id);
      const edits = { ...editsOf(role), ...changes };
      // With a save on its way, also the old value is a change.
      const isSaving = steps.getState().running.has(`role ${role.id}`);
      keep(role, isSaving ? edits : editsOver(role, edits));
    }

    return {
      edits: new Map(),
      query: "",
      filter: "all",
      closedGroups: new Set(),

      change(changes) {
        const role = selectedRole();
        if (role) edit(role, changes);
      },
      togglePermission(key) {
        const role = selectedRole();
        if (!role || !mayManageRole(rights.getState(), role)) return;
        const edits = editsOf(role);
        const isOn = workingCopyOf(role, edits).permissions.includes(key);
        edit(role, { permissions: new Map(edits.permissions).set(key, !isOn) });
      },
      toggleGroup: (title) =>
        set(({ closedGroups }) => ({
          closedGroups: new Set(
            PERMISSION_GROUPS.map((group) => group.title).filter(
              (name) => closedGroups.has(name) !== (name === title),
            ),
          ),
        })),
      reset() {
        const role = selectedRole();
        if (role) keep(role, {});
      },

      async save() {
        const role = selectedRole();
        if (!role) return;
        if (!mayManageRole(rights.getState(), role)) {
          refuse("Недостаточно прав для изменения роли.");
          return;
        }
        const sent = editsOf(role);
        async function send(): Promise<Role> {
          // All fields go out together, and must not take back what another manager has just changed.
          const newest = listOf(await listRoles(guildId)).find(({ id }) => id === role!.id);
          return updateRole(role!.id, workingCopyOf(newest ?? role!, sent));
        }
        await run(`role ${role.id}`, send, {
          failure: "Не удалось обновить роль.",
          take(saved) {
            roles.getState().take(saved);
            keep(role, editsLeft(editsOf(role), sent));
          },
        });
      },
    };
  });
}

export function selectedRoleOf({ roles, selectedId }: RoleList): Role | undefined {
  return roles.find(({ id }) => id === selectedId);
}
