/*
 * Plays through what members do in text and post channels, using the clients of a running test
 * service. Most tests start from twoInAChannel, which gives two people with open connections in
 * one room, then emit events on one side and look at what the other side received or what the
 * history holds. An expected event is awaited with next or ask. Where nothing is supposed to
 * arrive, settled comes first and the absence is checked afterwards.
 */
import { describe, expect, test } from "vitest";
import type { Channel, CursorPage, Guild, GuildMessage, Role } from "../../src/core/records";
import { aGuild, aPicture, memberIdOf, type Client, type Connection } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

/** Anna's guild with Boris in it, both in the room of its main channel. */
async function twoInAChannel() {
  const [anna, boris] = await running.people("Анна", "Борис");
  const guild = await aGuild(anna, boris);
  // The field may be null in general, but a newly founded guild has its first text channel there.
  const channelId = guild.mainChannelId!;
  const join = async (client: Client): Promise<Connection> => {
    const connection = await client.connect();
    connection.emit("channel.join", { channelId });
    // Waits until the join is dealt with. Otherwise the first message of a test could go out
    // before the other person is in the room.
    await connection.settled();
    return connection;
  };
  // Each person keeps the HTTP methods of the client and gains live, the open connection for
  // events.
  return {
    anna: { ...anna, live: await join(anna) },
    boris: { ...boris, live: await join(boris) },
    guild,
    channelId,
    // A function and not a value, so that each call reads the history as it is at that moment.
    history: () => anna.get<CursorPage<GuildMessage>>(`/messages/history/${channelId}`),
  };
}

