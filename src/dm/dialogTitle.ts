/*
 * Chooses the title of a dialog: a group is tested for first and gets its group title, a dialog of
 * two names the other person, and without a peer a general title stands.
 */
import {
  buildGroupDialogTitle,
  getDirectDialogPeer,
  isLikelyGroupDialog,
} from "../core/dialogs/dialogPeople";
import { formatDisplayName } from "../core/people/userTag";
import type { IdLike } from "../core/recordFields";
import type { Dialog } from "../core/records";

/** What stands over an open dialog. */
export function dialogTitleOf(dialog: Dialog | null, userId: IdLike): string {
  if (dialog && isLikelyGroupDialog(dialog, userId)) return buildGroupDialogTitle(dialog);
  const peer = getDirectDialogPeer(dialog, userId);
  return peer ? `Диалог с ${formatDisplayName(peer)}` : "Личный диалог";
}
