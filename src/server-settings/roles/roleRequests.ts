import { createOnce, removeOnce } from "../../core/api/listedOnce";
import { createRole, deleteRole, listRoles, reorderRoles, updateRole } from "../../core/api/roles";
import { listOf } from "../../core/recordFields";
import type { Role } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";
import { rolesInOrder } from "./roleMoves";
import type { Moved } from "./roleMoves";
import { DEFAULT_COLOR, workingCopyOf } from "./workingCopy";
import type { RoleEdits } from "./workingCopy";

/**
 * What is asked of the service about roles. It takes whole records and whole lists: each is read anew first, so
 * that nothing is taken back which another manager has just changed.
 */
export function roleRequests({ guildId, clock }: Pick<SettingsDependencies, "guildId" | "clock">) {
  const read = async (): Promise<Role[]> => listOf(await listRoles(guildId));
  return {
    read,
    create: (name: string, known: readonly Role[]): Promise<Role> =>
      createOnce(
        {
          create: () => createRole(guildId, { name, color: DEFAULT_COLOR }),
          list: read,
          known,
          isMeant: (role) => role.name === name,
        },
        clock,
      ),
    remove: (role: Role): Promise<void> => removeOnce(() => deleteRole(role.id), clock),
    /** Null when nobody wanted it any more before it went out. */
    async save(role: Role, edits: RoleEdits, isWanted: () => boolean): Promise<Role | null> {
      const newest = (await read()).find(({ id }) => id === role.id);
      if (!isWanted()) return null;
      return updateRole(role.id, workingCopyOf(newest ?? role, edits));
    },
    async arrange(moved: Moved): Promise<void> {
      const newest = await read();
      const places = new Map(rolesInOrder(newest, moved).map(({ id, position }) => [id, position]));
      await reorderRoles(
        guildId,
        newest.map(({ id }) => ({ id, position: places.get(id) ?? 0 })),
      );
    },
  };
}
