/*
 * Tests that the numbers of unread messages agree with the service, through a signed-in centre
 * over a fake service. A test sets what the service counts, sends events or cuts the line, and
 * compares what the state then shows. A changed answer takes effect only at the next request;
 * until then the shown numbers stay or follow the events. The helpers share service, made anew
 * before each test, and centre, made by signIn, so signIn must come before any helper that uses
 * the centre.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { settled } from "../aClock.testing";
import { fakeService, refused } from "../api/fakeService.testing";
import type { FakeService } from "../api/fakeService.testing";
import { emptyRequestCaches } from "../api/requestCaches";
import { aSignedInCentre } from "./aCentre.testing";

// Vitest hoists this above the imports, so the modules under test get the replaced sounds.
vi.mock("../sounds");

const IN_DIALOGS = "GET /dm/unread";
const IN_CHANNELS = "GET /messages/unread/channels";
const boris = { id: 2, username: "Борис" };
const noon = (seconds: number) => `2026-03-05T12:00:${String(seconds).padStart(2, "0")}Z`;

let service: FakeService;
let centre: Awaited<ReturnType<typeof aSignedInCentre>>;
const state = () => centre.state();
const signIn = async (options?: { connectsLate: boolean }) => {
  centre = await aSignedInCentre(service, undefined, options);
};
/** What the service counts from now on, by dialog or by channel. */
const countDialogs = (counts: Record<number, number>) =>
  (service.answers[IN_DIALOGS] = Object.entries(counts).map(([dialogId, count]) => ({
    dialogId: Number(dialogId),
    count,
  })));
/**
 * Replaces the whole answer: countChannels({ 10: 2 }) makes one row with channelId 10 and count 2,
 * and an empty object means that nothing is unread. Object keys are strings, hence Number.
 */
const countChannels = (counts: Record<number, number>) =>
  (service.answers[IN_CHANNELS] = Object.entries(counts).map(([channelId, count]) => ({
    channelId: Number(channelId),
    count,
  })));
const writeInDialog = (dialogId: number, second = 0) =>
  centre.receive("dm.notify", { dialogId, fromUser: boris, createdAt: noon(second) });
/**
 * The id is that of the message, not of the channel, which is 10 here; writeInDialog takes the
 * dialog instead.
 */
const writeInChannel = (id: number) =>
  centre.receive("channel:10:message", { id, author: boris, content: "Привет" });
/**
 * The first look reads at once, but another within LOOK_PERIOD_MS waits for the end of that
 * period, so a test should count on one look per sign-in.
 */
async function look() {
  window.dispatchEvent(new Event("focus"));
  await settled();
}
/**
 * What meanwhile does happens without a line: changed counts come with no event, and what is read
 * can't be told over the gateway.
 */
async function cutTheLine(meanwhile = () => {}) {
  centre.disconnect();
  meanwhile();
  centre.connect();
  await settled();
}
/** In dialogs, in the channel 10, and the entries behind the bell. */
const numbers = () => [
  state().getDialogsUnreadCount(),
  state().getChannelUnreadCount(10),
  state().unreadCount,
];

beforeEach(() => {
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  service = fakeService({
    "GET /guilds": [{ id: 7, name: "Клуб" }],
    "GET /channels/7": [{ id: 10, name: "общий", type: "text" }],
  });
});
// Storage is cleared only here, so a second sign-in within one test still finds what the first one
// has left there.
afterEach(() => {
  centre.end();
  emptyRequestCaches();
  localStorage.clear();
  vi.useRealTimers();
});

test("what was read on another device loses its number and its entry, at a look and after a cut", async () => {
  await signIn();
  for (const readElsewhere of [look, cutTheLine]) {
    countDialogs({ 5: 1 });
    countChannels({ 10: 1 });
    writeInDialog(5);
    // A new id in each round, so that the second message isn't the first one again.
    writeInChannel(Math.random());
    expect(numbers()).toEqual([1, 1, 2]);
    countDialogs({});
    countChannels({});
    await readElsewhere();
    expect(numbers()).toEqual([0, 0, 0]);
  }
});

test("what came while there was no line is counted, before the first connection too", async () => {
  await signIn({ connectsLate: true });
  countDialogs({ 5: 3 });
  countChannels({ 10: 2 });
  centre.connect();
  await settled();
  // Counts alone raise the badges and make no entries behind the bell, hence the 0.
  expect(numbers()).toEqual([3, 2, 0]);
  await cutTheLine(() => countDialogs({ 5: 4 }));
  expect(numbers()).toEqual([4, 2, 0]);
});

