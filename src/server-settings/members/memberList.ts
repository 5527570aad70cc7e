/*
 * Holds the search of the members tab and the two actions that change a member's roles. Both
 * actions go through changeRoles, which checks the rights, then sends the request and reads the
 * members again as one step under the member's key. Refusals and failures are reported through the
 * shared steps store and not returned to the caller.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { assignRole, unassignRole } from "../../core/api/roles";
import type { GuildMember, Role } from "../../core/records";
import { hierarchyOf, mayManageMember, mayManageRole } from "../rights";
import type { SettingsDependencies } from "../settingsDependencies";
import type { MemberFilter } from "./memberEntries";

/** The search through the guild's members, and what managers change of them. */
export interface MemberList {
  readonly query: string;
  readonly filter: MemberFilter;
  readonly giveRole: (member: GuildMember, role: Role) => Promise<void>;
  readonly takeRole: (member: GuildMember, role: Role) => Promise<void>;
}

export function createMemberList({
  guildId,
  guild,
  rights,
  steps,
}: SettingsDependencies): StoreApi<MemberList> {
  const { run, refuse } = steps.getState();

  // The two actions differ only in the request they pass as change and in the words of the
  // refusal.
  async function changeRoles(
    member: GuildMember,
    role: Role,
    change: typeof assignRole,
    refusal: string,
  ): Promise<void> {
    // The rights are read at the moment of the call, since the buttons may have been drawn with
    // older ones. If both checks would fail, only the refusal about the role is given.
    if (!mayManageRole(rights.getState(), role)) {
      refuse(refusal);
      return;
    }
    if (!mayManageMember(rights.getState(), member, hierarchyOf(guild.getState()))) {
      refuse("Недостаточно прав для управления участником.");
      return;
    }
    // The refresh is awaited inside the step, which keeps the key running until then. If another
    // guild has been opened meanwhile, it is skipped, as it would read that guild's members.
    async function send(): Promise<void> {
      await change(role.id, member.id);
      // The member is busy until his roles show.
      if (guild.getState().guildId === guildId) await guild.getState().refreshMembers();
    }
    // One key for each member: a second change for the same member is dropped while the first
    // runs, and changes for different members go side by side.
    await run(`member ${member.id}`, send, {
      failure: "Не удалось обновить роли.",
      silence: SERVICE_SILENT,
    });
  }

  return createStore<MemberList>(() => ({
    query: "",
    filter: "all",
    giveRole: (member, role) =>
      changeRoles(member, role, assignRole, "Недостаточно прав для назначения роли."),
    takeRole: (member, role) =>
      changeRoles(member, role, unassignRole, "Недостаточно прав для удаления роли."),
  }));
}
