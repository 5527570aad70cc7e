/*
 * Runs the request wrappers against a fake service and checks both what they send and what they
 * answer from memory. A test puts replies into service.answers under method and path, calls the
 * wrappers, then compares service.asked, the requests in order, or service.bodies, what was sent
 * with them. The held replies are shared by the whole module, so they are emptied after each test;
 * otherwise one test would answer the next.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { getMessagesByChannel, clearChannelHistory, getPinnedMessages } from "./channelMessages";
import { createChannel, deleteChannel, getChannelsByGuild } from "./channels";
import {
  getDialogById,
  getDialogMessages,
  getDialogPins,
  getDialogReadState,
  getDialogsPage,
  markDialogRead,
  openDirectDialog,
  prefetchDialogMessages,
} from "./dialogs";
import { fakeService, refused } from "./fakeService.testing";
import type { FakeService } from "./fakeService.testing";
import { createGuild, getGuildById, getMyGuilds, leaveGuild, updateGuild } from "./guilds";
import { createInvite, getInviteInfo, joinByInvite } from "./invites";
import type { InviteOptions } from "./invites";
import { kickMember } from "./moderation";
import { pathSegment } from "./pathSegment";
import { emptyRequestCaches } from "./requestCaches";
import { deleteStickerPack, getMyStickerPacks, uploadSticker } from "./stickers";
import { readTagColorMap } from "../people/userTag";

let service: FakeService;
beforeEach(() => {
  // Only the date is faked, so the age of held replies is under the test's control while real
  // timers and promises go on working.
  vi.useFakeTimers({ toFake: ["Date"] });
  service = fakeService();
});
afterEach(() => {
  emptyRequestCaches();
  localStorage.clear();
  vi.useRealTimers();
});

/**
 * The cursor and hasMore differ from what an empty or bare list gives, so a test can tell that
 * they were passed through.
 */
const page = (...ids: number[]) => ({
  items: ids.map((id) => ({ id })),
  nextCursor: 7,
  hasMore: true,
});

describe("free text in a path", () => {
  test("stays one segment", async () => {
    await getInviteInfo("a/../b?c#d");
    await deleteStickerPack("Кот и пёс");
    expect(service.asked).toEqual([
      "GET /invites/info/a%2F..%2Fb%3Fc%23d",
      `DELETE /stickers/packs/${encodeURIComponent("Кот и пёс")}`,
    ]);
  });

  test.each([".", ".."])("%s is refused before anything is sent", async (code) => {
    // Called directly, pathSegment throws at once; inside joinByInvite the same error arrives as a
    // rejection.
    expect(() => pathSegment(code)).toThrow("request path");
    await expect(joinByInvite(code)).rejects.toThrow("request path");
    expect(service.asked).toEqual([]);
  });
});

