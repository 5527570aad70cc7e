import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { SERVICE_SILENT } from "../../core/api/refusal";
import type { Id, PermissionKey, Role } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { editsWithoutSent, isTaken } from "../../core/withoutSent";
import { isOvertaken, keptTexts } from "../keptTexts";
import type { KeptTexts } from "../keptTexts";
import { PERMISSION_GROUPS } from "../permissionCatalogue";
import { mayManageRole } from "../rights";
import type { SettingsDependencies } from "../settingsDependencies";
import type { RoleList } from "./roleList";
import { roleRequests } from "./roleRequests";
import { changesOf, valuesOf } from "./workingCopy";
import type { PermissionFilter, RoleEdits } from "./workingCopy";

/** The selected role as it is being changed, and the search through what it may allow. */
export interface RoleEditor {
  /** They end with the selection and with the window, but for a name that was typed. */
  readonly edits: RoleEdits;
  /** The name over which the user has typed his own. */
  readonly over: string;
  /** Typed names that were not saved, by role. Of the selected one: where somebody has renamed it since. */
  readonly kept: KeptTexts;
  readonly query: string;
  readonly filter: PermissionFilter;
  /** Titles of groups whose permissions don't show. */
  readonly closedGroups: ReadonlySet<string>;
  readonly change: (changes: RoleEdits) => void;
  readonly togglePermission: (key: PermissionKey) => void;
  readonly toggleGroup: (title: string) => void;
  readonly reset: () => void;
  /** The kept name replaces the newer one. */
  readonly putBack: () => void;
  readonly save: () => Promise<void>;
  /** Follows the selection until the result is called. */
  readonly open: () => () => void;
}

interface Dependencies extends SettingsDependencies {
  roles: StoreApi<RoleList>;
}

export function createRoleEditor(dependencies: Dependencies): StoreApi<RoleEditor> {
  const { guildId, roles, rights, steps, clock } = dependencies;
  const requests = roleRequests({ guildId, clock });
  const draft = keptTexts(dependencies, "roles");
  const { run, refuse, tell } = steps.getState();
  const selectedRole = (): Role | undefined => selectedRoleOf(roles.getState());
  const stepOf = ({ id }: Role): string => `role ${id}`;
  const isSaving = (role: Role): boolean => steps.getState().running.has(stepOf(role));

  const editor = createStore<RoleEditor>((set, get) => {
    /** The answer to it may get lost: then only the role tells that it was taken. */
    let lastSent: RoleEdits = {};
    /** Roles that were reset since their save began. */
    const resetIds = new Set<Id>();

    /** Gives what puts the role away again. */
    function takeUp(): void | (() => void) {
      const role = selectedRole();
      if (!role) return undefined;
      const waiting = get().kept[role.id];
      if (waiting && !isOvertaken(waiting, role.name)) {
        const edits = changesOf(role, { name: waiting.text });
        set({ edits, over: waiting.over, kept: without(get().kept, role) });
      }
      return () => set({ edits: {}, kept: keptOf(get(), role) });
    }

    function letGo(role: Role, sent: RoleEdits): void {
      const { edits, kept } = get();
      const isOpen = selectedRole()?.id === role.id;
      // Whoever saves another name wants the one that waited no more.
      const isNamed = isOpen && edits.name !== undefined && sent.name !== undefined;
      if (isNamed || kept[role.id]?.text === sent.name) set({ kept: without(kept, role) });
      // What was typed since stands over what was sent.
      if (isOpen)
        set({ edits: editsWithoutSent(edits, sent), ...(sent.name && { over: role.name }) });
    }

    /** What the role is by now is no edit any more. */
    function settle(): void {
      const role = selectedRole();
      const hadEdits = Object.keys(get().edits).length > 0;
      if (!role || !hadEdits || isSaving(role)) return;
      if (isTaken(valuesOf(role), lastSent)) letGo(role, lastSent);
      const edits = changesOf(role, get().edits);
      set({ edits });
      // Nobody can try again what is done.
      if (Object.keys(edits).length === 0) tell(stepOf(role), null);
    }

    return {
      edits: {},
      over: "",
      kept: draft.read(),
      query: "",
      filter: "all",
      closedGroups: new Set(),

      change(changes) {
        const role = selectedRole();
        if (!role) return;
        // A list that comes late must not lead away from it.
        roles.getState().select(role.id);
        const before = get().edits;
        if (changes.name !== undefined && before.name === undefined) set({ over: role.name });
        const edits = { ...before, ...changes };
        // What is as the role has it follows the role. With a save on its way, the old value is a change too.
        set({ edits: isSaving(role) ? edits : changesOf(role, edits) });
      },
      togglePermission(key) {
        const role = selectedRole();
        if (!role || !mayManageRole(rights.getState(), role)) return;
        get().change({ [key]: !{ ...valuesOf(role), ...get().edits }[key] });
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
        if (!role) return;
        resetIds.add(role.id);
        set({ edits: {} });
        tell(stepOf(role), null);
      },
      putBack() {
        const role = selectedRole();
        const waiting = role && get().kept[role.id];
        if (!waiting) return;
        get().change({ name: waiting.text });
        set({ kept: without(get().kept, role) });
      },

      async save() {
        const role = selectedRole();
        if (!role) return;
        if (!mayManageRole(rights.getState(), role)) {
          refuse("Недостаточно прав для изменения роли.");
          return;
        }
        const sent = get().edits;
        lastSent = sent;
        resetIds.delete(role.id);
        await run(stepOf(role), () => requests.save(role, sent, () => !resetIds.has(role.id)), {
          failure: "Не удалось обновить роль.",
          silence: SERVICE_SILENT,
          take(saved) {
            if (!saved) return;
            lastSent = {};
            roles.getState().take(saved);
            letGo(saved, sent);
          },
        });
        settle();
      },

      open() {
        const ends = [
          whenChanged([roles], () => [selectedRole()?.id], takeUp),
          whenChanged([roles], () => [selectedRole()], settle),
        ];
        return () => {
          for (const end of ends) end();
        };
      },
    };
  });
  editor.subscribe((state) => draft.write(keptOf(state, selectedRole())));
  return editor;
}

/** All names that were typed and not saved. */
function keptOf(
  { kept, edits, over }: Pick<RoleEditor, "kept" | "edits" | "over">,
  role: Role | undefined,
): KeptTexts {
  if (!role || edits.name === undefined) return kept;
  return { ...kept, [role.id]: { text: edits.name, over } };
}

function without(kept: KeptTexts, { id }: Role): KeptTexts {
  const { [id]: _, ...others } = kept;
  return others;
}

export function selectedRoleOf({ roles, selectedId }: RoleList): Role | undefined {
  return roles.find(({ id }) => id === selectedId);
}