test("no number waits for the channels of a slow server", async () => {
  await signIn();
  // Never resolves. It is set after the sign-in, so only the reading after the cut meets a server
  // that doesn't answer.
  service.answers["GET /channels/7"] = () => new Promise(() => {});
  await cutTheLine(() => countChannels({ 10: 2 }));
  expect(state().getChannelUnreadCount(10)).toBe(2);
});

test("dialogs that were put aside stay so, in other pages too, until something new comes", async () => {
  const writtenAt = (second: number) =>
    (service.answers["GET /dm?limit=200"] = [{ id: 5, lastMessageAt: noon(second) }]);
  countDialogs({ 5: 2 });
  writtenAt(1);
  await signIn();
  writeInDialog(5, 2);
  // The service still counts 3 after the cut, but its last message is the one of second 2, which
  // was already there when the dialogs were put aside.
  writtenAt(2);
  countDialogs({ 5: 3 });
  state().markAllRead();
  await cutTheLine();
  expect(numbers()).toEqual([0, 0, 0]);
  expect(centre.sent, "their authors would see it").not.toContainEqual([
    "dm.read",
    { dialogId: 5 },
  ]);
  centre.end();
  await signIn();
  expect(numbers()).toEqual([0, 0, 0]);

  // A message of second 3 is newer than what was put aside, and the whole count of 4 comes back,
  // not just the one new message.
  await cutTheLine(() => {
    writtenAt(3);
    countDialogs({ 5: 4 });
  });
  expect(numbers()).toEqual([4, 0, 0]);
});

describe.each([
  {
    place: "a dialog",
    newest: "GET /dm/10?limit=50",
    count: (unread: number) => countDialogs(unread ? { 10: unread } : {}),
    shown: (): number => state().getUnreadCount(10),
    // The place is left again on purpose: a reading marks an open place as read by itself, and a 0
    // would then prove nothing about the remembered message 100.
    read: () => {
      state().setActiveDialogId(10);
      state().tellDialogRead(10, 100);
      state().setActiveDialogId(null);
    },
    write: () => writeInDialog(10),
    request: "POST /dm/dialog/10/read",
  },
  {
    place: "a channel",
    newest: "GET /messages/history/10",
    count: (unread: number) => countChannels(unread ? { 10: unread } : {}),
    shown: (): number => state().getChannelUnreadCount(10),
    read: () => {
      state().setActiveChannelId(10);
      state().tellChannelRead(10, 100);
      state().setActiveChannelId(null);
    },
    write: () => writeInChannel(Math.random()),
    request: "POST /channels/10/read",
  },
])("what was read in $place", ({ newest, count, shown, read, write, request }) => {
  // Attempts count too: a request that was refused is among those asked.
  const told = () => service.asked.filter((line) => line === request).length;
  const noLine = () => Promise.reject(new Error("no line"));
  // Old to new, as readNewest promises; the last item is taken for the newest.
  const lastIs = (id: number) => (service.answers[newest] = { items: [{ id: 99 }, { id }] });
  beforeEach(async () => {
    lastIs(100);
    count(2);
    await signIn();
  });

  test("stays read when the line was dead, or cut, and the service is told again", async () => {
    read();
    expect([shown(), told()], "the gateway takes it").toEqual([0, 0]);
    // The service still counts 2, so the mark has not been heard. The newest message is 100, the
    // one that was read, so the number stays hidden and a request tells the service.
    await cutTheLine();
    expect([shown(), told()]).toEqual([0, 1]);

    service.answers[request] = noLine;
    await cutTheLine(read);
    expect([shown(), told()]).toEqual([0, 2]);
    expect(centre.sent.flat(), "it would be sent much later").not.toContain("kept for later");
    // The failed request leaves message 100 remembered, so the next reading that still counts the
    // place tells it a third time.
    delete service.answers[request];
    await look();
    expect([shown(), told()]).toEqual([0, 3]);
  });

  test("stays read when it was answered before the service has heard", async () => {
    read();
    // Message 101 is the reader's own and is passed over, which leaves 100 as the newest and lets
    // the mark be told.
    service.answers[newest] = { items: [{ id: 100 }, { id: 101, user: { id: 1 } }] };
    await cutTheLine();
    expect([shown(), told()]).toEqual([0, 1]);
  });

  test("hides nothing of what has come since, were it as much as before", async () => {
    for (const arrive of [
      () => lastIs(101),
      () => (service.answers[newest] = noLine),
      () => {
        // Unseen: without a line nobody tells the reader.
        lastIs(101);
        read();
      },
    ]) {
      read();
      await cutTheLine(arrive);
      // The number is back only after another reading, which the pacer may hold up for
      // CHECK_PERIOD_MS; hence more than a second of patience.
      await vi.waitFor(() => expect(shown()).toBe(2), { timeout: 2000 });
      expect(told()).toBe(0);
    }
    lastIs(100);
    read();
    const { length } = service.asked;
    // The message arrives before the answer that doesn't include it. The answer alone would allow
    // the mark, but the place has a number again, and that forbids it.
    service.answers[newest] = async () => {
      write();
      return { items: [{ id: 100 }] };
    };
    await cutTheLine();
    expect(service.asked.slice(length), "it comes during the question").toContain(newest);
    expect(told()).toBe(0);
  });

  test("hides nothing of what comes once the service has heard", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    read();
    lastIs(102);
    write();
    write();
    // Lets the reading run that tellDialogRead or tellChannelRead has put off by OVERLAP_MS. The
    // place shows 2 by then, so message 100 is forgotten instead of being told late.
    await vi.advanceTimersByTimeAsync(1000);
    await settled();
    expect([shown(), told()]).toEqual([2, 0]);
  });
});

