/*
 * Registers the socket events by which members join a channel's room, mark it read, type, and
 * send, edit, delete, pin or react to messages. An event that acts on a message by its id finds
 * the channel through the stored row, not through what the client says. Handlers check access
 * first, then change the row in place, then tell the room. What counts as writing depends on the
 * channel: text channels have one right for it, post channels have one for posts and one for
 * comments.
 */
import { z } from "zod";
import type { Id, PermissionKey } from "../../src/core/records";
import type { Gateway } from "../kernel/gateway";
import { anId, aText } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import { isoNow } from "../kernel/time";
import { unsent } from "../messages/attachments";
import { anEmoji, toggled } from "../messages/reactions";
import { requireUsable } from "../stickers/packs";
import { enterChannel, type Asker } from "./access";
import { roomOf } from "./announce";
import { readChannel } from "./history";
import {
  fileUrlOf,
  mentionsBy,
  messages,
  postMessage,
  removeMessages,
  tellRoom,
  type MessageRow,
} from "./messages";
import { WRITING, type Rights } from "./permissions";
import type { ChannelRow } from "./rows";

const inChannel = { channelId: anId };
/**
 * Content may be empty here, because a file or a sticker can be sent alone; send decides whether
 * there is anything to post.
 */
const newMessage = {
  channelId: anId,
  content: z.string().trim(),
  fileUrl: z.string().nullish(),
  stickerId: anId.nullish(),
  replyToId: anId.nullish(),
  title: aText(300).nullish(),
  allowComments: z.boolean().optional(),
  allowReactions: z.boolean().optional(),
};
type NewMessage = z.infer<z.ZodObject<typeof newMessage>>;

/** What members do in text and post channels. */
export function channelEvents(gateway: Gateway): void {
  gateway.on("channel.join", inChannel, async (connection, { channelId }) => {
    // Has to come before the join, since room events go to everyone in the room without another
    // look at their rights.
    enterChannel(connection, channelId);
    await connection.socket.join(roomOf(channelId));
  });
  // Needs no access check: someone who may no longer enter the channel can still leave its room.
  gateway.on("channel.leave", inChannel, ({ socket }, { channelId }) =>
    socket.leave(roomOf(channelId)),
  );
  gateway.on("channel.read", inChannel, (connection, { channelId }) => {
    enterChannel(connection, channelId);
    readChannel(connection.service, channelId, connection.user.id);
  });
  gateway.on(
    "channel.typing",
    { channelId: anId, isTyping: z.boolean() },
    (connection, { channelId, isTyping }) => {
      const { channel, rights } = enterChannel(connection, channelId);
      // Called without isPost, so in a post channel typing takes the right to comment, not the
      // right to publish.
      if (!rights.has(rightToWrite(channel))) throw refuse.right();
      const room = roomOf(channelId);
      const payload = { userId: connection.user.id, isTyping };
      // The room's name starts the event's name: channel 7 gives channel:7:typing.
      connection.service.gateway.toRoom(room, `${room}:typing`, payload);
    },
  );

  gateway.on("message.send", newMessage, send);
  gateway.on(
    "message.edit",
    { messageId: anId, content: z.string().trim().min(1), title: aText(300).nullish() },
    (connection, { messageId, content, title }) => {
      const { service, user } = connection;
      // A muted member would otherwise go on talking in what he has written before.
      const { message, channel, rights } = enterMessage(connection, messageId, ...WRITING);
      // A title that isn't null marks a post, so editing one takes the right to publish and
      // editing a comment the right to comment.
      const isWriter = rights.has(rightToWrite(channel, message.title !== null));
      // enterMessage lets managers through to the service's own notices, so those are refused here
      // separately.
      if (message.system || !(isWriter || rights.has("message.manage"))) throw refuse.right();
      const editedAt = isoNow(service);
      const mentions = mentionsBy(service, channel, user.id, content);
      Object.assign(message, { content, editedAt, ...mentions });
      // Replaces a title but never adds one, so a comment can't become a post by editing. An empty
      // or absent title leaves the old one.
      if (message.title && title) message.title = title;
      tellRoom(service, message, "message.edit");
    },
  );
  gateway.on("message.delete", { messageId: anId }, (connection, { messageId }) => {
    const { service } = connection;
    const { message } = enterMessage(connection, messageId);
    const deletedAt = isoNow(service);
    // Told while the row is still there. The two extra fields only travel with the event;
    // deletedAt isn't written to the row.
    tellRoom(service, message, "message.delete", { deletedAt, pinnedAt: null });
    removeMessages(service, (one) => one === message);
  });
  gateway.on(
    "message.pin",
    { messageId: anId, pinned: z.boolean() },
    (connection, { messageId, pinned }) => {
      const { service } = connection;
      // No permission keys are passed, so this is open to the message's author and to those who
      // manage messages.
      const { message } = enterMessage(connection, messageId);
      message.pinnedAt = pinned ? isoNow(service) : null;
      tellRoom(service, message, "message.pin");
    },
  );
  gateway.on(
    "message.react",
    { messageId: anId, emoji: anEmoji },
    (connection, { messageId, emoji }) => {
      const { service, user } = connection;
      // Goes around enterMessage, which would let only authors and managers react; entering the
      // channel is enough here.
      const message = found(messages(service).get(messageId));
      enterChannel(connection, message.channelId);
      if (!message.allowReactions) throw refuse.right();
      message.reactions = toggled(message.reactions, emoji, user.id);
      tellRoom(service, message, "message.react");
    },
  );
}

