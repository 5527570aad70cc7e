import type { Id, Time } from "../../src/core/records";
import type { User } from "../accounts/users";
import { found } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { defineTable } from "../kernel/world";
import type { Reaction } from "../messages/reactions";

export interface DialogRow {
  id: Id;
  isGroup: boolean;
  name: string | null;
  /** Groups alone have one. */
  ownerId: Id | null;
  participants: Participant[];
  createdAt: Time;
  lastMessageAt: Time | null;
  allowRenameByParticipants: boolean;
  allowInvitesByParticipants: boolean;
  allowClearForAll: boolean;
}

export interface Participant {
  userId: Id;
  pinnedAt: Time | null;
  muted: boolean;
  /** The last message when the user cleared the dialog for himself: up to it he sees nothing. */
  clearedTo: Id;
  /** The last message before he was added to a group: he may read the past, but it is no news. */
  joinedAfter?: Id;
}

export interface DmRow {
  id: Id;
  dialogId: Id;
  userId: Id;
  content: string;
  createdAt: Time;
  editedAt: Time | null;
  pinnedAt: Time | null;
  replyToId: Id | null;
  stickerId: Id | null;
  reactions: Reaction[];
  /** Who deleted the message for himself. */
  hiddenFrom: Id[];
}

export const dialogs = defineTable<DialogRow>("dialogs");
export const dms = defineTable<DmRow>("dialogMessages");

export function dialogRoom(dialogId: Id): string {
  return `dm:${dialogId}`;
}

export function participantIds(dialog: DialogRow): Id[] {
  return dialog.participants.map((participant) => participant.userId);
}

/** The dialog for one of its participants; to all others it does not exist. */
export function enterDialog(
  { service, user }: { service: Service; user: User },
  dialogId: Id,
): { dialog: DialogRow; self: Participant } {
  const dialog = found(dialogs(service).get(dialogId));
  return { dialog, self: found(dialog.participants.find((one) => one.userId === user.id)) };
}
