/*
 * Runs the managed guild against a fake service and a fake gateway, and checks what its stores
 * show when answers, refusals and events come in different orders. A test opens a guild, swaps
 * entries in `service.answers` so that the next reading differs, sends an event with `receive` and
 * awaits `settled` before it looks. Where order matters, answers are promises whose resolvers the
 * test keeps and calls late. Tests of pace and of new tries build the guild with a clock that they
 * move by hand. Requests are counted from the list of what the service was asked.
 */
import { describe, expect, test, vi } from "vitest";
import { peekCachedChannelMessages } from "../../core/api/channelMessages";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import { emptyRequestCaches } from "../../core/api/requestCaches";
import { aClock } from "../../core/aClock.testing";
import { aGateway } from "../../core/gateway/aGateway.testing";
import { withPositions } from "./guildLists";
import { createManagedGuild } from "./managedGuild";
import {
  aGuild,
  aGuildPage,
  answersAbout,
  aTextChannel as text,
  aVoiceChannel as voiceChannel,
  settled,
} from "./aGuildPage.testing";

/**
 * The two ids differ: `member(2)` has id 20 and user id 2, so code that took one for the other
 * would miss its user.
 */
const member = (id: number) => ({ id: id * 10, user: { id, username: `№ ${id}` }, roles: [] });

