import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { fieldsLike, storedDraft } from "../../core/drafts";
import { toId } from "../../core/recordFields";
import type { Id, PermissionKey, Role } from "../../core/records";
import { editsWithoutSent } from "../../core/withoutSent";
import { keepEdits } from "../keptEdits";
import { PERMISSION_GROUPS } from "../permissionCatalogue";
import { mayManageRole } from "../rights";
import type { SettingsDependencies } from "../settingsDependencies";
import type { RoleList } from "./roleList";
import { roleRequests } from "./roleRequests";
import { changesOf, NO_ROLE, valuesOf } from "./workingCopy";
import type { PermissionFilter, RoleEdits } from "./workingCopy";

type EditsByRole = Readonly<Record<Id, RoleEdits>>;

/** The roles as they are being changed, and the search through what the selected one may allow. */
export interface RoleEditor {
  /** By role, until they are saved or reset: neither another selection nor a closing drops them. */
  readonly edits: EditsByRole;
  readonly query: string;
  readonly filter: PermissionFilter;
  /** Titles of groups whose permissions don't show. */
  readonly closedGroups: ReadonlySet<string>;
  // All of these are about the selected role.
  readonly change: (changes: RoleEdits) => void;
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
  session,
  roles,
  rights,
  steps,
  clock,
}: Dependencies): StoreApi<RoleEditor> {
  const requests = roleRequests({ guildId, clock });
  const { run, refuse } = steps.getState();
  const selectedRole = (): Role | undefined => selectedRoleOf(roles.getState());

  const editor = createStore<RoleEditor>((set, get) => {
    const editsOf = ({ id }: Role): RoleEdits => get().edits[id] ?? {};
    function keep({ id }: Role, edits: RoleEdits): void {
      const { [id]: _, ...others } = get().edits;
      set({ edits: Object.keys(edits).length > 0 ? { ...others, [id]: edits } : others });
    }
    function edit(role: Role, changes: RoleEdits): void {
      // A list that comes late must not lead away from it.
      roles.getState().select(role.id);
      const edits = { ...editsOf(role), ...changes };
      const isSaving = steps.getState().running.has(`role ${role.id}`);
      // What is as the role has it follows the role. With a save on its way, the old value is a change too.
      keep(role, isSaving ? edits : changesOf(role, edits));
    }

    return {
      edits: {},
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
        edit(role, { [key]: !{ ...valuesOf(role), ...editsOf(role) }[key] });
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
        await run(`role ${role.id}`, () => requests.save(role, sent), {
          failure: "Не удалось обновить роль.",
          silence: SERVICE_SILENT,
          take(saved) {
            roles.getState().take(saved);
            keep(role, editsWithoutSent(editsOf(role), sent));
          },
        });
      },
    };
  });
  const userId = toId(session.getState().user?.id);
  keepEdits(editor, storedDraft({ userId, name: `roles:${guildId}` }, parseEdits));
  return editor;
}

const SAMPLE = valuesOf(NO_ROLE);

function parseEdits(stored: unknown): EditsByRole {
  const byRole = Object.entries(stored ?? {}).map(([id, edits]) => [id, fieldsLike(SAMPLE, edits)]);
  return Object.fromEntries(byRole) as EditsByRole;
}

export function selectedRoleOf({ roles, selectedId }: RoleList): Role | undefined {
  return roles.find(({ id }) => id === selectedId);
}
