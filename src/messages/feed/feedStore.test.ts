/*
 * Runs the feed against the service of `aFeed.testing` and checks what it shows after openings,
 * cuts, deletions and scrolling. Ids start at 1 in each test, so expected lists can be reckoned by
 * hand. `settled` lets replies arrive, and `pass` moves the clock on for what the feed does later
 * by itself. Where a reply has to meet live events, `hold` comes before the request, because the
 * reply's content is fixed when it is asked for.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { playMessageSound } from "../../core/sounds";
import { settled } from "../../core/aClock.testing";
import { aFeed, aService, me } from "./aFeed.testing";

vi.mock("../../core/sounds");

let service: ReturnType<typeof aService>;
beforeEach(() => {
  // The mocked sound is shared by the tests of this file, and its calls would otherwise add up
  // from one to the next.
  vi.clearAllMocks();
  service = aService();
  service.connect();
});

describe("opening", () => {
  test("costs one page, however long the channel is", async () => {
    service.writeMany(5, 10_000);
    const { open, feed, ids } = aFeed(service);
    await open(5);
    expect(service.asked).toEqual(["GET /messages/pins/5", "GET /messages/history/5 limit=50"]);
    expect(ids()).toEqual(service.idsOf(5).slice(-50));
    expect(feed()).toMatchObject({ hasMore: true, loading: false, unreadCount: 0 });
    expect(service.sent.map(([event]) => event)).toEqual(["channel.join", "channel.read"]);
  });

  test("takes what happens while the page is on its way", async () => {
    const [gone, edited, , pinned] = service.writeMany(5, 4);
    const { open, feed, ids } = aFeed(service);
    // Both replies are made on opening, with 1 to 4 unchanged and no pin. The deletion of 1, the
    // edit of 2, the pin of 4 and the new 5 are known from live events alone and must outlast
    // those older replies.
    service.hold();
    await open(5);
    expect(feed().loading).toBe(true);
    service.change("message.delete", gone!, { deletedAt: "2026-05-01T12:00:00Z" });
    service.change("message.edit", edited!, { content: "иначе" });
    service.change("message.pin", pinned!, { pinnedAt: "2026-05-01T12:00:00Z" });
    service.write(5);
    await service.answerAll();
    expect(ids()).toEqual([2, 3, 4, 5]);
    expect(feed().messages[0]?.content).toBe("иначе");
    expect(feed().pinnedMessages).toMatchObject([{ id: 4 }]);
  });

  test("another channel drops the replies for the one before", async () => {
    service.writeMany(5, 3);
    service.writeMany(6, 3);
    const { open, ids } = aFeed(service);
    service.hold();
    await open(5);
    await open(6);
    await service.answerAll();
    expect(ids()).toEqual([4, 5, 6]);
  });

  test("again is instant, with older pages and live changes, until something happens unseen", async () => {
    service.writeMany(5, 120);
    const { open, feed, ids } = aFeed(service);
    await open(5);
    await feed().loadOlderMessages();
    service.write(5);
    await open(6);
    service.asked.length = 0;

    await open(5);
    expect(service.asked).toEqual([]);
    // Opening brought 71 to 120, the older page 21 to 70, and 121 came live, which makes 101. They
    // must be there again without a request, and paging goes on from 21.
    expect(ids()).toEqual(service.idsOf(5).slice(-101));
    await feed().loadOlderMessages();
    expect(ids()).toEqual(service.idsOf(5));

    await open(6);
    // The room may have been left; everybody who sees the channel gets the notice.
    const announced = service.write(5);
    await open(5);
    expect(ids().at(-1)).toBe(announced.id);
    feed().close();
    // Neither room nor notice tells of a message written while the connection is down, so what was
    // kept of channel 5 is out of date, and 123 has to be fetched.
    service.disconnect();
    service.write(5);
    service.connect();
    await open(5);
    expect(ids().at(-1)).toBe(announced.id + 1);
  });

  test.each([403, 404])("a place refused with %i is left to its owner", async (status) => {
    service.refusals.set("/messages/history/5", status);
    const { open, feed, kind } = aFeed(service);
    await open(5);
    expect(kind.history.onRefused).toHaveBeenCalledWith(5, status);
    expect(feed()).toMatchObject({ placeId: 5, messages: [], loading: false });
  });

  test("goes on trying while the service fails", async () => {
    const report = vi.fn<(error: unknown) => void>();
    vi.stubGlobal("reportError", report);
    service.writeMany(5, 3);
    service.refusals.set("/messages/history/5", 0);
    const { open, feed, ids, pass } = aFeed(service);
    await open(5);
    expect(feed()).toMatchObject({ loading: false, failed: true, messages: [] });
    expect(report).toHaveBeenCalledOnce();
    // Nobody opens the place again: the messages come from the feed's own next attempt, due within
    // the two seconds that pass.
    service.refusals.clear();
    pass(2000);
    await settled();
    expect(ids()).toEqual([1, 2, 3]);
    expect(feed().failed).toBe(false);
  });
});

describe("a connection lost for a while", () => {
  test("leaves no gap when two hundred messages were written meanwhile", async () => {
    service.writeMany(5, 70);
    const { open, ids, pass, readToTheBeginning } = aFeed(service);
    await open(5);
    service.disconnect();
    service.writeMany(5, 200);
    pass(10_000);
    service.refusals.set("/messages/history/5", 0);
    service.connect();
    await settled();
    service.writeMany(5, 3);
    service.refusals.clear();
    // The next attempt is held after its reply is made, which covers 224 to 273, while 274 and 275
    // come live: 52 in a row. The 21 to 70 from before the cut must not stay in front of them, as
    // 71 to 223 would be missing in between.
    service.hold();
    pass(2000);
    await settled();
    service.writeMany(5, 2);
    await service.answerAll();

    expect(ids()).toEqual(service.idsOf(5).slice(-52));
    await readToTheBeginning();
    expect(ids()).toEqual(service.idsOf(5));
  });

  test("shows what was written, changed and deleted, also where nobody can tell what is in view", async () => {
    const written = service.writeMany(5, 120);
    const { open, feed, ids, reader } = aFeed(service);
    await open(5);
    await feed().loadOlderMessages();
    service.change("message.pin", written[110]!, { pinnedAt: "2026-05-01T12:00:00Z" });
    reader.isLooking = false;
    service.disconnect();
    service.change("message.delete", written[110]!, {});
    service.change("message.edit", written[115]!, { content: "иначе" });
    service.writeMany(5, 2);
    service.connect();
    await settled();
    // The list has to match the whole channel, 1 to 122 without 111, though 1 to 20 had not been
    // loaded before the cut. No list is set in this test, so `inView` gives null.
    expect(ids()).toEqual(service.idsOf(5));
    expect(feed().messages.find(({ id }) => id === 116)?.content).toBe("иначе");
    expect(feed().pinnedMessages).toEqual([]);
  });

  test("or a room joined too late misses nothing that others are told of", async () => {
    const { open, ids, pass } = aFeed(service);
    await open(5);
    service.leaveRoom(5);
    service.writeMany(5, 3);
    expect(ids()).toEqual([]);
    service.asked.length = 0;
    pass(1000);
    await settled();
    expect(ids()).toEqual([1, 2, 3]);
    service.asked.length = 0;
    // Arriving live and without a request, message 4 shows that the feed has joined the room again
    // by itself.
    service.write(5);
    pass(1000);
    expect(ids()).toEqual([1, 2, 3, 4]);
    expect(service.asked).toEqual([]);

    service.leaveRoom(5);
    service.write(5);
    // Now the test itself joins: 5 was missed and 6 arrives live. The later message must not pass
    // for the one announced before it.
    service.gateway.emit("channel.join", { channelId: 5 });
    service.write(5);
    pass(1000);
    await settled();
    expect(ids()).toEqual([1, 2, 3, 4, 5, 6]);
  });

  test("joins and reads once it is back", async () => {
    const { open, reader } = aFeed(service);
    await open(5);
    service.disconnect();
    service.sent.length = 0;
    reader.comesBack();
    await open(6);
    expect(service.sent, "it would be sent later").toEqual([]);
    service.connect();
    expect(service.sent).toEqual([["channel.join", { channelId: 6 }]]);
  });

  test("leaves unread what the reader hasn't got yet", async () => {
    const { open, reader } = aFeed(service);
    reader.isLooking = false;
    await open(5);
    expect(service.sent, "in a tab behind").toEqual([["channel.join", { channelId: 5 }]]);
    service.disconnect();
    service.write(5);
    service.hold();
    service.connect();
    reader.isLooking = true;
    service.sent.length = 0;
    // The page asked for on reconnecting is still held. Neither the reader's return nor a live
    // message may mark the channel as read now, since message 1 isn't shown yet; a single
    // `channel.read` follows once it is.
    reader.comesBack();
    service.write(5);
    expect(service.sent).toEqual([]);
    await service.answerAll();
    expect(service.sent).toEqual([["channel.read", { channelId: 5 }]]);
  });
});

describe("older pages", () => {
  test("come with what was changed meanwhile, and not into another list", async () => {
    const written = service.writeMany(5, 160);
    const { open, feed, ids } = aFeed(service);
    await open(5);
    service.hold();
    void feed().loadOlderMessages();
    void feed().loadOlderMessages();
    expect(service.asked.filter((line) => line.includes("beforeId"))).toHaveLength(1);
    // Message 81 belongs to the held page of 61 to 110, which was made before the deletion. It
    // must be left out on arrival, so 99 remain of 100.
    service.change("message.delete", written[80]!, {});
    await service.answerAll();
    expect(ids()).toEqual(service.idsOf(5).slice(-99));

    service.hold();
    void feed().loadOlderMessages();
    // Clearing ends the load at once, although its reply is still under way, and the late page
    // must leave both loading flags down.
    feed().clearHistory(5);
    expect(feed()).toMatchObject({ messages: [], loadingMore: false });
    for (const message of written) service.change("message.delete", message, {});
    await service.answerAll();
    expect(feed()).toMatchObject({ loadingMore: false, loading: false });
  });

  test("follow at once when a page holds nothing but deleted messages", async () => {
    const deletedAt = "2026-05-01T12:00:00Z";
    const kept = service.writeMany(5, 3);
    // From the newest back, the pages are 74 to 123, 24 to 73 and 1 to 23. The first two hold
    // nothing to show, so the feed has to go on by itself until the third brings the kept
    // messages.
    for (let count = 0; count < 120; count += 1) service.write(5, { deletedAt });
    const { open, ids } = aFeed(service);
    await open(5);
    await settled();
    expect(ids()).toEqual(kept.map(({ id }) => id));
  });

  test("come as soon as the service gives them, and end where it refuses them", async () => {
    service.writeMany(5, 110);
    const { open, feed, ids, passSettling } = aFeed(service);
    await open(5);
    service.refusals.set("/messages/history/5", 0);
    // An unreachable service and status 429 count as passing trouble: `loadingMore` stays set and
    // the feed asks again, until 61 to 110 has grown to 11 to 110. A 404 ends the paging instead.
    void feed().loadOlderMessages();
    await settled();
    expect(feed()).toMatchObject({ hasMore: true, loadingMore: true });
    service.refusals.clear();
    await passSettling(3000);
    expect(ids()).toEqual(service.idsOf(5).slice(-100));
    // Something in front of the service wants fewer requests.
    service.refusals.set("/messages/history/5", 429);
    void feed().loadOlderMessages();
    await settled();
    expect(feed()).toMatchObject({ hasMore: true, loadingMore: true });
    service.refusals.set("/messages/history/5", 404);
    await passSettling(3000);
    expect(feed()).toMatchObject({ hasMore: false, loadingMore: false });
  });
});

test("an answer quotes what is still there, as it is now", async () => {
  const [first, second] = service.writeMany(5, 2);
  for (const replyTo of [first!, second!]) service.write(5, { replyTo });
  const { open, feed } = aFeed(service);
  await open(5);
  service.receive("channel:5:message.hide", { messageId: first!.id });
  service.change("message.edit", second!, { content: "стало" });
  // The empty array drops messages without a quote. Messages 3 and 4 were written with copies of 1
  // and 2, which `change` doesn't touch, so the feed has to carry an edit or a deletion over to
  // the quotes.
  const quotes = () => feed().messages.flatMap(({ replyTo }) => replyTo?.content ?? []);
  expect(quotes(), "what is gone for the reader alone is still there for the others").toEqual([
    "№ 1",
    "стало",
  ]);
  service.change("message.delete", first!, {});
  service.change("message.delete", second!, {});
  expect(quotes()).toEqual([]);
});

test("what the user deletes for himself alone goes, and so does all that is cleared", async () => {
  service.writeMany(5, 3);
  const { open, ids } = aFeed(service);
  await open(5);
  // Sent straight to the room instead of through `change`, because the service goes on holding
  // message 2 for the others; hence the expected ids are written out.
  service.receive("channel:5:message.hide", { messageId: 2 });
  expect(ids()).toEqual([1, 3]);
  service.receive("channel:5:clear", { channelId: 5 });
  expect(ids()).toEqual([]);
});

test("what was deleted stays away, though it is told of once more or only then", async () => {
  const { open, ids } = aFeed(service);
  await open(5);
  const written = service.writeMany(5, 2);
  for (const message of written) service.change("message.delete", message, {});
  service.receive("channel:5:message", written[0]);
  // Id 9 is deleted before the feed has heard of it, and the message itself comes afterwards. A
  // deletion has to be remembered for unknown ids too.
  service.receive("channel:5:message.delete", { id: 9 });
  service.receive("channel:5:message", { ...written[0], id: 9 });
  expect(ids()).toEqual([]);
});

describe("the reader", () => {
  /** A list of rows of 20 px in a view of 400 px, at whose end he is. */
  async function aReader(count = 60) {
    service.writeMany(5, count);
    const opened = aFeed(service);
    await opened.open(5);
    let toEnd = 0;
    // The lower edge of the view, in pixels from the top of the list. With 50 messages and `toEnd`
    // 300 it is 700, so 300 px lie above the view and the rows at index 15 to 34 are in it.
    const heightAbove = () => opened.feed().messages.length * 20 - toEnd;
    const list = {
      scrollToItem: vi.fn<() => void>(),
      showEnd: vi.fn<() => void>(() => (toEnd = 0)),
      isHeldAtEnd: () => toEnd <= 2,
      distances: () => ({ toTop: heightAbove() - 400, toEnd }),
      itemsInView: () => opened.ids().slice(heightAbove() / 20 - 20, heightAbove() / 20),
    };
    opened.feed().setList(list);
    opened.drawFrames();
    return {
      ...opened,
      list,
      scrollTo: (distance: number): void => {
        toEnd = distance;
        opened.feed().handleScroll();
      },
    };
  }

  test("is told how much has come below, unless he is at the end", async () => {
    const { feed, scrollTo } = await aReader();
    service.write(5);
    expect(feed()).toMatchObject({ unreadCount: 0, isAtBottom: true });
    // Being 10 px away still counts as the end for `isAtBottom`, but `isHeldAtEnd` allows no more
    // than 2. So the next message isn't followed but counted, and `isAtBottom` turns false.
    scrollTo(10);
    expect(feed().isAtBottom).toBe(true);
    service.write(5);
    expect(feed(), "who has moved away isn't followed").toMatchObject({
      unreadCount: 1,
      isAtBottom: false,
    });
    scrollTo(300);
    service.writeMany(5, 3);
    expect(feed()).toMatchObject({ unreadCount: 4, isAtBottom: false });
    scrollTo(15);
    expect(feed()).toMatchObject({ unreadCount: 0, isAtBottom: true });
  });

  test("is led to the own message, but not by an older page", async () => {
    const { feed, list, scrollTo } = await aReader(120);
    scrollTo(300);
    service.write(5, { author: me });
    expect(list.showEnd).toHaveBeenCalledOnce();
    expect(feed().isAtBottom).toBe(true);

    // This puts the reader at the very top: 51 rows are 1020 px, 620 of them below and 400 in
    // view. `toTop` is then 0, which loads 50 older messages, and those must not count as
    // arrivals.
    scrollTo(feed().messages.length * 20 - 400);
    await settled();
    expect(feed().messages).toHaveLength(101);
    expect(list.showEnd).toHaveBeenCalledOnce();
    expect(feed()).toMatchObject({ unreadCount: 0, isAtBottom: false });
  });

  test.each([
    [120, 180, 120],
    [600, 500, 0],
  ])(
    "who stands far up and misses %i messages has %i then, and %i to read",
    async (missed, held, unreadCount) => {
      // He holds 11 to 60 and sees 16 to 35. After 120 missed messages the channel has 180, all of
      // them held and 120 unread. After 600 the feed holds 161 to 660, which no longer reaches his
      // place, so he is led to the end with nothing unread.
      const { feed, list, ids, scrollTo } = await aReader();
      scrollTo(500);
      service.disconnect();
      service.writeMany(5, missed);
      service.connect();
      await settled(50);
      expect(ids()).toEqual(service.idsOf(5).slice(-held));
      expect(feed()).toMatchObject({ unreadCount });
      expect(list.showEnd).toHaveBeenCalledTimes(unreadCount === 0 ? 1 : 0);
    },
  );

  test("has everything before his eyes as it is after a cut, and what is further up when he gets there", async () => {
    const written = service.writeMany(5, 200);
    const { feed, ids, scrollTo, readToTheBeginning } = await aReader(0);
    await readToTheBeginning();
    // The view now covers 101 to 120, so of the two deletions 111 is before his eyes and 11 far
    // above. After the cut the feed holds 100 to 200 without 111, which reaches past the top of
    // the view; 11 is found missing on reading back.
    scrollTo(80 * 20);
    service.disconnect();
    for (const place of [10, 110]) service.change("message.delete", written[place]!, {});
    service.change("message.pin", written[111]!, { pinnedAt: "2026-05-01T12:00:00Z" });
    service.connect();
    await settled(50);
    expect(ids()).toEqual(service.idsOf(5).slice(-100));
    expect(feed().messages.find(({ id }) => id === written[111]!.id)?.pinnedAt).toBeTruthy();
    await readToTheBeginning();
    expect(ids()).toEqual(service.idsOf(5));
  });

  test("gets older messages when the first page doesn't fill the view", async () => {
    const { feed, list, drawFrames } = await aReader();
    // Distances of 0 and 0 leave no room to scroll, so the check after two frames loads the ten
    // messages that the first page of 50 left out.
    feed().setList({ ...list, distances: () => ({ toTop: 0, toEnd: 0 }) });
    drawFrames();
    await settled();
    expect(feed().messages).toHaveLength(60);
  });

  test("hears and reads what others write while looking", async () => {
    const { open, reader, feed, kind } = aFeed(service);
    await open(5);
    service.sent.length = 0;
    service.write(5);
    expect(service.sent).toEqual([["channel.read", { channelId: 5 }]]);
    expect(playMessageSound).toHaveBeenCalledOnce();

    reader.isLooking = false;
    service.write(5);
    service.write(5, { author: me });
    expect(service.sent).toHaveLength(1);
    kind.room.noteRead.mockClear();
    reader.isLooking = true;
    reader.comesBack();
    expect(service.sent).toHaveLength(2);
    expect(kind.room.noteRead).toHaveBeenCalledWith(5);
    feed().close();
    service.write(5);
    // The count covers the whole test, so it also shows that the two messages written while nobody
    // looked made no sound.
    expect(playMessageSound).toHaveBeenCalledOnce();
  });

  test("who wants no disturbance hears nothing", async () => {
    await aFeed(service, { status: "dnd" }).open(5);
    service.write(5);
    // Silence doesn't keep the channel unread: the message is marked as read all the same.
    expect(service.sent.at(-1)).toEqual(["channel.read", { channelId: 5 }]);
    expect(playMessageSound).not.toHaveBeenCalled();
  });

  test("sees who types for two seconds after the last sign", async () => {
    const { open, feed, pass } = aFeed(service);
    await open(5);
    const sign = (userId: number, isTyping = true) =>
      service.receive("channel:5:typing", { userId, isTyping });
    sign(7);
    sign(8);
    sign(me.id);
    pass(1500);
    // At 1500 ms user 7 signs again and 8 stops. So 7 lasts until 3500 ms: still there 1999 ms
    // later, gone after one more. The user's own sign isn't shown.
    sign(7);
    sign(8, false);
    pass(1999);
    expect([...feed().typingUsers.keys()]).toEqual([7]);
    pass(1);
    expect(feed().typingUsers.size).toBe(0);
  });
});
