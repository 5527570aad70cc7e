import { useStore } from "zustand";
import { mayManageRole } from "../rights";
import { useRights, useServerSettings } from "../serverSettings";
import { selectedRoleOf } from "./roleEditor";
import { changesOf, NO_ROLE, workingCopyOf } from "./workingCopy";

/** The role in the editor as it shows, with what was changed and is not saved yet. */
export function useSelectedRole() {
  const settings = useServerSettings();
  const role = useStore(settings.roles, selectedRoleOf);
  const edits = useStore(settings.roleEditor, (editor) => editor.edits);
  const isBusy = useStore(settings.steps, ({ running }) => running.has(`role ${role?.id}`));
  const isManaged = useRights((rights) => role !== undefined && mayManageRole(rights, role));
  return {
    role,
    copy: workingCopyOf(role ?? NO_ROLE, edits),
    hasChanges: role !== undefined && Object.keys(changesOf(role, edits)).length > 0,
    /** It can only be looked at; also when there is none. */
    isLocked: !isManaged,
    isBusy,
  };
}
