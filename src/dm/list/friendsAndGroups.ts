import {
  buildDirectDialogMap,
  buildGroupDialogTitle,
  isLikelyGroupDialog,
} from "../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../core/people/userTag";
import type { IdLike } from "../../core/recordFields";
import type { Dialog, UserSummary } from "../../core/records";
import { timeOf } from "./dialogOrder";

/** A line of the list: a friend, with the dialog if there is one, or a group. */
export interface DialogEntry {
  id: string;
  label: string;
  friend: UserSummary | null;
  dialog: Dialog | null;
}

/** Every friend, whether they have written to each other or not. Dialogs with other people have no line. */
export function friendEntries(
  friends: readonly UserSummary[],
  dialogs: readonly Dialog[],
  userId: IdLike,
): DialogEntry[] {
  const dialogIds = buildDirectDialogMap(dialogs, userId);
  const records = new Map(dialogs.map((dialog) => [dialog.id, dialog]));
  return inOrder(
    friends.map((friend) => ({
      id: `friend-${friend.id}`,
      label: formatDisplayName(friend),
      friend,
      dialog: records.get(dialogIds.get(friend.id) ?? 0) ?? null,
    })),
  );
}

export function groupEntries(dialogs: readonly Dialog[], userId: IdLike): DialogEntry[] {
  const groups = dialogs.filter((dialog) => isLikelyGroupDialog(dialog, userId));
  return inOrder(
    groups.map((dialog) => ({
      id: `group-${dialog.id}`,
      label: buildGroupDialogTitle(dialog),
      friend: null,
      dialog,
    })),
  );
}

/** The latest pinned first, then by the latest message; equals stay as they were. */
function inOrder(entries: DialogEntry[]): DialogEntry[] {
  return entries.sort(
    ({ dialog: left }, { dialog: right }) =>
      timeOf(right?.preference?.pinnedAt) - timeOf(left?.preference?.pinnedAt) ||
      timeOf(right?.lastMessageAt) - timeOf(left?.lastMessageAt),
  );
}
