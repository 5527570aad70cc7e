/*
 * Serves channel history, comments, pins, uploads and reading marks. Each request about one
 * channel passes enterChannel before its messages are touched; the unread counts take only visible
 * channels instead. Reading marks are kept per room, whose name roomOf derives from the channel
 * id, and hold a message id. readChannel sets such a mark and unread compares later message ids
 * with it, so both depend on ids that grow with time.
 */
import type { ChannelUnread, Id, Time } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { found } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { readMessageFile } from "../kernel/uploads";
import { attach } from "../messages/attachments";
import { firstOf, pageOf } from "../messages/pages";
import { markRead, readMarksOf, readsOf } from "../messages/reads";
import { enterChannel } from "./access";
import { roomOf, tellMembers } from "./announce";
import { visibleChannels } from "./channels";
import {
  answersTo,
  fileUrlOf,
  messageRecord,
  messages,
  removeMessages,
  type MessageRow,
} from "./messages";
import { guilds, members } from "./rows";

/** What was written in channels, the files with it, and how far everybody has read. */
export function historyEndpoints({ signedIn }: Api): void {
  signedIn.get("/messages/history/:channelId", (call) => {
    const { service, user } = call;
    const { channel } = enterChannel(call, call.id("channelId"));
    // In a post channel the answers to a post are left out here, since they are read through the
    // comments request; other channels show replies among the rest.
    const shown = messagesIn(service, channel.id).filter(
      (message) => channel.type !== "post" || message.replyToId === null,
    );
    return pageOf(call, shown, (message) => messageRecord(service, message, user.id));
  });
  signedIn.get("/messages/:postId/comments", (call) => {
    const { service, user } = call;
    // The path names only the post, so it has to be found before its channel can be checked for
    // access.
    const post = found(messages(service).get(call.id("postId")));
    enterChannel(call, post.channelId);
    return pageOf(call, answersTo(service, post.id), (comment) =>
      messageRecord(service, comment, user.id),
    );
  });
  signedIn.get("/messages/pins/:channelId", (call) => {
    const { channel } = enterChannel(call, call.id("channelId"));
    // The filter drops messages without pinnedAt, which is what makes the assertions in the sort
    // hold. Times are compared as text, the latest pin first.
    const pinned = messagesIn(call.service, channel.id)
      .filter((message) => message.pinnedAt)
      .toSorted((a, b) => b.pinnedAt!.localeCompare(a.pinnedAt!));
    return firstOf(pinned).map((message) => messageRecord(call.service, message, call.user.id));
  });
  signedIn.delete("/messages/history/:channelId", (call) => {
    const { channel } = enterChannel(call, call.id("channelId"), "channel.manage");
    const { id: channelId, guildId } = channel;
    removeMessages(call.service, (message) => message.channelId === channelId);
    tellMembers(call.service, guildId, "guild.channel.cleared", { guildId, channelId });
  });

  // Files are uploaded first and sent with the next message.
  signedIn.post("/messages/attachments/:channelId", async (call) => {
    // The access check is handed over as a function, and what it returns comes back as place,
    // beside the file.
    const { file, place } = await readMessageFile(call, () =>
      enterChannel(call, call.id("channelId"), "message.send", "post.publish"),
    );
    const row = attach(call.service, roomOf(place.channel.id), call.user.id, file);
    return { fileUrl: fileUrlOf(row), originalName: row.originalName, fileSize: row.size };
  });

  signedIn.get("/messages/read/:channelId", (call) => {
    const { channel } = enterChannel(call, call.id("channelId"));
    // Only the user and the time of reading go out, not the message id behind the mark.
    const reads = readsOf(call.service, roomOf(channel.id));
    return reads.map(({ userId, lastReadAt }) => ({ userId, lastReadAt }));
  });
  signedIn.post("/channels/:id/read", (call) => {
    const { channel } = enterChannel(call, call.id("id"));
    return { lastReadAt: readChannel(call.service, channel.id, call.user.id) };
  });
  signedIn.get("/messages/unread/channels", ({ service, user }) => unread(service, user.id));
}

/** Everything written so far counts as read, so the newest message anywhere can be the mark. */
export function readChannel(service: Service, channelId: Id, userId: Id): Time {
  // Relies on all() ending with the newest row. If the last message here is 95 and the newest
  // anywhere is 120, the mark becomes 120, and the next message here has a higher id and counts as
  // unread. With no messages at all the mark is 0.
  const newest = messages(service).all().at(-1);
  return markRead(service, roomOf(channelId), userId, newest?.id ?? 0);
}

export function messagesIn(service: Service, channelId: Id): MessageRow[] {
  return messages(service).where("channelId", channelId);
}

/** What others wrote since the last reading, or since the user came when he has read nothing yet. */
function unread(service: Service, userId: Id): ChannelUnread[] {
  const marks = readMarksOf(service, userId);
  const counts = new Map<Id, { joinedAt: Time; mark?: Id; unreadCount: number }>();
  for (const member of members(service).where("userId", userId)) {
    const guild = guilds(service).get(member.guildId)!;
    // Channels the member can't see get no entry, so their messages are passed over below.
    for (const { id } of visibleChannels(service, guild, member)) {
      counts.set(id, { joinedAt: member.joinedAt, mark: marks.get(roomOf(id)), unreadCount: 0 });
    }
  }
  // One pass over all messages serves every channel, instead of one search for each.
  for (const { id, channelId, authorId, createdAt } of messages(service).all()) {
    const count = counts.get(channelId);
    // The user's own messages don't count as unread for him.
    if (!count || authorId === userId) continue;
    // The test is for undefined because 0 is a real mark, left by reading before anything was
    // written. With mark 40, message 41 is new and 40 is not. Without a mark, a message from
    // before the user joined, or from that very moment, is not new.
    const isNew = count.mark === undefined ? createdAt > count.joinedAt : id > count.mark;
    if (isNew) count.unreadCount += 1;
  }
  // Channels with nothing new stay in the answer with a count of 0.
  return [...counts].map(([channelId, { unreadCount }]) => ({ channelId, unreadCount }));
}
