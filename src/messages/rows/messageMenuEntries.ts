import { toId } from "../../core/recordFields";
import type { GuildMessage, Id } from "../../core/records";
import { getAttachmentName, isAudioFileName } from "../attachments";
import type { GuildGates } from "../../guild/page/guildGates";
import type { MessageMenu } from "../overlaysStore";

interface MessageMenuEntries {
  canSetSpeed: boolean;
  canReply: boolean;
  canSaveImage: boolean;
  /** Pin, edit and delete. */
  canChange: boolean;
  canReact: boolean;
}

type Facts = Pick<GuildGates, "canSendMessages" | "canManageMessages"> & { userId: Id | null };

/** What the menu of a message offers the reader; null when there is nothing. */
export function messageMenuEntries(
  { message, image }: Pick<MessageMenu, "message" | "image">,
  { canSendMessages, canManageMessages, userId }: Facts,
): MessageMenuEntries | null {
  if (message.deletedAt) return null;
  const entries = {
    canSetSpeed: isAudioGuildMessage(message),
    canReply: canSendMessages,
    canSaveImage: image !== undefined,
    canChange: canManageMessages || (canSendMessages && isOwnMessage(message, userId)),
    canReact: canSendMessages,
  };
  return Object.values(entries).some(Boolean) ? entries : null;
}

function isOwnMessage({ author }: GuildMessage, userId: Id | null): boolean {
  return userId !== null && toId(author?.id) === userId;
}

/** Whether the message's file is played in place; its speed can then be chosen. */
function isAudioGuildMessage({ fileUrl }: Pick<GuildMessage, "fileUrl">): boolean {
  return Boolean(fileUrl) && isAudioFileName(getAttachmentName(fileUrl));
}
