/*
 * Runs the notices about guilds against a fake service and a signed-in centre, and checks what a
 * user would get: rooms joined, unread counts, entries, toasts, sounds and desktop notifications.
 * A test changes the answers in `service.answers`, hands gateway events to `centre.receive`, and
 * then looks at `state()`, `centre.sent` or `service.asked`. The centre, the service and the focus
 * of the page are shared variables that are set anew for each test, so an answer that should count
 * from the start must be changed before `aSignedInCentre` is called.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { emptyRequestCaches } from "../api/requestCaches";
import { fakeService, refused } from "../api/fakeService.testing";
import type { FakeService } from "../api/fakeService.testing";
import { playMessageSound, playNotificationSound } from "../sounds";
import { aUser } from "../session/aSession.testing";
import { settled } from "../aClock.testing";
import { aSignedInCentre } from "./aCentre.testing";

vi.mock("../sounds");

const boris = { id: 2, username: "Борис" };
const aMessage = (id: number, changes: object = {}) => ({
  id,
  author: boris,
  content: "Привет",
  ...changes,
});
const aNotify = (messageId: number, changes: object = {}) => ({
  messageId,
  channelId: 10,
  channelName: "общий",
  guildId: 7,
  guildName: "Клуб",
  fromUser: boris,
  preview: "Привет",
  ...changes,
});

/**
 * The mocked `document.hasFocus` reads this on every call, so a test can look away halfway through
 * by setting it to false.
 */
let looking = true;
let service: FakeService;
let centre: Awaited<ReturnType<typeof aSignedInCentre>>;
const state = () => centre.state();
/**
 * Turns what was sent to the gateway into lines such as "channel.join 10", in the order of
 * sending. Later checks slice off the joins made at sign-in.
 */
const joined = () =>
  (centre.sent as [event: string, payload: { channelId: number }][]).map(
    ([event, { channelId }]) => `${event} ${channelId}`,
  );

beforeEach(() => {
  looking = true;
  vi.spyOn(document, "hasFocus").mockImplementation(() => looking);
  // The signed-in user has id 1, owns guild 7 and holds role 5 there. Channels 10 and 11 carry
  // messages and 12 is for voice, so two rooms are expected.
  service = fakeService({
    "GET /guilds": [{ id: 7, name: "Клуб", owner: { id: 1 }, image: "/uploads/k.png" }],
    "GET /channels/7": [
      { id: 10, name: "общий", type: "text" },
      { id: 11, name: "новости", type: "post" },
      { id: 12, name: "Голосовой", type: "voice" },
    ],
    "GET /guilds/7/members": [{ id: 70, user: { id: 1 }, roles: [{ id: 5 }] }],
    "GET /messages/unread/channels": [{ channelId: 11, unreadCount: 4 }],
  });
});
afterEach(() => {
  // A test that fails between `useFakeTimers` and `useRealTimers` would otherwise hand its stopped
  // clock to the next one.
  vi.useRealTimers();
  centre.end();
  emptyRequestCaches();
  localStorage.clear();
  vi.clearAllMocks();
});

/** What follows a change of the guilds, brought about at once. */
async function sync(payload: object, event = "guild.sync") {
  // The fake clock has to stand before the event arrives, because `onSync` takes its timer from
  // the `setTimeout` installed at that moment. The 400 ms below are exactly `QUIET_MS`, so the
  // reading starts without a real wait.
  vi.useFakeTimers();
  centre.receive(event, payload);
  vi.advanceTimersByTime(400);
  vi.useRealTimers();
  await settled();
}

