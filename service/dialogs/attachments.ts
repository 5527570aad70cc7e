/*
 * Takes files for direct messages and hands them out again. Both ways lead through enterDialog, so
 * access to a file follows from access to its dialog. An uploaded file is tied to the dialog's
 * room at once, and to a message later.
 */
import type { DmAttachment, Id } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { found, refuse } from "../kernel/refusal";
import { readMessageFile, uploadResponse } from "../kernel/uploads";
import { attach, attachments, type AttachmentRow } from "../messages/attachments";
import { dialogRoom, enterDialog } from "./rows";

export function attachmentEndpoints({ signedIn }: Api): void {
  signedIn.post("/dm/:dialogId/attachments", async (call) => {
    // The check of the dialog is handed over as a function, and its result comes back as the place
    // beside the file.
    const { file, place } = await readMessageFile(call, () =>
      enterDialog(call, call.id("dialogId")),
    );
    const room = dialogRoom(place.dialog.id);
    return attachmentRecord(attach(call.service, room, call.user.id, file));
  });
  signedIn.get("/dm/attachments/:id", (call) => {
    // The request names just the file, so the dialog to check is worked out from the room stored
    // with it.
    const attachment = found(attachments(call.service).get(call.id("id")));
    enterDialog(call, dialogIdOf(attachment));
    // Until it is sent, a file is its owner's alone.
    if (attachment.messageId === null && attachment.userId !== call.user.id) throw refuse.unknown();
    const { path, originalName } = attachment;
    return uploadResponse(call.service, call.context, path, originalName);
  });
}

/**
 * The stored path, the room and the owner are not passed on to clients.
 */
export function attachmentRecord(attachment: AttachmentRow): DmAttachment {
  const { id, originalName, mimeType, size } = attachment;
  return { id, originalName, mimeType, category: categoryOf(mimeType), size };
}

/** A drawing in SVG is only downloaded, so clients must not try to show it. */
function categoryOf(mimeType: string): DmAttachment["category"] {
  // "image/png" gives "image", while "image/svg+xml" fails the second condition, is no audio
  // either and ends as "file".
  if (mimeType.startsWith("image/") && !mimeType.includes("svg")) return "image";
  return mimeType.startsWith("audio/") ? "audio" : "file";
}

/** 0 for a file of a guild's channel. */
function dialogIdOf({ room }: AttachmentRow): Id {
  // The room has to match from start to end: "dm:17" gives 17, and a room of another form gives 0.
  return Number(/^dm:(\d+)$/.exec(room)?.[1] ?? 0);
}