describe("a guild's page", () => {
  test("shows what the user may see, each channel once, and opens the main one", async () => {
    // Six records come down to two: 7, 8 and 9 are each barred by a different field, and of the
    // two records for 6 the later one wins.
    const channels = [
      text(5),
      text(6, { name: "старое" }),
      text(7, { canView: false }),
      text(8, { hidden: true }),
      text(9, { accessDenied: true }),
      text(6, { name: "новое" }),
    ];
    const page = aGuildPage({
      ...answersAbout(1, { guild: { mainChannelId: 6 }, channels, members: [member(2)] }),
      ...answersAbout(2, { guild: { mainChannelId: 7 }, channels }),
    });

    await page.open(1);
    expect(page.guild()).toMatchObject({ loading: false, error: null, guild: { id: 1 } });
    expect(page.guild().channels).toMatchObject([{ id: 5 }, { id: 6, name: "новое" }]);
    expect(page.guild().activeChannel).toMatchObject({ id: 6 });
    expect(page.guild().members).toHaveLength(1);

    // The main channel of guild 2 is 7, which the user may not see, so the first visible one opens
    // instead.
    await page.open(2);
    expect(page.guild().activeChannel).toMatchObject({ id: 5 });
  });

  test("keeps nothing of the guild before, late answers included", async () => {
    let answerLate = (_members: unknown): void => {};
    // The executor runs at once, so the real resolver is in place before the page asks for the
    // members.
    const late = new Promise((resolve) => (answerLate = resolve));
    const page = aGuildPage({
      ...answersAbout(1, { channels: [text(5)], members: () => late }),
      ...answersAbout(2, { channels: () => new Promise(() => {}) }),
    });
    await page.open(1);
    // The channels of guild 2 never arrive, so anything found in the store below could only come
    // from guild 1.
    page.openGuild(2);
    answerLate([member(2)]);
    await settled();
    expect(page.guild()).toMatchObject({
      guildId: 2,
      guild: null,
      channels: [],
      members: [],
      activeChannel: null,
      loading: true,
    });
  });

  test("left and opened again at once, shows what has changed meanwhile", async () => {
    const page = aGuildPage({
      ...answersAbout(1, { channels: [text(5), text(6)], members: [member(2), member(3)] }),
      ...answersAbout(2, {}),
    });
    await page.open(1);
    await page.open(2);
    let answer = (_members: unknown): void => {};
    // The channels answer at once and the members are held back, so the two can be checked apart.
    page.service.answers["GET /channels/1"] = [text(6)];
    page.service.answers["GET /guilds/1/members"] = () =>
      new Promise((resolve) => (answer = resolve));
    await page.open(1);
    // Channel 5 is gone, so the list can't be the one kept from the first opening.
    expect(page.channelIds()).toEqual([6]);
    // The list that was read during the first opening fills the gap while the state is still
    // "loading".
    expect(page.guild().members, "until the newest have come").toHaveLength(2);
    answer([member(2)]);
    await settled();
    expect(page.guild().members).toHaveLength(1);
  });

  test("says why a guild can't be shown, and leaves what it shows when a reload fails", async () => {
    const answers = answersAbout(1, { channels: [text(5)] });
    const page = aGuildPage({ ...answers, "GET /guilds/2": refused(404, "Не найдено.") });
    // Nothing has been shown yet, so the words of the refusal stand in place of the page.
    await page.open(2);
    expect(page.guild()).toMatchObject({ loading: false, error: "Не найдено." });

    await page.open(1);
    // A 500 doesn't say that the guild is gone. The structure is read as a whole, so this one
    // refusal fails the reload and the old channels stay.
    page.service.answers["GET /guilds/1"] = refused(500);
    await page.guild().refreshGuild();
    expect(page.guild()).toMatchObject({ error: null, guild: { id: 1 }, channels: [{ id: 5 }] });
  });

  test.each([403, 404])(
    "ends for whoever is refused the guild with %i, until it is open to him again",
    async (status) => {
      const answers = answersAbout(1, { channels: [text(5)] });
      const page = aGuildPage({ ...answers });
      await page.open(1);
      page.service.answers["GET /guilds/1"] = refused(status, "Не найдено.");
      // News of voice alone doesn't lead to a reading of the guild, so the refusal that already
      // waits there goes unnoticed.
      page.receive("guilds.sync", { guildId: 1, reason: "voice" });
      await settled();
      expect(page.guild().error).toBeNull();
      // This reason does lead to a reading, which meets the refusal and empties the page.
      page.receive("guilds.sync", { guildId: 1, reason: "guild-deleted" });
      await settled();
      expect(page.guild()).toMatchObject({
        error: "Не найдено.",
        guild: null,
        channels: [],
        activeChannel: null,
      });

      page.service.answers["GET /guilds/1"] = answers["GET /guilds/1"];
      // The page must go on listening after the refusal: it is this event that brings the guild
      // back, with no call to open it.
      page.receive("guilds.sync", { guildId: 1, reason: "member-added" });
      await settled();
      expect(page.guild()).toMatchObject({ error: null, activeChannel: { id: 5 } });
    },
  );

  test("stays as it is while its user leaves it, and ends when no answer tells how that went", async () => {
    const page = aGuildPage(answersAbout(1, { channels: [text(5)] }));
    await page.open(1);
    // Holds the request open, so that the news of the leaving can come before its outcome.
    let loseAnswer = (_reason: Error): void => {};
    // The failure is turned into a value here, because `partWith` passes it on and a rejection
    // that nobody handles would disturb the run.
    const leaving = page
      .guild()
      .partWith(() => new Promise((_, reject) => (loseAnswer = reject)))
      .catch((failure: unknown) => failure);
    page.service.answers["GET /guilds/1"] = refused(404, "Не найдено.");
    // The reload that follows is refused with 404, yet the page stands as long as the request is
    // under way.
    page.receive("guilds.sync", { guildId: 1, reason: "member-removed" });
    await settled();
    expect(page.guild()).toMatchObject({ error: null, guild: { id: 1 } });

    // Now nobody can tell whether the leaving took place, so the guild is read once more and this
    // time the 404 counts.
    loseAnswer(new Error("Network Error"));
    expect(await leaving).toBeInstanceOf(Error);
    await settled();
    expect(page.guild()).toMatchObject({ error: "Не найдено.", guild: null });
  });

  test("shows a guild after all when the next connection brings it", async () => {
    const page = aGuildPage({
      ...answersAbout(1, { channels: [text(5)] }),
      "GET /guilds/1": refused(500, ""),
    });
    await page.open(1);
    expect(page.guild().error).toBe("Не удалось загрузить сервер.");
    // Replaces the refusal as well, since these answers include one for the guild itself.
    Object.assign(page.service.answers, answersAbout(1, { channels: [text(5)] }));
    // The new connection alone has to set off the reading; the test doesn't ask for a reload.
    page.connect();
    await settled();
    expect(page.guild()).toMatchObject({ error: null, guild: { id: 1 } });
  });

  test("tries again by itself while the service fails, but not when it refuses", async () => {
    const { clock, pass } = aClock();
    const service = fakeService({
      ...answersAbout(1, { channels: [text(5)] }),
      "GET /guilds/1": refused(500, ""),
      "GET /guilds/2": refused(404, ""),
    });
    // Built without the page's helper so that the test's own clock can be handed in.
    const { getState: guild } = createManagedGuild({
      gateway: aGateway().gateway,
      userId: () => 1,
      onChannelGone() {},
      onHistoryCleared() {},
      clock,
    });
    guild().openGuild(1);
    await settled();
    service.answers["GET /guilds/1"] = aGuild(1);
    // The answer was swapped before the clock moves, so the try that falls due after 5000 ms finds
    // the guild.
    pass(5000);
    await settled();
    expect(guild()).toMatchObject({ error: null, guild: { id: 1 } });

    guild().openGuild(2);
    await settled();
    // Emptied after the 404 has come, so that the list would hold only what the passing time sets
    // off.
    service.asked.length = 0;
    pass(5000);
    expect(service.asked).toEqual([]);
    guild().close();
  });

  test("reloads once more for any number of wishes, past the cache", async () => {
    const page = aGuildPage(answersAbout(1, { channels: [text(5)] }));
    await page.open(1);
    page.service.answers["GET /channels/1"] = [text(5), text(6)];
    // The first event starts a reload and the other nine come while it runs, so they share one
    // more. With the opening that makes 1 + 1 + 1 = 3 readings.
    for (let wish = 0; wish < 10; wish += 1) page.receive("guild.sync", { guildId: 1 });
    await settled();
    expect(page.asked("GET /guilds/1")).toBe(3);
    // Channel 6 was added after the opening, so an answer from the cache would lack it.
    expect(page.channelIds()).toEqual([5, 6]);
  });

  test("keeps the very record of the open channel through reloads, else falls back", async () => {
    const page = aGuildPage(
      answersAbout(1, { guild: { mainChannelId: 6 }, channels: [text(5), text(6), text(7)] }),
    );
    await page.open(1);
    // Channel 7 is neither the first nor the main one, so no fallback could have chosen it.
    page.selectChannel(text(7));
    const opened = page.guild().activeChannel;

    page.service.answers["GET /channels/1"] = [text(5), text(6), text(7, { name: "иначе" })];
    await page.guild().refreshGuild();
    // Compares identity, not content: the list now holds a record with another name, while the
    // open one is still the same object.
    expect(page.guild().activeChannel).toBe(opened);

    page.service.answers["GET /channels/1"] = [text(5), text(6)];
    await page.guild().refreshGuild();
    // With 7 gone the main channel opens, although 5 stands before it in the list.
    expect(page.guild().activeChannel).toMatchObject({ id: 6 });
  });

  test("forgets the history of a channel that vanishes, which may come back with a gap", async () => {
    const channels = [text(5), text(6)];
    const page = aGuildPage(answersAbout(1, { channels }));
    await page.open(1);
    // Looks into the shared message cache itself, where null means that nothing is kept for the
    // channel.
    const isKept = () => peekCachedChannelMessages(5) !== null;
    // A page without messages is enough, as the test asks only whether something is kept.
    page.chat.kind.history.keepPage(5, { items: [], nextCursor: null, hasMore: false });
    // A reload that finds the channel again must leave its history alone; only the second one,
    // without 5, may drop it.
    await page.guild().refreshGuild();
    expect(isKept()).toBe(true);
    page.service.answers["GET /channels/1"] = [text(6)];
    await page.guild().refreshGuild();
    expect(isKept()).toBe(false);
  });

  test("closes the settings of a channel that vanishes: they would come up by themselves with it", async () => {
    const page = aGuildPage(answersAbout(1, { channels: [text(5), text(6)] }));
    await page.open(1);
    const { dialogs } = page.stores;
    dialogs.getState().open({ name: "channel-settings", channelId: 6 });
    // Channel 5 goes first as a counter-check: the open settings belong to 6 and must stay.
    page.receive("guild.channel.updated", { guildId: 1, channel: { id: 5, canView: false } });
    expect(dialogs.getState().current).not.toBeNull();
    // Checked without waiting, so the dialog has to close together with the channel and not after
    // a later reading.
    page.receive("guild.channel.updated", { guildId: 1, channel: { id: 6, canView: false } });
    expect(dialogs.getState().current).toBeNull();
  });

  test("tells the notification centre which channel the user sees, until it closes", async () => {
    const page = aGuildPage(answersAbout(1, { channels: [text(5), voiceChannel(6)] }));
    await page.open(1);
    page.selectChannel(voiceChannel(6));
    page.close();
    // Null before a channel is open, then the one that opens with the guild, the one the user
    // presses, and null again at the close.
    expect(page.seenChannelIds).toEqual([null, 5, 6, null]);
  });

  test("has nothing in sight beneath its settings, and is as it was when they close", async () => {
    // Fixes the answer about the window's focus, so that the test doesn't depend on its
    // environment.
    vi.spyOn(document, "hasFocus").mockReturnValue(true);
    const page = aGuildPage(answersAbout(1, { channels: [text(5), voiceChannel(6)] }));
    page.service.answers["GET /messages/history/5"] = { items: [] };
    const { open, close } = page.stores.settings.getState();
    // Not awaited yet, so that the settings already cover the page when its first channel opens.
    const opened = page.open(1);
    // As from the home page.
    open();
    await opened;
    const message = { id: 1, channelId: 5, author: { id: 2 }, content: "Привет" };
    page.receive("channel:5:message", message);
    // The channel is open and has a new message, but beneath the settings it counts neither as
    // seen nor as read.
    expect([page.seenChannelIds, page.readChannelIds]).toEqual([[null], []]);
    close();
    // Closing makes up for both at once, without another press on the channel.
    expect([page.seenChannelIds, page.readChannelIds]).toEqual([[null, 5], [5]]);
    // The message was taken in while the page was covered; only the reading of it had to wait.
    expect(page.chat.feed.getState().messages).toMatchObject([message]);

    page.selectChannel(voiceChannel(6));
    // Each step is followed by a look at the room: opening the settings hides it and closing them
    // restores its full size.
    const modes = [open, close].map((step) => {
      step();
      return page.voice.getState().voiceMode;
    });
    expect(modes).toEqual(["hidden", "full"]);

    page.selectChannel(text(5));
    await settled();
    open();
    // Cleared so that only the change of guild can add something.
    page.readChannelIds.length = 0;
    // The settings are still open here. Had they closed while channel 5 was still the open one, it
    // would have been marked as read without being seen.
    page.openGuild(2);
    expect(page.readChannelIds, "they go with their guild").toEqual([]);
  });

  test("tells what the user may do in the open channel, or in the guild when nobody says", async () => {
    const page = aGuildPage({
      ...answersAbout(1, {
        guild: { systemChannelId: 6 },
        channels: [text(5), text(6), text(7, { type: "post" }), text(8)],
        permissions: ["message.send"],
      }),
      "GET /channels/5/permissions/me": ["message.send", "message.manage"],
      "GET /channels/6/permissions/me": ["message.send"],
      "GET /channels/7/permissions/me": ["message.send", "post.comment"],
      "GET /channels/8/permissions/me": refused(500),
    });
    // Takes the record from the page's own list, as a press in the tree would, and waits until the
    // channel's rights are known.
    const gatesIn = async (channelId: number) => {
      page.selectChannel(page.guild().channels.find(({ id }) => id === channelId)!);
      await settled();
      return page.stores.gates.getState();
    };
    await page.open(1);
    expect(await gatesIn(5)).toMatchObject({ canSendMessages: true, canManageMessages: true });
    // The service grants `message.send` in 6 too, but it is the system channel, where the user
    // can't write.
    expect(await gatesIn(6)).toMatchObject({ canSendMessages: false, canManageMessages: false });
    // In a channel of posts `message.send` doesn't allow writing, while `post.comment` allows
    // comments.
    expect(await gatesIn(7)).toMatchObject({ canSendMessages: false, canCommentPosts: true });
    // The request for 8 fails, so the guild's permissions stand in. They hold `message.send` and
    // no right to comment.
    expect(await gatesIn(8)).toMatchObject({ canSendMessages: true, canCommentPosts: false });
  });

  test("refuses nothing before the rights in the open channel are known", async () => {
    let tell = (): void => {};
    // Keeps back the rights in channel 6 until the test calls `tell`.
    const isTold = new Promise<void>((resolve) => (tell = resolve));
    const page = aGuildPage({
      ...answersAbout(1, { channels: [text(5), text(6)] }),
      "GET /channels/6/permissions/me": () => isTold.then(() => ["channel.view"]),
    });
    const rights = () => page.stores.gates.getState();
    await page.open(1);
    // In channel 5 writing is refused, so the true further down can't be left over from it.
    expect(rights().canSendMessages).toBe(false);
    page.selectChannel(text(6));
    await settled();
    // While the rights are unknown, writing is open to the user but managing is not.
    expect(rights()).toMatchObject({ canSendMessages: true, canManageMessages: false });
    tell();
    await settled();
    // The answer held `channel.view` alone, so the gate closes once it is there.
    expect(rights().canSendMessages).toBe(false);
  });

  test("gives the owner every right in the guild, but none in a channel", async () => {
    const page = aGuildPage(answersAbout(1, { guild: { owner: { id: 1 } }, channels: [text(5)] }));
    await page.open(1);
    // Ownership opens the gates of the guild, while writing still goes by what the service says of
    // the channel.
    expect(page.stores.gates.getState()).toMatchObject({
      isOwner: true,
      canManageGuild: true,
      canBanMembers: true,
      canSendMessages: false,
    });
  });

  test("stops listening when it closes", async () => {
    const page = aGuildPage(answersAbout(1, { channels: [text(5)] }));
    // Counted after the page is built and before the guild opens, so listeners that belong to the
    // page itself don't disturb the comparison.
    const before = page.listenerCount();
    await page.open(1);
    page.close();
    expect(page.listenerCount()).toBe(before);
  });
});