describe("rooms", () => {
  test("are joined for every channel with messages, again after each cut", async () => {
    centre = await aSignedInCentre(service);
    expect(joined()).toEqual(["channel.join 10", "channel.join 11"]);
    expect([...state().channelCounters]).toEqual([[11, 4]]);

    // While the line is cut the channel list shrinks to 10. Nothing may be sent until `connect`,
    // and then only 10 is joined again, not the 11 from before.
    centre.disconnect();
    service.answers["GET /channels/7"] = [{ id: 10, type: "text" }];
    await sync({ reason: "channel-deleted" });
    expect(centre.sent, "the gateway would keep it for later").toHaveLength(2);
    centre.connect();
    expect(joined().slice(2)).toEqual(["channel.join 10"]);

    // With no guild left, the one room still joined has to be left.
    service.answers["GET /guilds"] = [];
    await sync({ reason: "member-removed" }, "guilds.sync");
    expect(joined().slice(3)).toEqual(["channel.leave 10"]);
  });

  test("and badges outlive a reload that fails", async () => {
    centre = await aSignedInCentre(service);
    // The counts fail in both rounds. The channels fail first while the list of guilds still
    // answers, then both fail. An event without a reason asks for everything, so each round runs
    // into every refusal set so far.
    service.answers["GET /messages/unread/channels"] = refused(500);
    for (const failing of ["GET /channels/7", "GET /guilds"]) {
      service.answers[failing] = refused(500);
      await sync({});
    }
    expect(joined()).toHaveLength(2);
    expect([...state().channelCounters]).toEqual([[11, 4]]);
    // The name of the guild can only come from what was read before the failures, so this shows
    // that the old lists were kept.
    centre.receive("channel:10:message", aMessage(1));
    expect(state().notifications).toMatchObject([{ data: { guildName: "Клуб" } }]);
  });

  test("of a new channel are joined though its guild was read a moment ago", async () => {
    centre = await aSignedInCentre(service);
    // The channels of guild 7 were already read at sign-in. An answer reused from then would hold
    // 10 and 11 but not 13, and the join would be missing.
    service.answers["GET /channels/7"] = [{ id: 13, type: "text" }];
    await sync({ reason: "channel-created" });
    expect(joined()).toContain("channel.join 13");
  });

  test("follow the newest answer, whichever comes last", async () => {
    centre = await aSignedInCentre(service);
    // Holds back the first answer so that it arrives after the second. The second says there are
    // no guilds, and the late one, which still names guild 7, must not bring the rooms back.
    let answer = (_guilds: unknown): void => {};
    service.answers["GET /guilds"] = () => new Promise((resolve) => (answer = resolve));
    await sync({ reason: "member-removed" });
    service.answers["GET /guilds"] = [];
    await sync({ reason: "member-removed" });
    answer([{ id: 7 }]);
    await settled();
    expect(joined().slice(2)).toEqual(["channel.leave 10", "channel.leave 11"]);
  });
});

