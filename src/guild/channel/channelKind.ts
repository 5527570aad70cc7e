/*
 * Assembles the chat kind for guild channels from its room, history, sending, rights, files and
 * looks. Actions on messages go out as gateway events, while files are uploaded first by a
 * separate call. The open channel in the guild store decides whether a channel is treated as one
 * of posts, and the room and the history share that test.
 */
import type { StoreApi } from "zustand";
import { uploadChannelAttachment } from "../../core/api/channelMessages";
import type { Gateway } from "../../core/gateway/listenTo";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import { shownName } from "../../core/people/shownName";
import { toId } from "../../core/recordFields";
import type { AuthUser, GuildMessage, Id, Message } from "../../core/records";
import { fileKindOf, getAttachmentName } from "../../messages/attachments";
import type { ChatKind, ShownFile } from "../../messages/chatKind";
import type { GuildGates } from "../page/guildGates";
import type { GuildState } from "../page/guildState";
import { AuthorName } from "./AuthorName";
import { channelHistory } from "./channelHistory";
import { channelRoom } from "./channelRoom";
import { ChannelText } from "./ChannelText";
import { messageRights } from "./messageRights";
import { createWritingRights } from "./writingRights";

interface Dependencies {
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  notices: { getState(): Pick<NotificationsContextValue, "markChannelRead" | "tellChannelRead"> };
  guild: {
    getState(): Pick<GuildState, "activeChannel" | "channels" | "removeChannel" | "setRefusal">;
  };
  gates: StoreApi<GuildGates>;
}

/** What sets a guild's text and post channels apart from other chats. */
export function createChannelKind(dependencies: Dependencies): ChatKind {
  const { gateway, session, guild, gates } = dependencies;
  // True only for the channel that is open now: a post channel gives false once another is opened.
  // The state is read at each call, so the answer follows the guild.
  function isPostChannel(channelId: Id | null): boolean {
    const { activeChannel } = guild.getState();
    return activeChannel?.type === "post" && activeChannel.id === channelId;
  }

  return {
    room: channelRoom({ ...dependencies, isPostChannel }),
    history: channelHistory({ guild, isPostChannel }),
    send: {
      message(channelId, { content, files, stickerId, replyToId }) {
        // The key is the address that upload returned. Only the first file is sent, in line with
        // max below; without files fileUrl is undefined.
        const fileUrl = files[0]?.key;
        gateway.emit("message.send", { channelId, content, fileUrl, stickerId, replyToId });
      },
      edit(channelId, messageId, content, title) {
        gateway.emit("message.edit", { messageId, content, title, channelId });
      },
      remove(channelId, messageId) {
        gateway.emit("message.delete", { messageId, channelId });
      },
      react(channelId, messageId, emoji) {
        gateway.emit("message.react", { messageId, emoji, channelId });
      },
      pin(channelId, messageId, pinned) {
        gateway.emit("message.pin", { messageId, pinned, channelId });
      },
    },
    rights: createWritingRights(gates),
    files: {
      max: 1,
      // Gives null when the answer has no address. A missing or empty original name is replaced by
      // the one in the address.
      async upload(channelId, ...file) {
        const { fileUrl, originalName } = await uploadChannelAttachment(channelId, ...file);
        return fileUrl ? { key: fileUrl, name: originalName || getAttachmentName(fileUrl) } : null;
      },
      stayWithSticker: false,
      attachTitle: "Прикрепить файл",
      removeTitle: "Убрать файл",
      failed: "Не удалось загрузить файл.",
    },
    looks: {
      endPx: 16,
      filesOf,
      Author: AuthorName,
      Text: ChannelText,
      // Reads the session and the gates when called, so the rights are those of that moment. The
      // caller must ask again after a change, as nothing here subscribes.
      menuOf(message) {
        const userId = toId(session.getState().user?.id);
        return messageRights(message, { ...gates.getState(), userId });
      },
      texts: { loading: "Загрузка сообщений...", editPlaceholder: "Новое сообщение..." },
      profilerId: "chat-input:guild",
    },
  };
}

/** The one file that a message of a channel may carry; its address tells its name. */
function filesOf(message: Message): ShownFile[] {
  // The cast gives access to the file fields, which are declared on guild messages. A message
  // without an address yields an empty list.
  const { fileUrl, fileSize } = message as GuildMessage;
  if (!fileUrl) return [];
  const name = getAttachmentName(fileUrl);
  // The address serves as both key and url. The kind is worked out from the name as found in the
  // address, before shownName prepares it for display.
  const file = { key: fileUrl, kind: fileKindOf(name), url: fileUrl, size: fileSize };
  return [{ ...file, name: shownName(name) }];
}
