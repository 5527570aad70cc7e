import { ownerIdOf, toId } from "../recordFields";
import type { IdLike } from "../recordFields";
import type { Dialog } from "../records";
import { isLikelyGroupDialog } from "./dialogPeople";

/** What the user may do with a dialog; a group's owner may do everything. */

type AnyDialog = Dialog | null | undefined;

/** A group that names no owner belongs to all its members. */
export function isGroupDialogOwner(dialog: AnyDialog, currentUserId: IdLike): boolean {
  const userId = toId(currentUserId);
  if (!dialog || userId === null || !isLikelyGroupDialog(dialog, userId)) return false;
  return (ownerIdOf(dialog) ?? userId) === userId;
}

export function canRenameGroupDialog(dialog: AnyDialog, currentUserId: IdLike): boolean {
  return mayInGroup(dialog, currentUserId, "allowRenameByParticipants");
}

export function canInviteGroupParticipants(dialog: AnyDialog, currentUserId: IdLike): boolean {
  return mayInGroup(dialog, currentUserId, "allowInvitesByParticipants");
}

/** In a dialog of two, either may clear it for both. */
export function canClearDialogForEveryone(dialog: AnyDialog, currentUserId: IdLike): boolean {
  return (
    !isLikelyGroupDialog(dialog, currentUserId) ||
    mayInGroup(dialog, currentUserId, "allowClearForAll")
  );
}

function mayInGroup(
  dialog: AnyDialog,
  currentUserId: IdLike,
  allowance: "allowRenameByParticipants" | "allowInvitesByParticipants" | "allowClearForAll",
): boolean {
  return (
    isLikelyGroupDialog(dialog, currentUserId) &&
    (Boolean(dialog?.[allowance]) || isGroupDialogOwner(dialog, currentUserId))
  );
}