test("no number waits until it is known what has come to another place", async () => {
  countDialogs({ 5: 2 });
  await signIn();
  state().setActiveDialogId(5);
  state().tellDialogRead(5, 100);
  state().setActiveDialogId(null);
  // The question about dialog 5 stays open, yet the reading doesn't wait for it: 6 shows its
  // number and 5 stays hidden.
  service.answers["GET /dm/5?limit=50"] = () => new Promise(() => {});
  await cutTheLine(() => countDialogs({ 5: 2, 6: 1 }));
  expect([state().getUnreadCount(5), state().getUnreadCount(6)]).toEqual([0, 1]);
});

test("all channels are read at once, as far as the service hears of it", async () => {
  countChannels({ 10: 2 });
  await signIn();
  state().markAllRead();
  expect(numbers()).toEqual([0, 0, 0]);
  expect(centre.sent).toContainEqual(["channel.read", { channelId: 10 }]);
  // No newest message is known for channel 10, so nothing holds back the 2 that the service still
  // counts.
  await cutTheLine();
  expect(numbers(), "nobody knows what has come since").toEqual([0, 2, 0]);
  centre.disconnect();
  state().markAllRead();
  await settled();
  expect(service.asked).toContain("POST /channels/10/read");
});

test("what was opened, and left before it came, is not read", async () => {
  countChannels({ 10: 2 });
  countDialogs({ 5: 3 });
  await signIn();
  state().setActiveChannelId(10);
  state().setActiveDialogId(5);
  expect(numbers()).toEqual([0, 0, 0]);
  // One place is left for another and one for none. Neither was told as read, so leaving them
  // leads to a new reading that brings 3 and 2 back.
  state().setActiveChannelId(11);
  state().setActiveDialogId(null);
  await settled();
  expect(numbers()).toEqual([3, 2, 0]);
});

test.each([
  ["dm:5:message.delete", {}],
  ["dm:5:message.hide", {}],
  ["dm:5:clear", {}],
  ["channel:10:message.delete", {}],
  ["guild.channel.cleared", { channelId: 10 }],
])("what is gone by %s counts no more", async (event, payload) => {
  await signIn();
  writeInDialog(5);
  writeInChannel(1);
  await settled();
  service.asked.length = 0;
  // The same event for a place without a number: 99 replaces the id in the name, or stands in the
  // payload where the name has none.
  centre.receive(event.replace(/\d+/, "99"), { channelId: 99 });
  await settled();
  expect(service.asked, "nothing was unread there").toEqual([]);
  countDialogs({ 5: 1 });
  countChannels({ 10: 1 });
  // Only the kind that the event concerns is emptied, so the other place must keep its 1 and its
  // entry.
  const [counts, left] = event.startsWith("dm")
    ? [countDialogs, [0, 1, 1]]
    : [countChannels, [1, 0, 1]];
  counts({});
  centre.receive(event, payload);
  await settled();
  expect(numbers()).toEqual(left);
});

test("a server whose channels could not be read has its numbers, and is heard after another try", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  Object.assign(service.answers, {
    "GET /guilds": [{ id: 7 }, { id: 8 }],
    "GET /channels/7": refused(500),
    "GET /channels/8": [{ id: 20, type: "text" }],
  });
  countChannels({ 10: 2 });
  await signIn();
  expect(numbers()).toEqual([0, 2, 0]);
  service.answers["GET /channels/7"] = [{ id: 10, type: "text" }];
  service.asked.length = 0;
  // Exactly the retry period; only server 7, which had failed, is asked again, and then its
  // channel is joined.
  await vi.advanceTimersByTimeAsync(30_000);
  await settled();
  expect(service.asked).toContain("GET /channels/7");
  expect(service.asked).not.toContain("GET /channels/8");
  expect(centre.sent).toContainEqual(["channel.join", { channelId: 10 }]);
});
