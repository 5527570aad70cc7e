/*
 * Checks that long texts don't swell an answer: pages of rows stop at a total length, and a
 * message quoted in a reply is shortened. The first test calls `pageOf` directly, the second sends
 * messages over live connections.
 */
import { expect, test } from "vitest";
import type { CursorPage, Dialog, DmMessage, GuildMessage } from "../../src/core/records";
import { aGuild } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { pageOf } from "./pages";

const running = sharedTestService();

test("books are handed out a few at a time, and none is left out", () => {
  // Two books make 800,000 letters and the third passes the limit of 1,000,000, but the row that
  // passes it is still included: three to a page.
  const books = Array.from({ length: 9 }, (_, place) => ({
    id: place + 1,
    content: "я".repeat(400_000),
  }));
  const read: number[][] = [];
  // Starts above the highest id. Each cursor is the lowest id of its page, so 7 asks for what is
  // below 7, and null ends the loop.
  for (let beforeId: number | null = 10; beforeId;) {
    const asked = { number: (name: string) => (name === "beforeId" ? beforeId! : undefined) };
    const page: CursorPage<number> = pageOf(asked, books, ({ id }) => id);
    read.push(page.items);
    beforeId = page.nextCursor;
  }
  expect(read).toEqual([
    [7, 8, 9],
    [4, 5, 6],
    [1, 2, 3],
  ]);
});

test("an answer doesn't carry all that it answers", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { id: dialogId } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  const { mainChannelId: channelId } = await aGuild(anna);
  const live = await anna.connect();
  live.emit("dm.join", { dialogId });
  live.emit("channel.join", { channelId });
  for (const [event, place, heard] of [
    ["dm.send", { dialogId, attachmentIds: [] }, `dm:${dialogId}:message`],
    ["message.send", { channelId }, `channel:${channelId}:message`],
  ] as const) {
    live.emit(event, { ...place, content: "я".repeat(100_000) });
    // The long message has to come back first, since the reply needs its id.
    const { id: replyToId } = await live.next<DmMessage | GuildMessage>(heard);
    live.emit(event, { ...place, content: "Да", replyToId });
    const { replyTo } = await live.next<DmMessage | GuildMessage>(heard);
    expect(replyTo).toMatchObject({ id: replyToId, content: "я".repeat(500) });
  }
});
