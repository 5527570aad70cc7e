/*
 * Picks the title shown for a call: a group's own name or a generic one, the other person's
 * display name, or a plain word when nobody else is known.
 */
import { getDialogParticipants, isLikelyGroupDialog } from "../core/dialogs/dialogPeople";
import { formatDisplayName } from "../core/people/userTag";
import type { Dialog, Id } from "../core/records";

/** What a call is called, after its dialog. */
export function callTitleOf(dialog: Dialog | null, ownId: Id | null): string {
  if (!dialog) return "Звонок";
  if (isLikelyGroupDialog(dialog, ownId)) return dialog.name || "Групповой звонок";
  const other = getDialogParticipants(dialog).find(({ id }) => id !== ownId);
  return other ? formatDisplayName(other) : "Звонок";
}
