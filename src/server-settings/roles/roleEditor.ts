import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { updateRole } from "../../core/api/roles";
import type { PermissionKey, Role } from "../../core/records";
import { withoutSent } from "../edits";
import { PERMISSION_GROUPS } from "../permissionCatalogue";
import { mayManageRole } from "../rights";
import type { SettingsDependencies } from "../settingsDependencies";
import type { RoleList } from "./roleList";
import { workingCopyOf } from "./workingCopy";
import type { PermissionFilter, RoleEdits } from "./workingCopy";

/** One role as it is being changed, and the search through what it may allow. */
export interface RoleEditor {
  /** Of the selected role; another selection drops them. */
  readonly edits: RoleEdits;
  readonly query: string;
  readonly filter: PermissionFilter;
  /** Titles of groups whose permissions don't show. */
  readonly closedGroups: ReadonlySet<string>;
  readonly change: (changes: Omit<RoleEdits, "permissions">) => void;
  readonly togglePermission: (key: PermissionKey) => void;
  readonly toggleGroup: (title: string) => void;
  readonly reset: () => void;
  readonly save: () => Promise<void>;
}

interface Dependencies extends SettingsDependencies {
  roles: StoreApi<RoleList>;
}

export function createRoleEditor({ roles, rights, steps }: Dependencies): StoreApi<RoleEditor> {
  const { run, refuse } = steps.getState();
  const selectedRole = (): Role | undefined => selectedRoleOf(roles.getState());

  const editor = createStore<RoleEditor>((set, get) => ({
    edits: {},
    query: "",
    filter: "all",
    closedGroups: new Set(),

    change: (changes) => set(({ edits }) => ({ edits: { ...edits, ...changes } })),
    togglePermission(key) {
      const role = selectedRole();
      if (!role || !mayManageRole(rights.getState(), role)) return;
      const { edits } = get();
      const isOn = workingCopyOf(role, edits).permissions.includes(key);
      set({ edits: { ...edits, permissions: new Map(edits.permissions).set(key, !isOn) } });
    },
    toggleGroup: (title) =>
      set(({ closedGroups }) => ({
        closedGroups: new Set(
          PERMISSION_GROUPS.map((group) => group.title).filter(
            (name) => closedGroups.has(name) !== (name === title),
          ),
        ),
      })),
    reset: () => set({ edits: {} }),

    async save() {
      const role = selectedRole();
      if (!role) return;
      if (!mayManageRole(rights.getState(), role)) {
        refuse("Недостаточно прав для изменения роли.");
        return;
      }
      const { edits: sent } = get();
      await run(`role ${role.id}`, () => updateRole(role.id, workingCopyOf(role, sent)), {
        failure: "Не удалось обновить роль.",
        take(saved) {
          roles.getState().take(saved);
          // By now another role may be in the editor.
          if (selectedRole()?.id === role.id) set({ edits: editsLeft(get().edits, sent) });
        },
      });
    },
  }));

  let editedId = roles.getState().selectedId;
  roles.subscribe(({ selectedId }) => {
    if (selectedId === editedId) return;
    editedId = selectedId;
    editor.getState().reset();
  });
  return editor;
}

export function selectedRoleOf({ roles, selectedId }: RoleList): Role | undefined {
  return roles.find(({ id }) => id === selectedId);
}

/** What was changed while the rest was on its way. */
function editsLeft(edits: RoleEdits, sent: RoleEdits): RoleEdits {
  const switched = [...(edits.permissions ?? [])].filter(
    ([key, isOn]) => sent.permissions?.get(key) !== isOn,
  );
  return { ...withoutSent(edits, sent), permissions: new Map(switched) };
}
