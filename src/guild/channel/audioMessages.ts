import type { GuildMessage } from "../../core/records";
import { getAttachmentName, isAudioFileName } from "../messages/attachmentNames";

/** Whether the message's file is played in place; its speed can then be chosen. */
export function isAudioGuildMessage({ fileUrl }: Pick<GuildMessage, "fileUrl">): boolean {
  return Boolean(fileUrl) && isAudioFileName(getAttachmentName(fileUrl));
}