function send(asker: Asker, sent: NewMessage): void {
  const { service, user } = asker;
  const { content, fileUrl, stickerId = null } = sent;
  const { channel, rights } = enterChannel(asker, sent.channelId);
  // An answer to a message that is gone or belongs to another channel loses its reference. In a
  // text channel it is still posted as a plain message, while in a post channel it is refused as a
  // comment without a post.
  const answered = messages(service).get(sent.replyToId ?? 0);
  const replyTo = answered?.channelId === channel.id ? answered : undefined;
  const replyToId = replyTo?.id ?? null;
  // The address counts only if it matches a file this user uploaded for this room and hasn't sent
  // yet. Otherwise file stays undefined, and an address alone is refused as empty input.
  const file = fileUrl
    ? unsent(service, roomOf(channel.id), user.id, (row) => fileUrlOf(row) === fileUrl)
    : undefined;

  if (!content && !file && !stickerId) throw refuse.input();
  if (stickerId) requireUsable(service, user, stickerId, channel.guildId);
  // Both conditions are needed: a title in a text channel is ignored, and without a title a
  // message in a post channel is a comment.
  const isPost = channel.type === "post" && Boolean(sent.title);
  if (!rights.has(rightToWrite(channel, isPost))) throw refuse.right();
  if (channel.type === "text") {
    postMessage(service, channel, user.id, { content, file, stickerId, replyToId });
  } else if (isPost) {
    const { title, allowComments = true, allowReactions = true } = sent;
    if (!content || !file) throw refuse.input();
    postMessage(service, channel, user.id, { title, content, file, allowComments, allowReactions });
  } else {
    // Comments go one level deep: the message answered must be a post, which has no replyToId of
    // its own, and must allow comments.
    const isOpenPost = replyTo && !replyTo.replyToId && replyTo.allowComments;
    if (!isOpenPost) throw refuse.right();
    postMessage(service, channel, user.id, { content, file, stickerId, replyToId });
  }
}

/** In a post channel everything but the posts is a comment. */
function rightToWrite({ type }: ChannelRow, isPost = false): PermissionKey {
  if (type === "text") return "message.send";
  return isPost ? "post.publish" : "post.comment";
}

/** The message for its author and for those who manage messages there. */
function enterMessage(
  asker: Asker,
  messageId: Id,
  ...anyOf: PermissionKey[]
): { message: MessageRow; channel: ChannelRow; rights: Rights } {
  const message = found(messages(asker.service).get(messageId));
  const { channel, rights } = enterChannel(asker, message.channelId, ...anyOf);
  // A notice names the newcomer as its author, who did not write it.
  const isOwn = message.authorId === asker.user.id && !message.system;
  if (!isOwn && !rights.has("message.manage")) throw refuse.right();
  return { message, channel, rights };
}
