/*
 * Stores the messages of guild channels, sends them to those who listen and shapes them for
 * clients. A new message is saved with its mentions worked out, then goes to the channel's room as
 * a full record for each listener, and to the channel's readers as one short notice. Posts and
 * comments are the same rows: a post has a title, and a comment names it in replyToId. Removal and
 * comment counts rest on these two fields.
 */
import type { GuildMessage, Id, Path, Time } from "../../src/core/records";
import { summaryById } from "../accounts/users";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { dropFilesOf, type AttachmentRow } from "../messages/attachments";
import { previewOf, quoted } from "../messages/preview";
import { reactionsFor, type Reaction } from "../messages/reactions";
import { messageSticker } from "../stickers/rows";
import { memberOf } from "./access";
import { roomOf, tellReaders } from "./announce";
import { mentionsIn, NO_MENTIONS, type Mentions } from "./mentions";
import { channelRights } from "./permissions";
import { guilds, type ChannelRow } from "./rows";

/**
 * Stored as it is here, and apart from the four fields bareRecord takes out, all of it reaches
 * clients. A field added here is sent along too.
 */
export interface MessageRow extends Mentions {
  id: Id;
  guildId: Id;
  channelId: Id;
  authorId: Id;
  content: string;
  createdAt: Time;
  fileUrl: Path | null;
  fileSize: number | null;
  stickerId: Id | null;
  replyToId: Id | null;
  reactions: Reaction[];
  editedAt: Time | null;
  pinnedAt: Time | null;
  system: boolean;
  /** Posts alone have one. */
  title: string | null;
  allowComments: boolean;
  allowReactions: boolean;
}

export const messages = defineTable<MessageRow>("guildMessages");

/** Adds a message to a channel and tells all who see it. Rights are the caller's business. */
export function postMessage(
  service: Service,
  channel: ChannelRow,
  authorId: Id,
  given: Partial<MessageRow> & { file?: AttachmentRow },
): MessageRow {
  // The file is taken out because the row keeps only its address and size. What remains is spread
  // last in the insert, so a given value replaces the default, and even the mentions worked out
  // from the text.
  const { file, ...values } = given;
  const message = messages(service).insert({
    guildId: channel.guildId,
    channelId: channel.id,
    authorId,
    content: "",
    createdAt: isoNow(service),
    fileUrl: file ? fileUrlOf(file) : null,
    fileSize: file?.size ?? null,
    stickerId: null,
    replyToId: null,
    reactions: [],
    editedAt: null,
    pinnedAt: null,
    system: false,
    title: null,
    allowComments: true,
    allowReactions: true,
    ...mentionsBy(service, channel, authorId, given.content ?? ""),
    ...values,
  });
  // Possible only now, since the insert gives the message its id.
  if (file) file.messageId = message.id;
  tellRoom(service, message, "message");
  notifyReaders(service, channel, message);
  return message;
}

export function mentionsBy(
  service: Service,
  channel: ChannelRow,
  authorId: Id,
  text: string,
): Mentions {
  // A text without "@" costs neither the member lookup nor the working out of rights. An author
  // who is not found as a member calls nobody.
  const author = text.includes("@") && memberOf(service, channel.guildId, authorId);
  // The same object comes back each time, and spreading it into a row copies only references to
  // its lists. Replace a row's mention lists, don't push to them.
  if (!author) return NO_MENTIONS;
  return mentionsIn(service, channel.guildId, text, channelRights(service, channel)(author));
}

/** Takes messages away for good, with their files and the comments on them. */
export function removeMessages(service: Service, isMeant: (message: MessageRow) => boolean): void {
  const gone = messages(service).deleteWhere(isMeant);
  // Must be taken from the removed rows: a plain message has a null title, so the answers to it
  // stay and only comments on posts go.
  const posts = new Set(gone.filter(({ title }) => title !== null).map(({ id }) => id));
  // A row that answers nothing is looked up as 0, so no post may ever have the id 0. The comments
  // join the list so that their files are dropped as well.
  gone.push(...messages(service).deleteWhere(({ replyToId }) => posts.has(replyToId ?? 0)));
  dropFilesOf(service, gone, ({ channelId }) => roomOf(channelId));
}

/** "channel:<id>:message.edit" and the like: a copy for each listener, because of the reactions. */
export function tellRoom(service: Service, message: MessageRow, event: string, more = {}): void {
  const room = roomOf(message.channelId);
  service.gateway.toRoomEach(room, `${room}:${event}`, (userId) => ({
    ...messageRecord(service, message, userId),
    ...more,
  }));
}

export function messageRecord(service: Service, message: MessageRow, viewerId: Id): GuildMessage {
  // Null when nothing is answered and empty when the answered message is gone; both end as a null
  // replyTo.
  const answered = message.replyToId && messages(service).get(message.replyToId);
  return {
    ...bareRecord(service, message, viewerId),
    replyTo: answered ? quoted(bareRecord(service, answered, viewerId)) : null,
    commentCount: message.title === null ? null : answersTo(service, message.id).length,
  };
}

/** In a post channel these are the comments. */
export function answersTo(service: Service, messageId: Id): MessageRow[] {
  return messages(service).where("replyToId", messageId);
}

/** Without the message it answers, or a long conversation would travel as one record. */
function bareRecord(service: Service, message: MessageRow, viewerId: Id): GuildMessage {
  const { authorId, stickerId, replyToId: _, reactions, ...record } = message;
  return {
    ...record,
    author: summaryById(service, authorId),
    sticker: messageSticker(service, stickerId),
    reactions: reactionsFor(viewerId, reactions),
  };
}

/** Clients read the file's own name from the address. */
export function fileUrlOf({ path, originalName }: AttachmentRow): Path {
  // Encoding keeps signs in a name from ending the parameter early: "a&b.png" becomes
  // "?name=a%26b.png".
  return `${path}?name=${encodeURIComponent(originalName)}`;
}

function notifyReaders(service: Service, channel: ChannelRow, message: MessageRow): void {
  const guild = guilds(service).get(channel.guildId)!;
  const { mentionEveryone, mentionHere, mentionUserIds, mentionRoleIds, createdAt } = message;
  // Built once for all readers, so nothing in it may depend on who reads it, unlike the records of
  // tellRoom. A post is previewed by its title, even an empty one.
  const notice = {
    messageId: message.id,
    channelId: channel.id,
    channelName: channel.name,
    guildId: guild.id,
    guildName: guild.name,
    guildImage: guild.image,
    fromUser: summaryById(service, message.authorId),
    preview: previewOf(
      message.title ?? message.content,
      messageSticker(service, message.stickerId),
    ),
    mentionEveryone,
    mentionHere,
    mentionUserIds,
    mentionRoleIds,
    createdAt,
  };
  tellReaders(service, channel, "channel.notify", notice, message.authorId);
}