describe("of many guilds", () => {
  const change = { guildId: 7 };
  const counts = "GET /messages/unread/channels";
  // The unread counts go along with any reading of guilds or channels, but not with invitations
  // alone. Events about another member ask for nothing here, and an unknown reason counts as a
  // change of everything, though its channels are limited to the guild named.
  test.each<[what: string, event: object, asked: string[]]>([
    ["a new channel", { ...change, reason: "channel-created" }, ["GET /channels/7", counts]],
    ["a new name", { ...change, reason: "guild-updated" }, ["GET /guilds", counts]],
    [
      "the user's roles",
      { reason: "member-updated", ...change, userId: 1 },
      ["GET /channels/7", counts],
    ],
    ["another's roles", { reason: "member-updated", ...change, userId: 3 }, []],
    ["a newcomer", { reason: "member-added", ...change, userId: 3 }, []],
    ["a role's rights", { ...change, reason: "role-updated" }, ["GET /channels/7", counts]],
    ["the order of roles", { ...change, reason: "roles-reordered" }, []],
    ["an invitation", { reason: "invite-created" }, ["GET /invites/pending"]],
    [
      "something unknown",
      { ...change, reason: "moon-rising" },
      ["GET /guilds", "GET /channels/7", counts, "GET /invites/pending"],
    ],
  ])("%s makes the client ask for no more than that", async (_what, event, asked) => {
    // Guild 8 would show up as "GET /channels/8" if a change in guild 7 read too much. The owner
    // is user 2, so a newcomer gives no cause to read the members either.
    service.answers["GET /guilds"] = [{ id: 7, owner: { id: 2 } }, { id: 8 }];
    service.answers["GET /channels/8"] = [{ id: 20, type: "text" }];
    centre = await aSignedInCentre(service);
    // Drops the requests made at sign-in, so that only those caused by the event are compared.
    service.asked.length = 0;
    await sync(event);
    expect(service.asked.toSorted()).toEqual(asked.toSorted());
  });

  test("the people are read where a message names a role, also after a cut", async () => {
    centre = await aSignedInCentre(service);
    centre.disconnect();
    centre.connect();
    await settled();
    // A reading begun in the same millisecond may be from before the cut, and wouldn't do for both messages.
    const connectedAt = Date.now();
    await vi.waitUntil(() => Date.now() > connectedAt, { interval: 1 });
    const people = () => service.asked.filter((line) => line.endsWith("/members")).length;
    expect(people()).toBe(0);
    state().setGuildNotificationMode(7, "mentions");
    // Both messages wait for the same reading of the members. The user holds role 5 and not 6, so
    // one request and one entry are expected.
    centre.receive("channel:10:message", aMessage(1, { mentionRoleIds: [5] }));
    centre.receive("channel:10:message", aMessage(2, { mentionRoleIds: [6] }));
    await settled();
    expect([people(), state().notifications.length]).toEqual([1, 1]);

    // A change of the user's own roles makes the client forget them, so the next message naming a
    // role reads the members a second time. It comes in channel 11 because messages of one channel
    // share an entry, and the number of entries would not grow.
    service.answers["GET /guilds/7/members"] = [{ user: { id: 1 }, roles: [{ id: 6 }] }];
    await sync({ ...change, reason: "member-updated", userId: 1 });
    centre.receive("channel:11:message", aMessage(3, { mentionRoleIds: [6] }));
    await settled();
    expect([people(), state().notifications.length]).toEqual([2, 2]);
  });
});

test("a burst of changes makes one reload, after a moment of quiet", async () => {
  centre = await aSignedInCentre(service);
  // This answer has no `inviteId`, so `id` stands in for it. It is set after sign-in because the
  // first reading is silent, and an invitation already known raises no toast later.
  service.answers["GET /invites/pending"] = [{ id: 3, guild: { name: "Двор" }, fromUser: boris }];
  service.asked.length = 0;
  vi.useFakeTimers();
  centre.receive("guild.sync", { reasons: ["invite-created"] });
  centre.receive("guilds.sync", { reason: "guild-updated" });
  vi.advanceTimersByTime(300);
  // This event starts the wait of 400 ms again at 300, so the reading is due at 700. The "voice"
  // event after it changes nothing and leaves the timer alone. At 699 nothing has been asked, and
  // one more millisecond sets it off.
  centre.receive("guild.sync", {});
  centre.receive("guilds.sync", { reason: "voice" });
  vi.advanceTimersByTime(399);
  expect(service.asked).toEqual([]);
  vi.advanceTimersByTime(1);
  vi.useRealTimers();
  await settled();
  expect(service.asked.filter((line) => line === "GET /guilds")).toHaveLength(1);
  expect(state().toasts, "one of them announced an invitation").toMatchObject([
    { type: "guild-invite" },
  ]);
});

