/*
 * Takes an upload for a channel and keeps it under that room and user, where sending a message
 * later finds it by the returned address.
 */
import type { Api } from "../kernel/api";
import { MESSAGE_FILE_LIMIT, readUpload } from "../kernel/uploads";
import { attach } from "../messages/attachments";
import { enterChannel } from "./access";
import { roomOf } from "./announce";
import { fileUrlOf } from "./messages";

/** Files are uploaded first and sent with the next message. */
export function channelFileEndpoints({ signedIn }: Api): void {
  signedIn.post("/messages/attachments/:channelId", async (call) => {
    const channelId = call.id("channelId");
    // Checked before the body is read, so nothing is stored for someone who may neither write nor
    // publish there.
    enterChannel(call, channelId, "message.send", "post.publish");
    const { file } = await readUpload(call.context, MESSAGE_FILE_LIMIT);
    const row = await attach(call.service, roomOf(channelId), call.user.id, file);
    return { fileUrl: fileUrlOf(row), originalName: row.originalName, fileSize: row.size };
  });
}
