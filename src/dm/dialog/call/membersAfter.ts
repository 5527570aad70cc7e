/*
 * Works out a group's record after people were added or one has left. Both functions leave the
 * given dialog untouched and return that same object when nothing changes, which callers can use
 * to skip a write.
 */
import { getDialogParticipants } from "../../../core/dialogs/dialogPeople";
import { toId } from "../../../core/recordFields";
import type { Dialog, Id, Time, UserSummary } from "../../../core/records";

/** What the room of a group tells when people are added, leave or are removed. */
export interface MembersEvent {
  id?: string | null;
  createdAt?: Time | null;
  actorUserId?: Id | null;
  actorUserName?: string | null;
  participants?: UserSummary[] | null;
  userId?: Id | null;
  userName?: string | null;
  kicked?: boolean | null;
}

export function withNewcomers(dialog: Dialog, { participants }: MembersEvent): Dialog {
  const present = new Set(getDialogParticipants(dialog).map(({ id }) => toId(id)));
  // Drops people without a usable id and those already present: with 7, 2 and 3 in the group, an
  // event naming 3 and 4 adds only 4.
  const newcomers = (participants ?? []).filter(({ id }) => toId(id) && !present.has(toId(id)));
  if (newcomers.length === 0) return dialog;
  return { ...dialog, participants: [...dialog.participants, ...newcomers] };
}

export function without(dialog: Dialog, { userId }: MembersEvent): Dialog {
  const people = getDialogParticipants(dialog);
  const participants = people.filter(({ id }) => toId(id) !== toId(userId));
  // A shorter list means somebody was removed; an unknown userId leaves the length as it was.
  return participants.length < people.length ? { ...dialog, participants } : dialog;
}
