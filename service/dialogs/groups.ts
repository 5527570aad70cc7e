/*
 * Lets users start group dialogs, rename them, set their rights and change who is in them.
 * Requests on an existing group pass enterGroup, which settles who may act, and lists of new users
 * pass knownOthers, which throws before anything is changed. The helpers then alter the dialog row
 * in place and tell clients: a line for the dialog's room, a refresh for the participants, a
 * removal notice for those dropped. A group that loses its last participant is deleted.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { MOST_IN_GROUP } from "../../src/core/dialogs/groupSize";
import type { Dialog, Id } from "../../src/core/records";
import { isBlockedBy } from "../accounts/blocks";
import { greet } from "../accounts/presence";
import { summaryById, users } from "../accounts/users";
import type { Api, Call } from "../kernel/api";
import { anId, aText } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { forgetReads } from "../messages/reads";
import { expelFromCall } from "./calls";
import { createDialog, dialogRecord, dialogsOf, isOf, newestDmId, newParticipant } from "./dialogs";
import { removeDms } from "./dms";
import { dialogRoom, dialogs, enterDialog, participantIds, type DialogRow } from "./rows";

const others = z.array(anId).min(1);
/**
 * The keys double as DialogRow fields: Rights is derived from them, and change assigns them to the
 * row as they come.
 */
const rights = {
  allowClearForAll: z.boolean().optional(),
  allowRenameByParticipants: z.boolean().optional(),
  allowInvitesByParticipants: z.boolean().optional(),
};

export function groupEndpoints({ signedIn }: Api): void {
  signedIn.post(
    "/dm/group-dialog",
    { participantIds: others, forceNew: z.boolean().optional() },
    ({ service, user, body }) => {
      // The caller comes first because createGroup makes the first user the owner.
      const userIds = [user.id, ...knownOthers(service, user.id, body.participantIds)];
      const own = dialogsOf(service, user.id).filter((dialog) => dialog.isGroup);
      // Without forceNew, a group of the caller that isOf matches to these users is returned as it
      // stands, and no refresh goes out.
      const present = body.forceNew ? undefined : own.find((dialog) => isOf(dialog, userIds));
      return dialogRecord(service, present ?? createGroup(service, userIds), user.id);
    },
  );
  signedIn.patch("/dm/dialog/:dialogId", { name: aText(100).nullish(), ...rights }, change);
  signedIn.post("/dm/dialog/:dialogId/participants", { participantIds: others }, (call) => {
    const dialog = enterGroup(call, "allowInvitesByParticipants");
    const present = participantIds(dialog);
    const added = knownOthers(call.service, call.user.id, call.body.participantIds, present);
    addParticipants(call.service, dialog, added, call.user.id);
    return dialogRecord(call.service, dialog, call.user.id);
  });
  signedIn.delete("/dm/dialog/:dialogId/participants/:userId", (call) => {
    const dialog = enterGroup(call);
    const userId = call.id("userId");
    if (userId === call.user.id || !participantIds(dialog).includes(userId)) throw refuse.unknown();
    removeParticipant(call.service, dialog, userId, call.user.id);
    return dialogRecord(call.service, dialog, call.user.id);
  });
}

/** The first of the users is the owner. */
export function createGroup(
  service: Service,
  userIds: Id[],
  given: Partial<DialogRow> = {},
): DialogRow {
  // Since given is spread last, it can override even isGroup and ownerId. The list must not be
  // empty, as its first id is taken unchecked.
  const dialog = createDialog(service, userIds, { isGroup: true, ownerId: userIds[0]!, ...given });
  refreshDialogs(service, dialog, "group-created");
  return dialog;
}

/** An owner who goes hands the group to its first other member; nobody's group is deleted. */
export function removeParticipant(
  service: Service,
  dialog: DialogRow,
  userId: Id,
  actorId: Id,
): void {
  // Told before the user leaves the room, so that the line can still reach him. A user who is his
  // own actor has left; any other actor makes it a kick.
  tellActivity(service, dialog, "participant.left", actorId, {
    userId,
    userName: summaryById(service, userId).username,
    kicked: userId !== actorId,
  });
  dialog.participants = dialog.participants.filter((one) => one.userId !== userId);
  dropFrom(service, dialog, [userId]);
  // Newcomers are appended, so those who were added later stand further back: with owner 7 and
  // participants 7, 9, 12, the exit of 7 makes 9 the owner.
  const heir = dialog.participants[0];
  if (!heir) return deleteDialog(service, dialog);
  if (dialog.ownerId === userId) dialog.ownerId = heir.userId;
  return refreshDialogs(service, dialog, "participant-left");
}

