/*
 * Stores, removes and shows the messages of dialogs. `sendDm` and `tellDialog` spread news over
 * live connections, while the endpoints serve history and pins. Both ways build the message with
 * `dmRecord` for one particular viewer, because reactions and hidden messages differ from person
 * to person. What a person has hidden is decided in one place, `hiddenFrom`, on which `visibleDms`
 * and the pins in live events both rest.
 */
import type { DmMessage, Id } from "../../src/core/records";
import { summaryById } from "../accounts/users";
import type { Api } from "../kernel/api";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { attachments, dropFilesOf, type AttachmentRow } from "../messages/attachments";
import { firstOf, pageOf } from "../messages/pages";
import { previewOf, quoted } from "../messages/preview";
import { reactionsFor } from "../messages/reactions";
import { messageSticker } from "../stickers/rows";
import { attachmentRecord } from "./attachments";
import {
  dialogRoom,
  dialogs,
  dms,
  enterDialog,
  participantIds,
  type DialogRow,
  type DmRow,
} from "./rows";

/** Adds a message to a dialog and tells everybody in it. Rights are the caller's business. */
export function sendDm(
  service: Service,
  dialog: DialogRow,
  userId: Id,
  given: Partial<DmRow> & { files?: AttachmentRow[] },
): DmRow {
  // `files` is taken out so that it doesn't end up as a field of the stored row.
  const { files = [], ...values } = given;
  const dm = dms(service).insert({
    dialogId: dialog.id,
    userId,
    content: "",
    createdAt: isoNow(service),
    editedAt: null,
    pinnedAt: null,
    replyToId: null,
    stickerId: null,
    reactions: [],
    hiddenFrom: [],
    ...values,
  });
  // Has to come before the telling: `bareRecord` finds files by `messageId` and sorts them by
  // `place`, so listeners would otherwise get the message without them.
  for (const [place, file] of files.entries()) Object.assign(file, { messageId: dm.id, place });
  // Moves the dialog up in the lists, and makes a new talk appear for the one who didn't open it.
  dialog.lastMessageAt = dm.createdAt;
  tellDialog(service, dm, "message");
  // Reaches the others wherever they are, in the room or not. The author is left out.
  service.gateway.toUsers(
    participantIds(dialog).filter((id) => id !== userId),
    "dm.notify",
    {
      dialogId: dialog.id,
      fromUser: summaryById(service, userId),
      preview: previewOf(dm.content, messageSticker(service, dm.stickerId)),
      createdAt: dm.createdAt,
    },
  );
  return dm;
}

/** "dm:<id>:message.edit" and the like: a copy for each listener, because of the reactions. */
export function tellDialog(service: Service, dm: DmRow, event: string, more = {}): void {
  const room = dialogRoom(dm.dialogId);
  const dialog = dialogs(service).get(dm.dialogId)!;
  // The order of the spreads matters: `more` comes last and overrides the record, as a deletion
  // does with its own `pinnedAt`.
  service.gateway.toRoomEach(room, `${room}:${event}`, (userId) => ({
    ...dmRecord(service, dm, userId),
    // It would come back to him among the pins.
    ...(hiddenFrom(dialog, userId)(dm) && { pinnedAt: null }),
    ...more,
  }));
}

export function removeDms(service: Service, isMeant: (dm: DmRow) => boolean): void {
  // The removed rows are needed afterwards, since the files to drop are found through them.
  const gone = dms(service).deleteWhere(isMeant);
  dropFilesOf(service, gone, ({ dialogId }) => dialogRoom(dialogId));
}

/** Tells which messages the user has deleted or cleared for himself. */
function hiddenFrom(dialog: DialogRow, userId: Id): (dm: DmRow) => boolean {
  const self = dialog.participants.find((one) => one.userId === userId);
  const clearedTo = self?.clearedTo ?? 0;
  // The bound is inclusive: `clearedTo` 7 hides message 7 and shows 8. The starting value of 0
  // clears nothing.
  return (dm) => dm.id <= clearedTo || dm.hiddenFrom.includes(userId);
}

export function visibleDms(service: Service, dialog: DialogRow, userId: Id): DmRow[] {
  const isHidden = hiddenFrom(dialog, userId);
  return dms(service)
    .where("dialogId", dialog.id)
    .filter((dm) => !isHidden(dm));
}

export function dmRecord(service: Service, dm: DmRow, viewerId: Id): DmMessage {
  // Null both for a message that answers nothing and for one whose original has been removed. The
  // quote comes from `bareRecord`, which has no `replyTo`, so a chain of answers is followed one
  // step only.
  const answered = dm.replyToId && dms(service).get(dm.replyToId);
  return {
    ...bareRecord(service, dm, viewerId),
    replyTo: answered ? quoted(bareRecord(service, answered, viewerId)) : null,
  };
}

export function dmEndpoints({ signedIn }: Api): void {
  signedIn.get("/dm/:dialogId", (call) => {
    const { dialog } = enterDialog(call, call.id("dialogId"));
    const visible = visibleDms(call.service, dialog, call.user.id);
    return pageOf(call, visible, (dm) => dmRecord(call.service, dm, call.user.id));
  });
  signedIn.get("/dm/:dialogId/pins", (call) => {
    const { dialog } = enterDialog(call, call.id("dialogId"));
    // Sorted by when they were pinned, latest first, not by when they were written.
    const pinned = visibleDms(call.service, dialog, call.user.id)
      .filter((dm) => dm.pinnedAt)
      .toSorted((a, b) => b.pinnedAt!.localeCompare(a.pinnedAt!));
    return firstOf(pinned).map((dm) => dmRecord(call.service, dm, call.user.id));
  });
}

function bareRecord(service: Service, dm: DmRow, viewerId: Id): DmMessage {
  // `hiddenFrom` is dropped so that nobody learns who has deleted the message for himself;
  // `replyToId` gives way to the quote in `dmRecord`.
  const { userId, stickerId, reactions, hiddenFrom: _, replyToId: __, ...record } = dm;
  return {
    ...record,
    user: summaryById(service, userId),
    sticker: messageSticker(service, stickerId),
    reactions: reactionsFor(viewerId, reactions),
    attachments: attachments(service)
      .where("room", dialogRoom(dm.dialogId))
      .filter((file) => file.messageId === dm.id)
      .toSorted((a, b) => (a.place ?? 0) - (b.place ?? 0))
      .map(attachmentRecord),
  };
}