describe("held replies", () => {
  test("nothing of a session is left after it", async () => {
    service.answers["GET /guilds"] = [{ id: 1 }];
    service.answers["GET /dm?limit=50"] = page(1);
    service.answers["GET /dm/dialog/2"] = { id: 2 };
    service.answers["GET /dm/2?limit=50"] = page(1);
    service.answers["GET /dm/2/pins"] = [{ id: 1 }];
    service.answers["GET /channels/3"] = [{ id: 1 }];
    service.answers["GET /messages/history/3"] = page(1);
    service.answers["GET /messages/pins/3"] = { items: [{ id: 1 }] };
    const readAll = () =>
      Promise.all([
        getMyGuilds(),
        getDialogsPage(),
        getDialogById(2),
        getDialogMessages("2"),
        getDialogPins(2),
        getChannelsByGuild(3),
        getMessagesByChannel(3),
        getPinnedMessages(3),
      ]);
    await readAll();
    // The second round must come wholly from memory: 8 requests after two rounds, and 16 once the
    // caches were emptied and all was read again.
    await readAll();
    expect(service.asked).toHaveLength(8);
    emptyRequestCaches();
    await readAll();
    expect(service.asked).toHaveLength(16);
  });

  test("a list of guilds that arrives after the sign-out is not kept", async () => {
    // A placeholder until the service is asked, when it becomes the resolver of that request. This
    // is why the test waits for the request before it signs out and answers.
    let answer = (_guilds: unknown): void => {};
    service.answers["GET /guilds"] = () => new Promise((resolve) => (answer = resolve));
    const asked = getMyGuilds();
    await vi.waitFor(() => expect(service.asked).toHaveLength(1));
    emptyRequestCaches();
    answer([{ id: 1, tag: "old", tagColor: "#111111" }]);
    // The caller still gets the late list, but neither the tag colours nor the held replies take
    // anything from it.
    expect(await asked).toHaveLength(1);
    expect(readTagColorMap()).toBeNull();
    service.answers["GET /guilds"] = [];
    expect(await getMyGuilds()).toEqual([]);
  });

  test("a guild that was left is listed no longer, also when nobody has answered", async () => {
    service.answers["GET /guilds"] = [{ id: 1, name: "Сад" }];
    await getMyGuilds();
    service.answers["GET /guilds"] = [];
    // A failure without a response leaves open whether the service has carried out the request, so
    // the held list must go in this case too.
    service.answers["POST /guilds/1/leave"] = () => Promise.reject(new Error("cut"));
    await leaveGuild(1).catch(() => undefined);
    expect(await getMyGuilds()).toEqual([]);
  });

  test("the dialog that somebody has opened is there for its page", async () => {
    service.answers["POST /dm/dialog/5"] = { id: 2 };
    // The reply to opening is kept under the dialog's own id, 2, and not under the 5 that was
    // asked for.
    await openDirectDialog(5);
    expect(await getDialogById(2)).toEqual({ id: 2 });
    expect(service.asked).toEqual(["POST /dm/dialog/5"]);
  });

  test("the list of guilds is fresh for just under five seconds", async () => {
    service.answers["GET /guilds"] = [];
    await getMyGuilds();
    // Time moves to 4999 ms, when the list is still held, and then to 5000 ms, when it is asked
    // for again.
    vi.advanceTimersByTime(4999);
    await getMyGuilds();
    expect(service.asked).toHaveLength(1);
    vi.advanceTimersByTime(1);
    await getMyGuilds();
    expect(service.asked).toHaveLength(2);
  });

  test("a change drops what it makes old, a refused one doesn't", async () => {
    service.answers["GET /channels/1"] = [{ id: 10 }];
    service.answers["GET /channels/2"] = [{ id: 20 }];
    const readBoth = async () => {
      // Empties the service's own array in place, so what is returned lists just the requests of
      // this round.
      service.asked.length = 0;
      await Promise.all([getChannelsByGuild(1), getChannelsByGuild("2")]);
      return service.asked;
    };
    await readBoth();
    await createChannel(1, "общий");
    expect(service.bodies.at(-1)).toEqual({ name: "общий", type: "text" });
    // Creating names the guild, so the list of guild 2 stays. Deleting names the channel alone, so
    // the lists of both guilds are dropped.
    expect(await readBoth()).toEqual(["GET /channels/1"]);
    await deleteChannel(10);
    expect(await readBoth()).toHaveLength(2);
    service.answers["DELETE /channels/10"] = refused(403);
    await expect(deleteChannel(10)).rejects.toMatchObject({ response: { status: 403 } });
    expect(await readBoth()).toEqual([]);
  });

  test("clearing a channel drops its history and its pins", async () => {
    service.answers["GET /messages/history/3"] = page(1);
    service.answers["GET /messages/pins/3"] = [{ id: 1 }];
    const readBoth = () => Promise.all([getMessagesByChannel(3), getPinnedMessages(3)]);
    await readBoth();
    await clearChannelHistory(3);
    await readBoth();
    // Two reads, the clearing, and two reads again.
    expect(service.asked).toHaveLength(5);
  });

  test("only the newest page is kept, whatever size warmed it", async () => {
    service.answers["GET /dm/2"] = page(8, 9);
    service.answers["GET /dm/2?beforeId=8&limit=50"] = [{ id: 7 }];
    // Warming asks once, and the newest page then comes from memory. The older page is asked for
    // both times, which makes three requests.
    await prefetchDialogMessages(2);
    expect(await getDialogMessages(2)).toEqual(page(8, 9));
    for (let time = 0; time < 2; time++) {
      expect(await getDialogMessages(2, { beforeId: 8 })).toEqual({
        items: [{ id: 7 }],
        nextCursor: null,
        hasMore: false,
      });
    }
    expect(service.asked).toHaveLength(3);
  });

  test("a failed warm-up troubles nobody", async () => {
    service.answers["GET /dm/2"] = refused(500);
    expect(await prefetchDialogMessages(2)).toBeNull();
  });
});