export function deleteDialog(service: Service, dialog: DialogRow): void {
  removeDms(service, (dm) => dm.dialogId === dialog.id);
  forgetReads(service, dialogRoom(dialog.id));
  dialogs(service).delete(dialog.id);
  // The row object outlives its table entry, so its participants can still be read here.
  dropFrom(service, dialog, participantIds(dialog));
}

function refreshDialogs(service: Service, dialog: DialogRow, reason: string): void {
  const news = { dialogId: dialog.id, reason };
  service.gateway.toUsers(participantIds(dialog), "dm.dialogs.refresh", news);
}

function change(call: Call<{ name?: string | null } & Partial<Rights>>): Dialog {
  const { service, user, body } = call;
  const { name, ...flags } = body;
  const dialog = enterGroup(call, "allowRenameByParticipants");
  // Checked before any assignment: a participant who sends a name together with a flag changes
  // neither.
  if (Object.keys(flags).length && dialog.ownerId !== user.id) throw refuse.right();
  Object.assign(dialog, flags);
  // A missing name leaves the old one; null and an empty string both end up as null.
  if (name !== undefined) dialog.name = name || null;
  refreshDialogs(service, dialog, "updated");
  return dialogRecord(service, dialog, user.id);
}

type Rights = Pick<DialogRow, keyof typeof rights>;

/** The group for its owner and, where it allows that, for everybody in it. */
function enterGroup(call: Call<unknown>, allowing?: keyof Rights): DialogRow {
  const { dialog } = enterDialog(call, call.id("dialogId"));
  if (!dialog.isGroup) throw refuse.unknown();
  // Without allowing, the owner alone passes; with it, a participant passes too when the row's
  // flag of that name is true.
  const isAllowed = dialog.ownerId === call.user.id || (allowing && dialog[allowing]);
  if (!isAllowed) throw refuse.right();
  return dialog;
}

function addParticipants(service: Service, dialog: DialogRow, added: Id[], actorId: Id): void {
  const joinedAfter = newestDmId(service);
  dialog.participants.push(...added.map((id) => ({ ...newParticipant(id), joinedAfter })));
  // Must follow the push, because participantIds has to include the newcomers.
  greet(service, participantIds(dialog));
  const participants = added.map((id) => summaryById(service, id));
  tellActivity(service, dialog, "participant.added", actorId, { participants });
  refreshDialogs(service, dialog, "participants-added");
}

/** Those who are not in yet, if they may be asked in and the group does not grow too large. */
function knownOthers(service: Service, actorId: Id, userIds: Id[], present = [actorId]): Id[] {
  // For ids 5, 5, 9 with 9 already present, only 5 remains.
  const added = [...new Set(userIds)].filter((id) => !present.includes(id));
  if (!added.length) throw refuse.input("Выберите новых участников.");
  // One unknown or blocking user refuses the whole list, so nobody is added in part.
  if (added.some((id) => !users(service).get(id))) throw refuse.unknown();
  if (added.some((id) => isBlockedBy(service, id, actorId))) throw refuse.right();
  if (present.length + added.length > MOST_IN_GROUP) {
    throw refuse.conflict(`В группе может быть не больше ${MOST_IN_GROUP} участников.`);
  }
  return added;
}

/** A line that clients keep in the dialog, hence an id of its own. */
function tellActivity(
  service: Service,
  dialog: DialogRow,
  event: string,
  actorUserId: Id,
  more: object,
): void {
  const room = dialogRoom(dialog.id);
  service.gateway.toRoom(room, `${room}:${event}`, {
    id: randomUUID(),
    createdAt: isoNow(service),
    dialogId: dialog.id,
    actorUserId,
    actorUserName: summaryById(service, actorUserId).username,
    ...more,
  });
}

/**
 * Does not touch dialog.participants: the caller first takes the users out of the row, or the row
 * out of its table.
 */
function dropFrom(service: Service, dialog: DialogRow, userIds: Id[]): void {
  for (const userId of userIds) {
    expelFromCall(service, dialog.id, userId);
    service.gateway.leaveRoom(userId, dialogRoom(dialog.id));
  }
  service.gateway.toUsers(userIds, "dm.dialog.removed", { dialogId: dialog.id });
}