describe("live changes", () => {
  // Opens guild 1 with two text channels, a voice channel, a category, a role and one member who
  // has it. By default the user may manage channels; an empty list makes him an ordinary member.
  // The requests of the opening are struck from the list, so counts in the tests start at zero.
  async function aPage(permissions: string[] = ["channel.manage"]) {
    const page = aGuildPage({
      ...answersAbout(1, {
        permissions,
        channels: [
          text(5, { category: { id: 3, name: "Игры", position: 1 } }),
          voiceChannel(6),
          text(7),
        ],
      }),
      "GET /channel-categories/1": [{ id: 3, name: "Игры", position: 1 }],
      "GET /roles/1/public": [{ id: 4, name: "Модератор", position: 1 }],
      "GET /guilds/1/members": [{ ...member(2), roles: [{ id: 4, name: "Модератор" }] }],
    });
    await page.open(1);
    page.service.asked.length = 0;
    return page;
  }

  // An event without a reason has the guild read, and so does `member-added` when it names no
  // user, even beside a reason that needs no reading. Guild 2 isn't the open one, and the id "1"
  // counts as 1. Rows that name no guild are taken to mean the open one.
  test.each([
    [{ reasons: ["channel-created", "role-updated"] }, 0],
    [{ reason: "voice" }, 0],
    [{ reasons: ["channel-created"], reason: "member-added" }, 1],
    [{}, 1],
    [{ guildId: 2 }, 0],
    [{ guildId: "1", reason: "guild-updated" }, 1],
  ])("the notice %j leads to %i reloads", async (event, reloads) => {
    const page = await aPage();
    page.receive("guild.sync", event);
    await settled();
    expect(page.asked("GET /guilds/1")).toBe(reloads);
  });

  test("every connection brings what was missed", async () => {
    const page = await aPage();
    // The role gets its new name without any event, as if the news had been lost while the line
    // was down.
    page.service.answers["GET /roles/1/public"] = [{ id: 4, name: "Страж", position: 1 }];
    page.connect();
    await settled();
    expect(page.asked("GET /guilds/1")).toBe(1);
    expect(page.guild().roles).toMatchObject([{ name: "Страж" }]);
  });

  test("what is told while the guild is read outlives the older answer", async () => {
    const page = await aPage();
    const { answers } = page.service;
    let answerLate = (): void => {};
    // The resolver is stored when the service is asked, not when the answer is set up, so
    // `answerLate` belongs to the latest request held back.
    const late = (answer: unknown) => () =>
      new Promise((resolve) => (answerLate = () => resolve(answer)));

    // The older answer knows only channel 5, and is still on its way when the event tells of
    // channel 8.
    answers["GET /channels/1"] = late([text(5)]);
    page.receive("guild.sync", { guildId: 1 });
    await settled();
    page.receive("guild.channel.created", { guildId: 1, channel: text(8) });
    // Set before the older answer is let go, so that a further reading finds the full list.
    answers["GET /channels/1"] = [text(5), voiceChannel(6), text(8)];
    answers["GET /voice/guild/1/users"] = late([{ channelId: 6, userIds: [2] }]);
    answerLate();
    await settled();
    // The older answer alone would have left just 5, so the guild must have been read again after
    // the event.
    expect(page.channelIds()).toEqual([5, 6, 8]);

    // The reply held back says that one person is in the channel, the event says two. What is told
    // during the reading is laid over the reply.
    page.receive("voice.channel.users", { channelId: 6, userIds: [2, 3] });
    answerLate();
    await settled();
    expect(page.guild().voiceUsersByChannel.get(6)).toHaveLength(2);
  });

  test("a guild opens although it changes while it is read", async () => {
    const page = aGuildPage(answersAbout(1, { channels: [text(5)] }));
    // The event arrives from within the request, so the record is out of date before it is
    // delivered.
    page.service.answers["GET /guilds/1"] = () => {
      // The second reading never answers: a page that waited for it would load for ever.
      page.service.answers["GET /guilds/1"] = () => new Promise(() => {});
      page.receive("guild.category.created", { guildId: 1, category: { id: 3, name: "Игры" } });
      return aGuild(1);
    };
    await page.open(1);
    expect(page.guild()).toMatchObject({ loading: false, channels: [{ id: 5 }] });
    // Two requests show that the event did lead to another reading, although the first answer was
    // good enough to open with.
    expect(page.asked("GET /guilds/1"), "the answer was older").toBe(2);
  });

  test("a new name and a new role outlive answers from before them", async () => {
    const page = await aPage();
    const { answers } = page.service;
    // Resolvers in the order of asking; `shift` answers the oldest request first.
    const late: (() => void)[] = [];
    const before = (answer: unknown) => () =>
      new Promise((resolve) => late.push(() => resolve(answer)));
    answers["GET /roles/1/public"] = before([{ id: 4, name: "Модератор", position: 1 }]);
    page.receive("guild.sync", { guildId: 1, reason: "permissions-updated" });
    await settled();
    const [role, name] = [{ id: 9, name: "Страж", position: 2 }, "Совы"];
    // Told while the reading of the roles is still open, whose answer doesn't have this role.
    page.receive("guild.role.created", { guildId: 1, role });
    answers["GET /roles/1/public"] = [{ id: 4, name: "Модератор", position: 1 }, role];
    // Lets the outdated roles arrive after the new role is known; they must not take it away
    // again.
    late.shift()!();
    await settled();
    expect(page.guild().roles).toMatchObject([{ id: 4 }, { id: 9 }]);

    answers["GET /guilds/1"] = before(aGuild(1));
    // Starts a reading of the guild that will bring the old name, and holds it back.
    page.receive("guild.sync", { guildId: 1, reason: "permissions-updated" });
    await settled();
    answers["GET /guilds/1"] = aGuild(1, { name });
    page.receive("guild.sync", { guildId: 1, reason: "guild-updated" });
    await settled();
    // The old record arrives last of all and must not replace the newer one.
    late.shift()!();
    await settled();
    expect(page.guild().guild?.name).toBe(name);
  });

  /** The guild as its page reads it, by a clock of the test's own. */
  async function aGuildByClock(answers: Record<string, unknown> = {}, { isHeard = true } = {}) {
    const { clock, pass, sleep } = aClock();
    const { gateway, receive, connect, disconnect } = aGateway();
    // Left unconnected, the page can be watched while it waits for the line.
    if (isHeard) connect();
    const service = fakeService({ ...answersAbout(1, { channels: [text(5)] }), ...answers });
    // The caches are shared between tests, and an answer kept by an earlier one would spare a
    // request that is counted here.
    emptyRequestCaches();
    const guild = createManagedGuild({
      gateway,
      userId: () => 1,
      onChannelGone() {},
      onHistoryCleared() {},
      clock,
    });
    guild.getState().openGuild(1);
    await settled();
    service.asked.length = 0;
    return {
      guild: guild.getState,
      service,
      receive,
      connect,
      disconnect,
      // Moves the clock and then lets the requests that fell due come to their end. `wait(0)`
      // moves nothing and only settles.
      async wait(milliseconds: number) {
        pass(milliseconds);
        await settled();
      },
      sleep,
      /** What was asked of the service since the last question. */
      asked: () => service.asked.splice(0).map((line) => line.replace("GET ", "")),
    };
  }

  test("the members are read once the page hears who comes and goes, and again when they may have changed", async () => {
    const page = await aGuildByClock({}, { isHeard: false });
    // `asked` empties the list as it reads it, so each count covers only the time since the one
    // before.
    const readings = () => page.asked().filter((line) => line.endsWith("/members")).length;
    await page.wait(1000);
    // The reading waits for `isHeard`, so that nobody can come or go unheard between the list and
    // the first event.
    expect(readings()).toBe(0);
    page.connect();
    await page.wait(1000);
    expect(readings()).toBe(1);
    page.receive("guild.sync", { guildId: 1, reason: "member-added" });
    await page.wait(1000);
    expect(readings()).toBe(1);
    // Whoever came or went while the line was down was not told of, so the new connection makes
    // the list outdated.
    page.disconnect();
    page.connect();
    await page.wait(1000);
    expect(readings()).toBe(1);
  });

  test("a sleep during a reading of the members doesn't put off the next one by as long", async () => {
    const page = await aGuildByClock();
    const readings = () => page.asked().filter((line) => line.endsWith("/members")).length;
    await page.wait(1000);
    let answer = (_members: unknown): void => {};
    page.service.answers["GET /guilds/1/members"] = () =>
      new Promise((resolve) => (answer = resolve));
    const change = () => page.receive("guild.sync", { guildId: 1, reason: "member-added" });
    // Starts a reading that stays open through the sleep.
    change();
    await settled();
    // Eight hours go by during the reading. The pause before the next one follows the time the
    // last one took, so counting them in full would put it off until the next day.
    page.sleep(8 * 3_600_000);
    answer([]);
    change();
    await settled();
    // Called only to clear the list; the result is of no use here.
    readings();
    // Half a minute has to be enough for the second change to be read, and once only.
    await page.wait(30_000);
    expect(readings()).toBe(1);
  });

  test("the members show without a line too, and a failing service is asked for them again", async () => {
    const failing = { "GET /guilds/1/members": refused(502) };
    const page = await aGuildByClock(failing, { isHeard: false });
    // Three seconds without a connection are enough for the members to be asked for anyway, which
    // here ends in a 502.
    await page.wait(3000);
    expect(page.guild().membersState).toBe("failed");
    page.service.answers["GET /guilds/1/members"] = [member(2)];
    // The connection is still missing, so the list can only come from the new try after 5000 ms.
    await page.wait(5000);
    expect(page.guild().members).toHaveLength(1);
    // The same again with a list already known: no second event follows, so the new try has to
    // bring the third person.
    page.service.answers["GET /guilds/1/members"] = refused(502);
    page.receive("guild.sync", { guildId: 1, reason: "member-added" });
    await page.wait(3000);
    page.service.answers["GET /guilds/1/members"] = [member(2), member(3)];
    await page.wait(5000);
    expect(page.guild().members).toHaveLength(2);
  });

  // The whole list of requests is compared, so a reading too many fails as well. With a user
  // named, `member-added` asks for the members and leaves the guild alone.
  test.each([
    [{ reason: "guild-updated" }, ["/guilds/1"]],
    [{ reason: "member-added", userId: 2 }, ["/guilds/1/members"]],
    [{ reason: "invite-created" }, []],
  ])("of %j only that is read", async (event, asked) => {
    const page = await aGuildByClock();
    // Lets the pause after the first reading of the members run out, so that the next one starts
    // within `wait(0)`.
    await page.wait(1000);
    page.receive("guild.sync", { guildId: 1, ...event });
    await page.wait(0);
    expect(page.asked()).toEqual(asked);
  });

  test("news that a failing service didn't tell are asked for again", async () => {
    const page = await aGuildByClock();
    page.service.answers["GET /guilds/1/permissions"] = refused(502);
    page.receive("guild.sync", { guildId: 1, reason: "permissions-updated" });
    // The refusal has to arrive before the answer is swapped, or the first try would already
    // succeed.
    await page.wait(0);
    page.service.answers["GET /guilds/1/permissions"] = ["channel.manage"];
    // No further event is sent: the new permissions come by the try that falls due after five
    // seconds.
    await page.wait(5000);
    expect([...page.guild().guildPermissions]).toEqual(["channel.manage"]);
  });

  test("roles that a failing service didn't give are asked for again", async () => {
    // The roles fail during the opening itself, so a new try is already waiting when the helper
    // returns.
    const page = await aGuildByClock({ "GET /roles/1/public": refused(502) });
    page.service.answers["GET /roles/1/public"] = [{ id: 4, name: "Страж", position: 1 }];
    await page.wait(5000);
    expect(page.guild().roles).toMatchObject([{ name: "Страж" }]);
  });

  test("nothing is asked for any more once the guild has closed", async () => {
    const page = await aGuildByClock({ "GET /roles/1/public": refused(502) });
    // Closes while a new try for the roles is still due; its time comes below and must pass
    // without a request.
    page.guild().close();
    page.asked();
    await page.wait(5000);
    expect(page.asked()).toEqual([]);
  });

  test("a long list of members arrives while events go on, and is then read once more", async () => {
    // One resolver for each reading begun, so the length of this list is the number of readings.
    const answers: ((members: unknown) => void)[] = [];
    const late = () => new Promise((resolve) => answers.push(resolve));
    const page = await aGuildByClock({ "GET /guilds/1/members": late });
    // Nine events, one second apart, come while the first reading is still open, and none of them
    // starts another beside it.
    for (let event = 0; event < 9; event += 1) {
      page.receive("guild.sync", { guildId: 1, reason: "member-added", userId: 2 });
      await page.wait(1000);
    }
    expect(answers).toHaveLength(1);
    answers[0]!([member(2)]);
    await page.wait(0);
    expect(page.guild()).toMatchObject({ members: [member(2)], membersState: "known" });
    // The reading took nine seconds, so the next one keeps away for as long: after eight there is
    // still one, after the ninth there are two.
    await page.wait(8000);
    expect(answers, "as long as it took, the line is free for others").toHaveLength(1);
    await page.wait(1000);
    expect(answers).toHaveLength(2);
  });

  test("managers see channels change at once, others after a reload", async () => {
    const manager = await aPage();
    manager.receive("guild.channel.created", { guildId: 1, channel: text(8) });
    manager.receive("guild.channel.updated", { guildId: 1, channel: text(5, { name: "новое" }) });
    manager.receive("guild.channel.updated", { guildId: 1, channel: { id: 7, canView: false } });
    manager.receive("guild.channels.reordered", { guildId: 1, items: [{ id: 8, position: 1 }] });
    // Looked at before anything settles, so events alone made this list: 7 has gone, 8 has its new
    // position, and 5 has lost its category because the new record names none.
    expect(manager.guild().channels).toMatchObject([
      { id: 5, name: "новое", category: null },
      { id: 6 },
      { id: 8, position: 1 },
    ]);
    await settled();
    // For a manager the events are enough, and the guild isn't read again.
    expect(manager.service.asked).not.toContain("GET /guilds/1");

    const member = await aPage([]);
    member.receive("guild.channel.created", { guildId: 1, channel: text(8) });
    // Without `channel.manage` the event changes nothing by itself; the guild is read to learn
    // what this user sees.
    expect(member.channelIds()).toEqual([5, 6, 7]);
    await settled();
    expect(member.service.asked).toContain("GET /guilds/1");
  });

  test("in another category the open channel has other rights, for its manager too", async () => {
    const manager = await aPage();
    // Set before the move, so the gate can only close if the rights are read again although the
    // open channel is the same.
    manager.service.answers["GET /channels/5/permissions/me"] = ["channel.view"];
    const category = { id: 4, name: "Тихая", position: 2 };
    manager.receive("guild.channel.moved", { guildId: 1, channel: text(5, { category }) });
    await settled();
    expect(manager.stores.gates.getState().canSendMessages).toBe(false);
  });

  test("a channel in which the service told its news can be written in once it tells them elsewhere", async () => {
    const page = await aPage();
    const { answers } = page.service;
    // Changes the record at the service and tells the page no more than that the guild was
    // updated.
    const makeSystemChannel = async (systemChannelId: number) => {
      answers["GET /guilds/1"] = aGuild(1, { systemChannelId });
      page.receive("guild.sync", { guildId: 1, reason: "guild-updated" });
      await settled();
    };
    answers["GET /channels/5/permissions/me"] = ["channel.view"];
    await makeSystemChannel(5);
    answers["GET /channels/5/permissions/me"] = ["channel.view", "message.send"];
    // Channel 5 is open throughout. Its new rights show only if the change of the system channel
    // leads to another reading of them.
    await makeSystemChannel(7);
    expect(page.stores.gates.getState().canSendMessages).toBe(true);
  });

  test("a deleted channel gives way to the first one left, and its room closes", async () => {
    const page = await aPage([]);
    page.selectChannel(voiceChannel(6));
    expect(page.voice.getState().voiceMode).toBe("full");
    page.receive("guild.channel.deleted", { guildId: 1, channelId: 6 });
    // Looked at without waiting: the first channel opens by the event itself, not by a reload.
    expect(page.guild().activeChannel).toMatchObject({ id: 5 });
    expect(page.voice.getState()).toMatchObject({ voiceMode: "hidden", voiceChannel: null });
  });

  test("a deleted category leaves its channels", async () => {
    const page = await aPage([]);
    page.receive("guild.category.deleted", { guildId: 1, categoryId: 3 });
    expect(page.guild().categories).toEqual([]);
    // Channel 5 was in category 3 and would otherwise go on pointing to a group that is no longer
    // there.
    expect(page.guild().channels[0]).toMatchObject({ id: 5, category: null });
  });

  test("a changed role changes what the user may do and how its members look", async () => {
    const page = await aPage([]);
    page.service.answers["GET /guilds/1/permissions"] = ["guild.manage"];
    // The event gives no name, so it has to be laid over the role held for "Модератор" to survive.
    page.receive("guild.role.updated", { guildId: 1, role: { id: 4, color: "#3fb58f" } });
    await settled();
    expect(page.guild().roles).toMatchObject([{ name: "Модератор", color: "#3fb58f" }]);
    // The member's own copy of the role has no colour, so this one must come from the guild's list
    // of roles.
    expect(page.stores.maps.getState().memberMetaById.get(2)?.color).toBe("#3fb58f");
    expect(page.stores.gates.getState().canManageGuild).toBe(true);
    // Roles bear on the rights in the open channel too, so these are asked for anew, and only
    // once.
    expect(page.asked("GET /channels/5/permissions/me")).toBe(1);
  });

  test("somebody in voice sits in one channel only", async () => {
    const page = await aPage();
    // Turns the map into pairs of channel id and user ids, which compare plainly.
    const places = () =>
      [...page.guild().voiceUsersByChannel].map(([id, users]) => [id, users.map((u) => u.userId)]);
    // One list may mix full occupants with bare ids.
    page.receive("voice.channel.users", { channelId: 6, users: [{ userId: 2, muted: true }, 3] });
    expect(page.stores.maps.getState().voiceChannelByUserId.get(2)?.channelName).toBe("канал 6");
    // The channel id comes as text and is stored as 9. User 3 leaves channel 6 by sitting down
    // here, and the id 0 is dropped.
    page.receive("voice.channel.users", { channelId: "9", userIds: [3, 0] });
    expect(places()).toEqual([
      [6, [2]],
      [9, [3]],
    ]);
    // An empty list removes the channel's entry instead of leaving an empty one.
    page.receive("voice.channel.users", { channelId: 6, users: [] });
    expect(places()).toEqual([[9, [3]]]);
  });

  test("who mutes himself is drawn anew, and nobody else in any voice channel", async () => {
    const page = await aPage();
    const occupants = () => page.guild().voiceUsersByChannel;
    const tell = (muted: boolean) =>
      page.receive("voice.channel.users", { channelId: 6, users: [{ userId: 2, muted }, 3] });
    // Somebody in another channel, whose list must not be replaced by what happens in 6.
    page.receive("voice.channel.users", { channelId: 9, userIds: [4] });
    tell(false);
    const before = occupants();
    tell(true);
    // These checks compare identity, since a view that selects one of these objects is drawn again
    // when it is replaced.
    expect(occupants().get(9)).toBe(before.get(9));
    expect(occupants().get(6)![1]).toBe(before.get(6)![1]);
    expect(occupants().get(6)![0]).toMatchObject({ userId: 2, muted: true });
    const muted = occupants();
    // The same news a second time changes nothing, so even the map itself has to stay the same
    // object.
    tell(true);
    expect(occupants()).toBe(muted);
  });
});

