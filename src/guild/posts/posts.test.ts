import { expect, test } from "vitest";
import type { GuildMessage, Id } from "../../core/records";
import { aGuildPage, answersAbout, aTextChannel, settled } from "../page/aGuildPage.testing";

const aMessage = (id: Id, changes: Partial<GuildMessage> = {}): GuildMessage => ({
  id,
  channelId: 5,
  guildId: 1,
  author: { id: 2, username: "Борис" },
  content: `текст ${id}`,
  createdAt: `2027-01-01T00:00:${String(id).padStart(2, "0")}Z`,
  ...changes,
});
const aComment = (id: Id, postId: Id) => aMessage(id, { replyTo: aMessage(postId) });
const pageOf = (...items: GuildMessage[]) => ({ items, nextCursor: null, hasMore: false });

/** The page of a guild whose one channel holds the posts 10 and 11. */
async function anOpenChannel(answers: Record<string, unknown> = {}) {
  const page = aGuildPage({
    ...answersAbout(1, { channels: [aTextChannel(5, { type: "post" })] }),
    "GET /messages/history/5?limit=50": pageOf(aMessage(10), aMessage(11)),
    ...answers,
  });
  page.connect();
  await page.open(1);
  const { posts, comments } = page.stores;
  return { ...page, posts: posts.getState, comments: comments.getState };
}

test("comments stand under their own post, however late they come", async () => {
  let answerLate = (_page: unknown): void => {};
  const late = new Promise((resolve) => (answerLate = resolve));
  const { comments, receive } = await anOpenChannel({
    "GET /messages/10/comments?limit=100": () => late,
    "GET /messages/11/comments?limit=100": pageOf(aComment(21, 11)),
  });
  comments().open(5, 10);
  expect(comments()).toMatchObject({ loading: true });
  comments().open(5, 11);
  await settled();
  answerLate(pageOf(aComment(20, 10)));
  receive("channel:5:message", aComment(22, 10));
  receive("channel:5:message", aComment(23, 11));
  await settled();
  expect(comments().messages.map(({ id }) => id)).toEqual([21, 23]);
  receive("channel:5:message.delete", { ...aComment(21, 11), deletedAt: "2027-01-01" });
  expect(comments().messages.map(({ id }) => id)).toEqual([23]);
});

test("a post goes out whole, and comes back whole when it is refused", async () => {
  const { posts, sent, outbox } = await anOpenChannel();
  posts().changePost({ title: " Ночь кино ", allowReactions: false });
  posts().publish();
  expect(sent.filter(([event]) => event === "message.send")).toEqual([]);
  const picture = { key: "/files/7", name: "кадр.png" };
  posts().changeDraft({ text: "Смотрим вместе ", pendingFiles: [picture] });
  posts().publish();
  expect(sent).toContainEqual([
    "message.send",
    {
      channelId: 5,
      title: "Ночь кино",
      content: "Смотрим вместе",
      fileUrl: "/files/7",
      allowComments: true,
      allowReactions: false,
    },
  ]);
  expect(outbox().draftOf("channel:5")).toMatchObject({ text: "", pendingFiles: [] });

  const [letter] = outbox().letters;
  posts().takeBack(letter!);
  expect(outbox()).toMatchObject({ letters: [] });
  expect(outbox().draftOf("channel:5")).toMatchObject({
    text: "Смотрим вместе",
    pendingFiles: [picture],
    post: { title: " Ночь кино ", allowReactions: false },
  });
  posts().publish();
  posts().changePost({ title: "Пикник" });
  posts().changeDraft({ text: "У пруда" });
  posts().takeBack(outbox().letters[0]!);
  expect(outbox().draftOf("channel:5")).toMatchObject({
    text: "Ночь кино\nСмотрим вместе\nУ пруда",
    pendingFiles: [picture],
    post: { title: "Пикник" },
  });
});
