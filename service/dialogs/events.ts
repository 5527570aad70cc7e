/*
 * Handles what clients do in dialogs over a live connection. A handler usually enters the dialog,
 * directly or through `enterDm` when given a message, then checks rights, changes the rows and
 * tells those concerned. Refusals are thrown before anything is changed, so a refused event leaves
 * no trace in the rows. `refuseBlocked` guards the events that the other side of a talk would
 * notice, while hiding and clearing for oneself stay open to a blocked user.
 */
import { z } from "zod";
import type { Id } from "../../src/core/records";
import { isBlockedBy } from "../accounts/blocks";
import type { Connection, Gateway } from "../kernel/gateway";
import { anId } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import { isoNow } from "../kernel/time";
import { unsent } from "../messages/attachments";
import { anEmoji, toggled } from "../messages/reactions";
import { requireUsable } from "../stickers/packs";
import { callIn } from "./calls";
import { readDialog } from "./dialogs";
import { removeDms, sendDm, tellDialog, visibleDms } from "./dms";
import { deleteDialog, removeParticipant } from "./groups";
import { dialogRoom, dms, enterDialog, participantIds, type DialogRow, type DmRow } from "./rows";

/** Far more than anybody sends at once; each is looked for among all files of the dialog. */
const MOST_FILES = 1000;

const inDialog = { dialogId: anId };
/**
 * Left out, the scope is "all": a client that means only its own view has to say "self".
 */
const scope = z.enum(["all", "self"]).default("all");
/**
 * `content` may be empty here, as a file or a sticker can stand alone; the handler refuses a
 * message with nothing in it.
 */
const newDm = {
  dialogId: anId,
  content: z.string().trim(),
  attachmentIds: z.array(anId).max(MOST_FILES),
  stickerId: anId.nullish(),
  replyToId: anId.nullish(),
};