describe("a message in a channel", () => {
  test("counts once, whichever report comes first", async () => {
    centre = await aSignedInCentre(service);
    // Message 1 is reported by its room first and message 2 by the notify event first. The edit
    // and the user's own message add nothing, which leaves a count of 2 in one entry with one
    // toast.
    centre.receive("channel:10:message", aMessage(1));
    centre.receive("channel.notify", aNotify(1));
    centre.receive("channel.notify", aNotify(2));
    centre.receive("channel:10:message", aMessage(2));
    centre.receive("channel:10:message.edit", aMessage(3));
    centre.receive("channel:10:message", aMessage(4, { author: aUser({ id: 1 }) }));
    expect(state().getChannelUnreadCount(10)).toBe(2);
    expect(state().notifications).toMatchObject([{ type: "guild-message", count: 2 }]);
    expect(state().toasts).toMatchObject([
      {
        data: {
          channelName: "общий",
          guildId: 7,
          guildName: "Клуб",
          guildImage: null,
          preview: "Привет",
        },
      },
    ]);
    await vi.waitFor(() => expect(playMessageSound).toHaveBeenCalledOnce());
    expect(playNotificationSound).toHaveBeenCalledOnce();
  });

  test("counts once when the service counted it before its report came", async () => {
    // The clock also moves by itself here, so waits during sign-in can end while the test can
    // still jump ahead.
    vi.useFakeTimers({ shouldAdvanceTime: true });
    service.answers["GET /messages/unread/channels"] = [{ channelId: 10, unreadCount: 1 }];
    centre = await aSignedInCentre(service);
    centre.receive("channel:10:message", aMessage(1));
    // The service's 1 already includes this message, so adding the report gives 2 for a moment.
    // Within the next second the count is corrected to the 1 of the service.
    expect(state().getChannelUnreadCount(10)).toBe(2);
    await vi.advanceTimersByTimeAsync(1000);
    await settled();
    expect(state().getChannelUnreadCount(10)).toBe(1);
  });

  const everyone = { mentionEveryone: true };
  const here = { mentionHere: true };
  const me = { mentionUserIds: [{ userId: 1 }] };
  const myRole = { mentionRoleIds: [5] };
  const otherRole = { mentionRoleIds: [6] };
  // The mode decides about entries and toasts only, and the unread count reaches 2 in every row.
  // Two messages make at most one entry because they belong to the same channel.
  test.each<[mode: "all" | "mentions" | "off", message: object, entries: number]>([
    ["all", {}, 1],
    ["off", everyone, 0],
    ["mentions", {}, 0],
    ["mentions", otherRole, 0],
    ["mentions", here, 1],
    ["mentions", me, 1],
    ["mentions", myRole, 1],
  ])("of a guild in %s with %j makes %i entries", async (mode, message, entries) => {
    centre = await aSignedInCentre(service);
    state().setGuildNotificationMode(7, mode);
    centre.receive("channel:10:message", aMessage(1, message));
    centre.receive("channel.notify", aNotify(2, message));
    expect(state().getChannelUnreadCount(10)).toBe(2);
    await settled();
    expect(state().notifications).toHaveLength(entries);
    expect(state().toasts).toHaveLength(entries);
  });

  test("in the open channel is news only when it calls the user", async () => {
    centre = await aSignedInCentre(service);
    state().setActiveChannelId(10);
    centre.receive("channel:10:message", aMessage(1));
    expect(state().notifications).toEqual([]);
    // A mention in the open channel gives a toast and an entry that is read from the start, and it
    // leaves the unread count at 0.
    centre.receive("channel.notify", aNotify(2, me));
    expect(state().notifications).toMatchObject([{ read: true }]);
    expect(state().toasts).toHaveLength(1);
    expect(state().getChannelUnreadCount(10)).toBe(0);
    // Channel 10 is still the active one, but without focus it no longer counts as being looked
    // at, so the next plain message is unread.
    looking = false;
    centre.receive("channel:10:message", aMessage(3));
    expect([state().getChannelUnreadCount(10), state().unreadCount]).toEqual([1, 1]);
  });

  test("that names a role waits a second at most, and stays read though its channel is left", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    centre = await aSignedInCentre(service);
    const members = service.answers["GET /guilds/7/members"];
    let answer = (_members: unknown): void => {};
    service.answers["GET /guilds/7/members"] = () => new Promise((resolve) => (answer = resolve));
    centre.receive("channel:10:message", aMessage(1, myRole));
    // The members have not been answered after a second, so the message is told without knowing
    // whether it calls the user, and `mention` is null.
    await vi.advanceTimersByTimeAsync(1000);
    expect(state().notifications).toMatchObject([{ read: false, data: { mention: null } }]);
    state().setActiveChannelId(10);
    centre.receive("channel:10:message", aMessage(2, myRole));
    state().setActiveChannelId(11);
    answer(members);
    await settled();
    expect(state().notifications).toMatchObject([{ read: true, data: { mention: "@role" } }]);
  });

  // Blank text counts as none. A sticker goes before a file, and the general words are used when
  // there is neither.
  test.each([
    [{ content: "  ", sticker: { name: "Кот" }, fileUrl: "/f" }, "Стикер: Кот"],
    [{ content: "", fileUrl: "/f" }, "Вложение"],
    [{ content: "" }, "Новое сообщение"],
  ])("without text reads %j", async (message, preview) => {
    centre = await aSignedInCentre(service);
    centre.receive("channel:10:message", aMessage(1, message));
    expect(state().notifications).toMatchObject([{ data: { preview } }]);
  });

  test("the shell tells who wrote or where, and how it calls the user", async () => {
    const showNotification = vi.fn<(request: { title: string }) => Promise<void>>(async () => {});
    window.velmoraDesktop = { isDesktop: true, showNotification };
    // No picture can be fetched, which is why `icon` is null in both requests below.
    vi.stubGlobal("fetch", vi.fn<typeof fetch>().mockRejectedValue(new Error("no pictures")));
    centre = await aSignedInCentre(service);
    centre.receive("channel:10:message", aMessage(1, me));
    centre.receive("channel.notify", aNotify(2, { ...here, preview: "" }));
    await vi.waitFor(() => expect(showNotification).toHaveBeenCalledTimes(2));
    // Removed before the comparisons, so that a mismatch there does not leave the shell in place
    // for the next tests.
    delete window.velmoraDesktop;
    const notice = { icon: null, tag: "channel:10", clickPath: "/guilds/7?channel=10" };
    expect(showNotification.mock.calls).toEqual([
      [{ ...notice, title: "@you · #общий · Клуб", body: "Привет", sound: true }],
      [{ ...notice, title: "@here · Борис в #общий", body: "(Вложение или стикер)", sound: false }],
    ]);
    // The shell was asked to sound for the first message, so the page must not play its own sound
    // as well.
    expect(playMessageSound).not.toHaveBeenCalled();
  });
});