describe("in a text channel", () => {
  test("a message reaches the room and everybody else's notices, and can be answered", async () => {
    const { anna, boris, channelId, guild } = await twoInAChannel();
    // The spaces around the text are sent on purpose: the input is trimmed, and the content
    // expected below has none.
    anna.live.emit("message.send", { channelId, content: " Привет, @Борис! " });
    const heard = await boris.live.next<GuildMessage>(`channel:${channelId}:message`);
    expect(heard).toMatchObject({ content: "Привет, @Борис!", mentionUserIds: [boris.id] });
    // Being in the room doesn't spare him the notice: he gets the message and the notice as two
    // separate events.
    expect(await boris.live.next("channel.notify")).toMatchObject({
      messageId: heard.id,
      channelName: "общий",
      guildName: guild.name,
      fromUser: { id: anna.id },
      preview: "Привет, @Борис!",
    });
    boris.live.emit("message.send", { channelId, content: "И тебе", replyToId: heard.id });
    // The author hears her own message in the room too, so the predicate is needed to pass over it
    // and wait for the answer.
    const reply = await anna.live.next<GuildMessage>(
      `channel:${channelId}:message`,
      (message: GuildMessage) => message.author.id === boris.id,
    );
    expect(reply.replyTo).toMatchObject({ id: heard.id, content: heard.content });
    // The single notice is the one for the answer. Had she been notified of her own message as
    // well, there would be two.
    expect(anna.live.received.filter(({ event }) => event === "channel.notify")).toHaveLength(1);
  });

  test("reactions are copied for each reader and taken back by the second click", async () => {
    const { anna, boris, channelId } = await twoInAChannel();
    anna.live.emit("message.send", { channelId, content: "Чай?" });
    const { id: messageId } = await boris.live.next<GuildMessage>(`channel:${channelId}:message`);
    const reacted = `channel:${channelId}:message.react`;
    boris.live.emit("message.react", { messageId, emoji: "🔥", channelId });
    // Both wait for the same event, but me differs: it is true only in the copy for the one who
    // clicked.
    const [forAnna, forBoris] = [await anna.live.next(reacted), await boris.live.next(reacted)];
    expect(forAnna).toMatchObject({ reactions: [{ emoji: "🔥", count: 1, me: false }] });
    expect(forBoris).toMatchObject({ reactions: [{ emoji: "🔥", count: 1, me: true }] });
    boris.live.emit("message.react", { messageId, emoji: "🔥", channelId });
    // With the last click taken back the emoji leaves the list altogether; no entry with a count
    // of 0 stays behind.
    expect(await anna.live.next(reacted)).toMatchObject({ reactions: [] });
    // Words, two emojis in a row and a digit are each refused. The digit is the tricky one,
    // because Unicode gives digits the Emoji property too.
    for (const emoji of ["сам такой", "🔥🔥", "7"]) {
      const answer = await boris.live.ask("message.react", { messageId, emoji });
      expect(answer).toHaveProperty("error");
    }
  });

  test("others' messages are changed by those who manage messages alone", async () => {
    const { anna, boris, channelId, history } = await twoInAChannel();
    anna.live.emit("message.send", { channelId, content: "Моё" });
    const { id: messageId } = await boris.live.next<GuildMessage>(`channel:${channelId}:message`);
    boris.live.emit("message.edit", { messageId, channelId, content: "Чужое" });
    boris.live.emit("message.pin", { messageId, channelId, pinned: true });
    boris.live.emit("message.delete", { messageId, channelId });
    // Refused events tell the room nothing, so there is no event to await and settled has to do.
    await boris.live.settled();
    const [untouched] = (await history()).items;
    // Each of the three attempts would leave its own trace: the edit in content and editedAt, the
    // pin in pinnedAt, the deletion by the item being gone.
    expect(untouched).toMatchObject({ content: "Моё", pinnedAt: null, editedAt: null });

    // Now the other way round: she founded the guild and manages messages, so she may delete what
    // he wrote.
    boris.live.emit("message.send", { channelId, content: "Ой" });
    const other = await anna.live.next<GuildMessage>(
      `channel:${channelId}:message`,
      (message: GuildMessage) => message.content === "Ой",
    );
    anna.live.emit("message.delete", { messageId: other.id, channelId });
    const deleted = await boris.live.next<GuildMessage>(`channel:${channelId}:message.delete`);
    expect(deleted).toMatchObject({ id: other.id, deletedAt: expect.any(String) });
    // Two messages were sent and one was deleted, so only her own is left.
    expect((await history()).items).toHaveLength(1);
  });

  test("nobody puts words into the mouth of the service", async () => {
    const { anna, guild } = await twoInAChannel();
    // Members write in that channel once it carries the service's notices no longer.
    const { id: systemChannelId } = await anna.post<Channel>(`/channels/${guild.id}/create`, {
      name: "новый",
      type: "text",
    });
    await anna.patch(`/guilds/${guild.id}`, { systemChannelId });
    // The guild was read before the patch, so its systemChannelId still names the old channel, the
    // one that holds the notices.
    const path = `/messages/history/${guild.systemChannelId}`;
    const before = await anna.get<CursorPage<GuildMessage>>(path);
    // Pages run from old to new, so the last item is the newest notice. The test relies on there
    // being at least one.
    const { id: messageId } = before.items.at(-1)!;
    // She manages messages, so neither authorship nor a missing right stops her here; only the
    // system mark on the message does.
    anna.live.emit("message.edit", { messageId, content: "Уходите" });
    await anna.live.settled();
    expect(await anna.get(path)).toEqual(before);
  });

  test("a muted member doesn't go on talking in an old message", async () => {
    const { anna, boris, channelId, guild, history } = await twoInAChannel();
    boris.live.emit("message.send", { channelId, content: "Раз" });
    const { id: messageId } = await boris.live.next<GuildMessage>(`channel:${channelId}:message`);
    // The mute path takes the id of the membership, which is not the id of the user.
    const id = await memberIdOf(anna, guild, boris);
    await anna.post(`/guilds/${guild.id}/members/${id}/mute`, { durationMinutes: 5 });
    boris.live.emit("message.edit", { messageId, channelId, content: "Два" });
    boris.live.emit("message.send", { channelId, content: "Три" });
    boris.live.emit("channel.typing", { channelId, isTyping: true });
    await boris.live.settled();
    const told = boris.live.received.map(({ event }) => event);
    expect(told).not.toContain(`channel:${channelId}:typing`);
    // An array given to toMatchObject has to match in length as well, so a "Три" that got through
    // would fail here, just like an edited "Раз".
    expect((await history()).items).toMatchObject([{ content: "Раз" }]);
  });

  test("who may write no longer changes nothing that he has written before", async () => {
    const { anna, boris, channelId, guild, history } = await twoInAChannel();
    boris.live.emit("message.send", { channelId, content: "Раз" });
    const { id: messageId } = await boris.live.next<GuildMessage>(`channel:${channelId}:message`);
    // The test takes the first role of the list for the one that everybody has.
    const [everyone] = await anna.get<Role[]>(`/roles/${guild.id}`);
    await anna.patch(`/channels/${channelId}/permissions`, {
      overrides: [{ roleId: everyone!.id, allow: [], deny: ["message.send"] }],
    });
    const right = { error: "Недостаточно прав." };
    // He is still the author and can still see the channel, so it is the denied right to write
    // that turns him away. With ask the refusal comes back as an answer.
    expect(await boris.live.ask("message.edit", { messageId, content: "Два" })).toEqual(right);
    expect(await boris.live.ask("channel.typing", { channelId, isTyping: true })).toEqual(right);
    expect((await history()).items).toMatchObject([{ content: "Раз" }]);
  });

  test("who loses the right to read hears nothing more", async () => {
    const { anna, boris, channelId, guild } = await twoInAChannel();
    const [everyone] = await anna.get<Role[]>(`/roles/${guild.id}`);
    await anna.patch(`/channels/${channelId}/permissions`, {
      overrides: [{ roleId: everyone!.id, allow: [], deny: ["channel.view"] }],
    });
    // toEqual is strict on purpose: whoever lost sight of the channel gets its id and canView, and
    // a name or any other field would fail the test.
    expect(await boris.live.next("guild.channel.updated")).toEqual({
      guildId: guild.id,
      channel: { id: channelId, canView: false },
    });
    anna.live.emit("message.send", { channelId, content: "Секрет" });
    // Tries to get back into the room he was put out of, and then to write there.
    boris.live.emit("channel.join", { channelId });
    boris.live.emit("message.send", { channelId, content: "Я ещё тут?" });
    // Her own copy shows that the message did go out, so the silence on his side below isn't just
    // a matter of time.
    await anna.live.next(`channel:${channelId}:message`);
    await boris.live.settled();
    expect(boris.live.received.map(({ event }) => event)).not.toContain("channel.notify");
    expect(boris.live.received.map(({ event }) => event)).not.toContain(
      `channel:${channelId}:message`,
    );
    expect(await boris.get<Channel[]>(`/channels/${guild.id}`)).not.toContainEqual(
      expect.objectContaining({ id: channelId }),
    );
    // The history answers 403 here. In the test of posts below, someone outside the guild gets 404
    // instead.
    await expect(boris.get(`/messages/history/${channelId}`)).rejects.toMatchObject({
      status: 403,
    });
  });

  test("unread messages are those of others since the last reading", async () => {
    const { anna, boris, channelId } = await twoInAChannel();
    // The find is expected to succeed even with nothing unread: the channel stays in the list with
    // a count of 0.
    const unread = async (client: Client) =>
      (
        await client.get<{ channelId: number; unreadCount: number }[]>("/messages/unread/channels")
      ).find((one) => one.channelId === channelId)!.unreadCount;
    anna.live.emit("message.send", { channelId, content: "Раз" });
    anna.live.emit("message.send", { channelId, content: "Два" });
    await anna.live.settled();
    // Two messages by the same author count 0 for her and 2 for him.
    expect([await unread(anna), await unread(boris)]).toEqual([0, 2]);
    boris.live.emit("channel.read", { channelId });
    await boris.live.settled();
    expect(await unread(boris)).toBe(0);
    anna.live.emit("message.send", { channelId, content: "Три" });
    await anna.live.settled();
    // Three messages by now, but the first two were read, so the count is 1.
    expect(await unread(boris)).toBe(1);
  });
});