// Ids that are no positive number get the empty value of their kind, a page, a list or null, so
// callers need no check of their own.
test("an id that names nothing is answered without a request", async () => {
  const nothing = { items: [], nextCursor: null, hasMore: false };
  expect(await getDialogMessages("abc")).toEqual(nothing);
  expect(await getMessagesByChannel(-1)).toEqual(nothing);
  expect(await getChannelsByGuild(0)).toEqual([]);
  expect(await getDialogReadState(null)).toEqual([]);
  expect(await markDialogRead(undefined)).toBeNull();
  expect(service.asked).toEqual([]);
});

test("names are cut before they are trimmed, and only where they are given", async () => {
  // Two spaces and 40 letters are cut to 32 units, which leaves 30 letters after trimming.
  // Trimming first would leave 32.
  await createGuild(`  ${"я".repeat(40)}`);
  await createGuild({ description: "без имени" });
  await updateGuild(1, { name: null });
  expect(service.bodies).toEqual([
    { name: "я".repeat(30) },
    { description: "без имени" },
    { name: "" },
  ]);
});

// No options at all mean an hour, while 0 or an empty object sends no limit. Text is read as a
// number, fractions are dropped, and "many" becomes 0.
test.each<[options: number | InviteOptions | undefined, body: object]>([
  [undefined, { expiresInMinutes: 60 }],
  [0, {}],
  [90.7, { expiresInMinutes: 90 }],
  [{}, {}],
  [{ maxUses: "many" }, { maxUses: 0 }],
  [
    { maxUses: "5", expiresInMinutes: "30" },
    { maxUses: 5, expiresInMinutes: 30 },
  ],
])("an invitation with %j is asked for with %j", async (options, body) => {
  await createInvite(1, options);
  expect(service.bodies).toEqual([body]);
});

test("an empty reason and missing sticker texts are left out", async () => {
  const file = new File(["x"], "cat.png");
  await kickMember(1, 2, "");
  await uploadSticker({ packName: "Коты", file });
  // The form is listed as pairs of field and value, so a name or emoji sent empty would show up
  // here.
  expect(service.bodies).toEqual([
    {},
    [
      ["packName", "Коты"],
      ["file", expect.any(File)],
    ],
  ]);
  expect(await getMyStickerPacks()).toEqual([]);
});

test("one guild adds its tag colour, the whole list replaces them all", async () => {
  service.answers["GET /guilds"] = [
    { id: 1, tag: "one", tagColor: "#111111" },
    { id: 2, tag: "two", tagColor: "#222222" },
  ];
  service.answers["GET /guilds/3"] = { id: 3, tag: "tre", tagColor: "#333333" };
  await getMyGuilds();
  await getGuildById(3);
  expect(readTagColorMap()).toEqual({ ONE: "#111111", TWO: "#222222", TRE: "#333333" });
  // Without force the list held since the first call would answer, as the date has not moved, and
  // TRE would stay.
  await getMyGuilds({ force: true });
  expect(readTagColorMap()).toEqual({ ONE: "#111111", TWO: "#222222" });
});