describe("arranging channels", () => {
  const category = { id: 3, name: "Игры", position: 1 };

  async function aManagersPage(answers: Record<string, unknown> = {}) {
    const page = aGuildPage({
      ...answersAbout(1, {
        permissions: ["channel.manage"],
        channels: [text(5, { position: 1 }), text(6, { position: 2 })],
      }),
      ...answers,
    });
    await page.open(1);
    return page;
  }

  test("a moved channel takes the place that the service gives it", async () => {
    const page = await aManagersPage({ "PATCH /channels/5/move": { category, position: 4 } });
    // The caller names only the category; the position 4 and the category's record come with the
    // reply.
    await page.guild().moveChannel(5, 3);
    expect(page.guild().channels[0]).toMatchObject({ id: 5, category, position: 4 });
  });

  /** As the tree draws them. */
  const placesOn = (page: Awaited<ReturnType<typeof aManagersPage>>) => {
    const { channels, wantedPlaces } = page.guild();
    // In the order of the list held, 5 and then 6: [2, 1] means that 5 is drawn second and 6
    // first.
    return withPositions(channels, wantedPlaces).map(({ position }) => position);
  };

  test("a new order shows at once and goes when the service refuses it", async () => {
    const page = await aManagersPage({ "PATCH /channels/1/reorder": refused(403, "Нельзя.") });
    // Not awaited, so that the next line sees the order before the service has answered.
    const saving = page.guild().reorderChannels([6, 5]);
    expect(placesOn(page)).toEqual([2, 1]);
    await saving;
    await settled();
    // A refused order leaves the guild usable, so the reason goes to `refusal`; `error` would take
    // the place of the page.
    expect(page.guild()).toMatchObject({ error: null, refusal: "Нельзя." });
    expect(placesOn(page)).toEqual([1, 2]);
  });

  test("the news of an earlier order takes nothing back that was arranged since", async () => {
    const page = await aManagersPage({ "PATCH /channels/1/reorder": null });
    const saving = page.guild().reorderChannels([6, 5]);
    // Goes back to the first order while the request for the other one is still open.
    void page.guild().reorderChannels([5, 6]);
    // 7 - 5 = 2 and 7 - 6 = 1, which is the earlier order with 6 in front.
    const items = [5, 6].map((id) => ({ id, position: 7 - id }));
    page.receive("guild.channels.reordered", { guildId: 1, items });
    // The places wanted last lie over the positions told by the event.
    expect(placesOn(page)).toEqual([1, 2]);
    await saving;
    // Once both orders are saved no wanted places are left, so [1, 2] must now stand in the
    // channel records themselves.
    expect([placesOn(page), page.guild().wantedPlaces]).toEqual([[1, 2], null]);
  });
});