test("a page of history ends with the cursor of the older one", async () => {
  const { anna, channelId, history } = await twoInAChannel();
  // All three go over one connection without waiting in between, and are expected to keep their
  // order.
  for (const content of ["1", "2", "3"]) anna.live.emit("message.send", { channelId, content });
  await anna.live.settled();
  const all = (await history()).items;
  const path = `/messages/history/${channelId}?limit=2`;
  const newest = await anna.get<CursorPage<GuildMessage>>(path);
  // Of the messages 1, 2 and 3 a limit of 2 gives the newest two. The cursor is the id of the
  // oldest one on that page, message 2 at all[1], and beforeId leaves that one out, so the next
  // page holds just message 1.
  expect(newest).toMatchObject({ hasMore: true, nextCursor: all[1]!.id });
  expect(newest.items.map((message) => message.content)).toEqual(["2", "3"]);
  const older = await anna.get<CursorPage<GuildMessage>>(`${path}&beforeId=${newest.nextCursor}`);
  expect(older).toMatchObject({ hasMore: false, nextCursor: null, items: [{ content: "1" }] });
});

test("a post is commented, and takes its comments with it", async () => {
  const { anna, boris, guild } = await twoInAChannel();
  // Sent twice: the ordinary guild refuses a post channel with 409, the PRO guild further down
  // accepts the same body.
  const post = { name: "новости", type: "post" };
  await expect(anna.post(`/channels/${guild.id}/create`, post)).rejects.toMatchObject({
    status: 409,
  });
  // A PRO guild needs a founder with a PRO account, so neither of the first two people can make
  // one.
  const rich = await running.person("Вера", { subscriptionPro: true });
  const pro = await rich.post<Guild>("/guilds", { name: "Журнал", isPro: true });
  const { id: channelId } = await rich.post<Channel>(`/channels/${pro.id}/create`, post);
  const live = await rich.connect();
  live.emit("channel.join", { channelId });
  const { fileUrl } = await rich.upload<{ fileUrl: string }>(
    `/messages/attachments/${channelId}`,
    aPicture("вид.png"),
  );
  // Reactions are switched off so that the click further down has to leave the list empty.
  const quiet = { allowReactions: false };
  live.emit("message.send", { channelId, title: "Весна", content: "Пришла", fileUrl, ...quiet });
  const published = await live.next<GuildMessage>(`channel:${channelId}:message`);
  // The sender gave only the address; the size comes from the uploaded file's own row.
  expect(published).toMatchObject({ title: "Весна", fileUrl, fileSize: 4 });
  live.emit("message.send", { channelId, content: "Ура", replyToId: published.id });
  await live.next(`channel:${channelId}:message`);
  live.emit("message.react", { messageId: published.id, emoji: "🔥" });
  await live.settled();
  const path = `/messages/history/${channelId}`;
  // The single item shows that a comment raises commentCount but isn't listed in the history
  // beside the posts.
  expect(await rich.get(path)).toMatchObject({
    items: [{ id: published.id, commentCount: 1, reactions: [] }],
  });
  expect(await rich.get(`/messages/${published.id}/comments?limit=100`)).toMatchObject({
    items: [{ content: "Ура", replyTo: { id: published.id } }],
  });
  // He isn't a member of this guild, and the answer doesn't tell him that the post exists.
  await expect(boris.get(`/messages/${published.id}/comments`)).rejects.toMatchObject({
    status: 404,
  });
  live.emit("message.delete", { messageId: published.id, channelId });
  await live.settled();
  expect(await rich.get(path)).toMatchObject({ items: [] });
  // The uploaded file goes with its post, so its address leads nowhere afterwards.
  expect((await rich.fetch(fileUrl)).status).toBe(404);
});
