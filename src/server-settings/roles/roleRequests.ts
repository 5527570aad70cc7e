import { createOnce, removeOnce } from "../../core/api/listedOnce";
import { createRole, deleteRole, listRoles, reorderRoles, updateRole } from "../../core/api/roles";
import type { Places } from "../../core/guilds/ordersInTurn";
import { listOf } from "../../core/recordFields";
import type { Role } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";
import { movedPlaces } from "./roleMoves";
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
    remove: (role: Role): Promise<void> =>
      removeOnce(
        { remove: () => deleteRole(role.id), list: read, isMeant: ({ id }) => id === role.id },
        clock,
      ),
    async save(role: Role, edits: RoleEdits): Promise<Role> {
      const newest = (await read()).find(({ id }) => id === role.id);
      return updateRole(role.id, workingCopyOf(newest ?? role, edits));
    },
    /** `known`: the roles as they stood before they were moved. */
    async arrange(known: readonly Role[], places: Places): Promise<void> {
      const moved = movedPlaces(known, places);
      const newest = await read();
      await reorderRoles(
        guildId,
        newest.map(({ id, position }) => ({ id, position: moved.get(id) ?? position ?? 0 })),
      );
    },
  };
}
