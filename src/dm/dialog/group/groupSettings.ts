import type { GroupSettings } from "../../../core/api/groupDialogs";
import type { Dialog } from "../../../core/records";

/** What only the owner allows, in the order of the editor. */
export const GROUP_RIGHTS = [
  { key: "allowClearForAll", label: "Разрешить очищать чат для всех" },
  { key: "allowRenameByParticipants", label: "Разрешить всем менять название группы" },
  {
    key: "allowInvitesByParticipants",
    label: "Разрешить другим участникам приглашать новых участников",
  },
] as const;

export function settingsOf(dialog: Dialog): Required<GroupSettings> {
  return {
    name: dialog.name ?? "",
    allowClearForAll: Boolean(dialog.allowClearForAll),
    allowRenameByParticipants: Boolean(dialog.allowRenameByParticipants),
    allowInvitesByParticipants: Boolean(dialog.allowInvitesByParticipants),
  };
}

/** Only what was changed: others may have changed the rest. */
export function settingsToSend(edits: GroupSettings, isOwner: boolean): GroupSettings {
  if (isOwner) return edits;
  return edits.name === undefined ? {} : { name: edits.name };
}
