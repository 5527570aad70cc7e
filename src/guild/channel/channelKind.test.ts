import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { AuthUser, Channel, PermissionKey } from "../../core/records";
import { aMessage } from "../../messages/aMessage.testing";
import { aFeed, aService, me } from "../../messages/feed/aFeed.testing";
import { aTextChannel } from "../page/aGuildPage.testing";
import { guildGates } from "../page/guildGates";
import { createChannelKind } from "./channelKind";
import { messageRights } from "./messageRights";
import { typingLabel } from "./typingLabel";

test.each([
  ["", "Печатает..."],
  ["Аня", "Аня печатает..."],
  ["Аня Борис Вера", "Аня, Борис, Вера печатают..."],
  ["Аня Борис Вера Глеб Дина", "Аня, Борис, Вера, ... печатают..."],
])("while %j write, the line reads %j", (names, label) => {
  // Splitting "" gives one empty string, which the filter drops, so the first case passes an empty
  // list.
  expect(typingLabel(names.split(" ").filter(Boolean))).toBe(label);
});

const own = { author: { id: 1, username: "Я" } };
test.each([
  ["somebody else's, without rights", {}, {}, ""],
  ["one's own, without rights", own, {}, ""],
  ["somebody else's", {}, { canSendMessages: true }, "canReply canReact"],
  ["one's own", own, { canSendMessages: true }, "canReply canPin canEdit canDelete canReact"],
  [
    "any, for a moderator who may not write",
    {},
    { canManageMessages: true },
    "canPin canEdit canDelete",
  ],
])("what one may do to a message: %s", (_, fields, rights, allowed) => {
  // The reader is user 1 and starts without rights; each case switches on just what it names.
  // Ownership comes from the author in the message's fields.
  const none = { canSendMessages: false, canManageMessages: false, userId: 1 };
  const given = messageRights(aMessage(fields), { ...none, ...rights });
  // Lists the granted rights in the order messageRights returns them, so the expected strings
  // depend on that order.
  expect(
    Object.entries(given)
      .flatMap(([name, is]) => (is ? name : []))
      .join(" "),
  ).toBe(allowed);
});

let service: ReturnType<typeof aService>;
beforeEach(() => {
  service = aService();
  service.connect();
});

/** The feed of a guild's open channel. */
function aChannelFeed(activeChannel: Channel = aTextChannel(5)) {
  const guild = {
    guild: null,
    activeChannel,
    channels: [activeChannel],
    guildPermissions: new Set<PermissionKey>(),
    channelPermissions: null,
    removeChannel: vi.fn<(id: number) => void>(),
    setRefusal: vi.fn<(text: string | null) => void>(),
  };
  // The gates are computed once from the guild given here; later changes to guild do not reach
  // them.
  const kind = createChannelKind({
    gateway: service.gateway,
    session: { getState: () => ({ user: me as AuthUser }) },
    notices: { getState: () => ({ markChannelRead() {}, tellChannelRead() {} }) },
    guild: { getState: () => guild },
    gates: createStore(() => guildGates(guild, me.id)),
  });
  return { guild, ...aFeed(service, {}, kind) };
}

test.each([
  [403, "Нет доступа к выбранному каналу."],
  [404, "Канал больше недоступен."],
])("a channel refused with %i leaves the list", async (status, text) => {
  // Only channel 5 is refused; the test later opens 6 as well.
  service.refusals.set("/messages/history/5", status);
  const { open, guild } = aChannelFeed();
  await open(5);
  expect(guild.removeChannel).toHaveBeenCalledWith(5);
  // removeChannel is a mock and leaves the list as it was, so one channel remains and no refusal
  // text is set.
  expect(guild.setRefusal, "another channel opens").not.toHaveBeenCalled();

  // getState hands out this same object, so the emptied list is seen at the next refusal. Channel
  // 6 is opened in between to move away from 5 before it is asked for again.
  guild.channels = [];
  await open(6);
  await open(5);
  expect(guild.setRefusal).toHaveBeenCalledWith(text);
});

test("a comment that comes while the posts are read is counted once", async () => {
  // The stored count of 1 already stands for the comment written below, so adding the live event
  // to it would wrongly give 2.
  const post = service.write(5, { title: "Новости", commentCount: 1 });
  const { open, feed, passSettling } = aChannelFeed(aTextChannel(5, { type: "post" }));
  // Answers wait from here until answerAll, which lets the comment arrive between the request for
  // the posts and its answer.
  service.hold();
  await open(5);
  service.write(5, { replyTo: post });
  await service.answerAll();
  await passSettling(2000);
  expect(feed().messages[0]).toMatchObject({ id: post.id, commentCount: 1 });
});

test("a post channel lists posts, counts their comments and pins both", async () => {
  const post = service.write(5, { title: "Новости" });
  const { open, feed, ids, pass } = aChannelFeed(aTextChannel(5, { type: "post" }));
  await open(5);
  const comment = service.write(5, { replyTo: post });
  service.receive("channel:5:message", comment);
  // As another service names both.
  service.receive("channel:5:message", { messageId: 90, replyTo: { messageId: post.id } });
  // Forgets the requests made so far, so that the check sees only what the passing second causes.
  service.asked.length = 0;
  pass(1000);
  expect(service.asked, "no comment is missing").toEqual([]);
  service.change("message.pin", comment, { pinnedAt: "2026-05-01T12:00:00Z" });
  service.change("message.react", post, { reactions: [{ emoji: "🔥", count: 1, me: false }] });
  // Comments reach the count and the pins but not the list of posts.
  expect(ids()).toEqual([post.id]);
  expect(feed().messages).toMatchObject([{ commentCount: 2, reactions: [{ emoji: "🔥" }] }]);
  expect(feed().pinnedMessages).toMatchObject([{ id: comment.id }]);
  // Deleting the pinned comment must lower the count from 2 to 1 and also empty the pins.
  service.change("message.delete", comment, { deletedAt: "2026-05-01T12:00:00Z" });
  expect(feed().messages).toMatchObject([{ commentCount: 1 }]);
  expect(feed().pinnedMessages).toEqual([]);
});