describe("a new member", () => {
  // The name holds a character that reverses the direction of text. The expected notice reads
  // "Вера" without it, so it has to be taken out before the name is shown.
  const withVera = [
    { id: 70, user: { id: 1 }, roles: [] },
    { id: 71, user: { id: 3, username: "Ве\u202Eра" }, roles: [] },
  ];
  const joins = { guildId: 7, userId: 3, reason: "member-added" };

  // A welcome needs all of these at once: the user owns the guild, the reason is "member-added",
  // the event is about somebody else, and that person is found among the members. Each row after
  // the first breaks one of them.
  test.each<[what: string, guild: object, members: object[], event: object, told: boolean]>([
    ["of the user's guild", {}, withVera, joins, true],
    ["of another's guild", { owner: { id: 2 } }, withVera, joins, false],
    ["who was there", {}, withVera.slice(0, 1), joins, false],
    ["for another reason", {}, withVera, { ...joins, reason: "member-updated" }, false],
    ["who is the user", {}, withVera, { ...joins, userId: 1 }, false],
  ])("%s", async (_what, changes, members, event, told) => {
    service.answers["GET /guilds"] = [{ id: 7, name: "Клуб", owner: { id: 1 }, ...changes }];
    centre = await aSignedInCentre(service);
    service.answers["GET /guilds/7/members"] = members;
    await sync(event);
    expect(state().notifications.map(({ data }) => data)).toMatchObject(
      told ? [{ text: "Вера присоединился к «Клуб».", actionPath: "/guilds/7" }] : [],
    );
  });
});