export function dialogEvents(gateway: Gateway): void {
  gateway.on("dm.join", inDialog, async (connection, { dialogId }) => {
    // Comes before the joining, because whoever is in the room hears everything told there.
    enterDialog(connection, dialogId);
    const { service, socket } = connection;
    await socket.join(dialogRoom(dialogId));
    // Goes to this one socket: the newcomer learns who is in the call, and the others needn't hear
    // it again.
    socket.emit(`${dialogRoom(dialogId)}:voice.users`, callIn(service, dialogId));
  });
  // Only stops the listening. The user remains a participant and is still notified of new
  // messages.
  gateway.on("dm.leave", inDialog, ({ socket }, { dialogId }) =>
    socket.leave(dialogRoom(dialogId)),
  );
  gateway.on("dm.read", inDialog, (connection, { dialogId }) => {
    const { dialog } = enterDialog(connection, dialogId);
    readDialog(connection.service, dialog, connection.user.id);
  });
  gateway.on(
    "dm.typing",
    { dialogId: anId, isTyping: z.boolean() },
    (connection, { dialogId, isTyping }) => {
      const { dialog } = enterDialog(connection, dialogId);
      refuseBlocked(connection, dialog);
      const room = dialogRoom(dialogId);
      const payload = { userId: connection.user.id, isTyping };
      connection.service.gateway.toRoom(room, `${room}:typing`, payload);
    },
  );

  gateway.on("dm.send", newDm, (connection, sent) => {
    const { service, user } = connection;
    const { content, attachmentIds, stickerId = null } = sent;
    const { dialog } = enterDialog(connection, sent.dialogId);
    refuseBlocked(connection, dialog);
    // A file that is gone doesn't take the words with it.
    const files = [...new Set(attachmentIds)]
      .map((id) => unsent(service, dialogRoom(dialog.id), user.id, (row) => row.id === id))
      .filter((file) => file !== undefined);
    // `files` holds what was really found: unsent, in this dialog, uploaded by this user, each
    // once. Ids [3, 3, 9] with 9 already sent give file 3 alone; with [9] and no words nothing is
    // left, and the message is refused.
    if (!content && !files.length && !stickerId) throw refuse.input();
    if (stickerId) requireUsable(service, user, stickerId, null);
    const answered = dms(service).get(sent.replyToId ?? 0);
    // An answer to a message of another dialog is sent as a plain message. Keeping the id would
    // quote that message to people who may not be in its dialog.
    const replyToId = answered?.dialogId === dialog.id ? answered.id : null;
    sendDm(service, dialog, user.id, { content, files, stickerId, replyToId });
  });
  gateway.on(
    "dm.edit",
    { messageId: anId, content: z.string().trim().min(1) },
    (connection, { messageId, content }) => {
      const { dm, dialog } = enterDm(connection, messageId);
      // Editing is for the author alone, whereas pinning and reacting below are open to all
      // participants.
      if (dm.userId !== connection.user.id) throw refuse.right();
      refuseBlocked(connection, dialog);
      // Changed before it is told, since `tellDialog` builds its copies from the row.
      Object.assign(dm, { content, editedAt: isoNow(connection.service) });
      tellDialog(connection.service, dm, "message.edit");
    },
  );
  gateway.on(
    "dm.pin",
    { messageId: anId, pinned: z.boolean() },
    (connection, { messageId, pinned }) => {
      const { dm, dialog } = enterDm(connection, messageId);
      refuseBlocked(connection, dialog);
      dm.pinnedAt = pinned ? isoNow(connection.service) : null;
      tellDialog(connection.service, dm, "message.pin");
    },
  );
  gateway.on(
    "dm.react",
    { messageId: anId, emoji: anEmoji },
    (connection, { messageId, emoji }) => {
      const { dm, dialog } = enterDm(connection, messageId);
      refuseBlocked(connection, dialog);
      dm.reactions = toggled(dm.reactions, emoji, connection.user.id);
      tellDialog(connection.service, dm, "message.react");
    },
  );

  gateway.on("dm.delete", { messageId: anId, scope }, (connection, body) => {
    const { service, user } = connection;
    const { dm, dialog } = enterDm(connection, body.messageId);
    const room = dialogRoom(dm.dialogId);
    if (body.scope === "self") {
      // The id can't get in twice: `enterDm` refuses a message that the user has already hidden.
      dm.hiddenFrom.push(user.id);
      const hidden = { messageId: dm.id, dialogId: dm.dialogId };
      // Goes to the user, not the room: his other devices drop the message, and the others aren't
      // told.
      service.gateway.toUser(user.id, `${room}:message.hide`, hidden);
      return;
    }
    if (dm.userId !== user.id) throw refuse.right();
    refuseBlocked(connection, dialog);
    // Told while the row and its files are still there, because the record that goes out is built
    // from them.
    tellDialog(service, dm, "message.delete", {
      deletedAt: isoNow(service),
      pinnedAt: null,
    });
    removeDms(service, (one) => one === dm);
  });
  gateway.on("dm.clear", { dialogId: anId, scope }, (connection, body) => {
    const { service, user } = connection;
    const { dialog, self } = enterDialog(connection, body.dialogId);
    const { id: dialogId } = dialog;
    const event = `${dialogRoom(dialogId)}:clear`;
    if (body.scope === "self") {
      // Taken from what he still sees. Of messages 3, 5 and 8 with 8 hidden already, it becomes 5,
      // and 8 stays hidden by its own entry. If he sees nothing, the old bound remains.
      self.clearedTo = visibleDms(service, dialog, user.id).at(-1)?.id ?? self.clearedTo;
      service.gateway.toUser(user.id, event, { dialogId });
      return;
    }
    // In a talk of two either side may clear for both, messages of the other included. In a group
    // it takes the owner or his permission.
    const mayClear = !dialog.isGroup || dialog.allowClearForAll || dialog.ownerId === user.id;
    if (!mayClear) throw refuse.right();
    refuseBlocked(connection, dialog);
    removeDms(service, (dm) => dm.dialogId === dialogId);
    service.gateway.toRoom(dialogRoom(dialogId), event, { dialogId });
  });

  gateway.on("dm.dialog.leave", inDialog, (connection, { dialogId }) => {
    const { dialog } = enterDialog(connection, dialogId);
    if (!dialog.isGroup) throw refuse.right();
    removeParticipant(connection.service, dialog, connection.user.id, connection.user.id);
  });
  gateway.on("dm.dialog.delete", inDialog, (connection, { dialogId }) => {
    const { dialog } = enterDialog(connection, dialogId);
    // A talk of two has a null `ownerId`, so this refuses both of its people.
    if (dialog.ownerId !== connection.user.id) throw refuse.right();
    deleteDialog(connection.service, dialog);
  });
}

/** A message that the user sees, in a dialog of his. */
function enterDm(connection: Connection, messageId: Id): { dm: DmRow; dialog: DialogRow } {
  const dm = found(dms(connection.service).get(messageId));
  const { dialog } = enterDialog(connection, dm.dialogId);
  // A message he has deleted for himself is treated as if it didn't exist, so he can't edit, pin
  // or react to it either.
  if (dm.hiddenFrom.includes(connection.user.id)) throw refuse.unknown();
  return { dm, dialog };
}

/** Who is blocked adds nothing to a talk of two, and takes nothing from it that the other could show of him. */
function refuseBlocked({ service, user }: Connection, dialog: DialogRow): void {
  // Blocks don't silence anybody within a group; there everyone may go on writing.
  if (dialog.isGroup) return;
  // Asks whether someone here has blocked the user. A block that he has set himself isn't what is
  // looked for.
  const isBlocked = participantIds(dialog).some((id) => isBlockedBy(service, id, user.id));
  if (isBlocked) throw refuse.right();
}
