/*
 * Runs the posts, comments and edits of a guild page against prepared answers. Each test opens a
 * channel through the page, acts on its stores, feeds in live events with receive, and then looks
 * at the stores or at what was sent.
 */
import { expect, test } from "vitest";
import type { GuildMessage, Id } from "../../core/records";
import { formatCommentCount } from "./commentCount";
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
/**
 * The post it answers travels inside the comment, and the comments store sorts by that id.
 */
const aComment = (id: Id, postId: Id) => aMessage(id, { replyTo: aMessage(postId) });
const pageOf = (...items: GuildMessage[]) => ({ items, nextCursor: null, hasMore: false });

/** The page of a guild whose one channel holds the posts 10 and 11. */
async function anOpenChannel(answers: Record<string, unknown> = {}) {
  // The test's own answers are spread last, so they can replace the default history of the
  // channel.
  const page = aGuildPage({
    ...answersAbout(1, { channels: [aTextChannel(5, { type: "post" })] }),
    "GET /messages/history/5?limit=50": pageOf(aMessage(10), aMessage(11)),
    ...answers,
  });
  page.connect();
  await page.open(1);
  const { newPost, comments } = page.stores;
  return { ...page, newPost, comments: comments.getState };
}

test("comments stand under their own post, however late they come", async () => {
  // The promise runs its executor at once, so answerLate is already the real resolver when the
  // test calls it.
  let answerLate = (_page: unknown): void => {};
  const late = new Promise((resolve) => (answerLate = resolve));
  const { comments, receive } = await anOpenChannel({
    "GET /messages/10/comments?limit=100": () => late,
    "GET /messages/11/comments?limit=100": pageOf(aComment(21, 11)),
  });
  comments().open(5, 10);
  expect(comments()).toMatchObject({ loading: true });
  // Opening post 11 closes post 10 while its comments are still being read.
  comments().open(5, 11);
  await settled();
  answerLate(pageOf(aComment(20, 10)));
  // Both live comments come through the same room of the channel; only the answered post tells
  // them apart. So 22 is left out, and 23 joins the 21 that was read.
  receive("channel:5:message", aComment(22, 10));
  receive("channel:5:message", aComment(23, 11));
  await settled();
  expect(comments().messages.map(({ id }) => id)).toEqual([21, 23]);
  // The deletion passes the same filter, so its payload has to name the post as well.
  receive("channel:5:message.delete", { ...aComment(21, 11), deletedAt: "2027-01-01" });
  expect(comments().messages.map(({ id }) => id)).toEqual([23]);
});

test("the number under a post follows the comments that were read, and counts none twice", async () => {
  const many = Array.from({ length: 100 }, (_, index) => aComment(100 + index, 11));
  const { comments, receive, chat } = await anOpenChannel({
    "GET /messages/history/5?limit=50": pageOf(aMessage(10, { commentCount: 7 }), aMessage(11)),
    "GET /messages/10/comments?limit=100": pageOf(aComment(21, 10), aComment(22, 10)),
    "GET /messages/11/comments?limit=100": { items: many, nextCursor: 100, hasMore: true },
  });
  const labels = () =>
    chat.feed.getState().messages.map((post) => formatCommentCount(post as GuildMessage));
  // Before anything is opened, the labels rest on the posts' own counts, and a post without one
  // says 0.
  expect(labels()).toEqual(["7 комментариев", "0 комментариев"]);
  comments().open(5, 10);
  await settled();
  // The whole talk was read, so the two comments found overrule the 7.
  expect(labels()[0]).toBe("2 комментария");
  // Comment 22 was already in the list and adds nothing; 23 makes it three.
  receive("channel:5:message", aComment(22, 10));
  receive("channel:5:message", aComment(23, 10));
  expect(labels()[0]).toBe("3 комментария");
  comments().open(5, 11);
  await settled();
  // Post 11 had a known count of 0, and 100 were read with more to come: the larger number wins
  // and gets a plus. Closing post 10 leaves its 3 untouched.
  expect(labels()).toEqual(["3 комментария", "100+ комментариев"]);
});

test("a post goes out whole, and comes back whole when it is refused", async () => {
  const { newPost, sent, outbox } = await anOpenChannel();
  newPost.changePost({ title: " Ночь кино ", allowReactions: false });
  newPost.publish();
  // A title alone isn't enough: text and picture are still missing, so nothing goes out.
  expect(sent.filter(([event]) => event === "message.send")).toEqual([]);
  const picture = { key: "/files/7", name: "кадр.png" };
  newPost.changeDraft({ text: "Смотрим вместе ", pendingFiles: [picture] });
  newPost.publish();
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
  // The draft is emptied as soon as the post is sent, while its letter stays in the outbox.
  expect(outbox().draftOf("channel:5")).toMatchObject({ text: "", pendingFiles: [] });

  const [letter] = outbox().letters;
  newPost.takeBack(letter!);
  expect(outbox()).toMatchObject({ letters: [] });
  // The title returns with its outer spaces, the text without, because publish trims the text
  // before it makes the letter.
  expect(outbox().draftOf("channel:5")).toMatchObject({
    text: "Смотрим вместе",
    pendingFiles: [picture],
    post: { title: " Ночь кино ", allowReactions: false },
  });
  newPost.publish();
  // A second post is begun before the first is taken back. It keeps its title, and having no
  // picture, it has room for the returning one.
  newPost.changePost({ title: "Пикник" });
  newPost.changeDraft({ text: "У пруда" });
  newPost.takeBack(outbox().letters[0]!);
  expect(outbox().draftOf("channel:5")).toMatchObject({
    text: "Ночь кино\nСмотрим вместе\nУ пруда",
    pendingFiles: [picture],
    post: { title: "Пикник" },
  });
});

test("of a changed post only what was changed goes out, on top of what others have written", async () => {
  const post = aMessage(10, { title: "Кино", content: "В семь" });
  const { chat, sent, receive } = await anOpenChannel({
    "GET /messages/history/5?limit=50": pageOf(post),
  });
  // Taking everything out of sent means each call tells only of the edits since the last.
  // Comparing JSON shows exactly which keys go out, as undefined ones disappear.
  const edits = () =>
    sent
      .splice(0)
      .flatMap(([event, payload]) => (event === "message.edit" ? JSON.stringify(payload) : []));
  const composer = chat.composer.getState;
  composer().startEditing(post);
  composer().setEditingTitle("Ночь кино");
  // Somebody else changes the text while the title is under edit; the saved edit must carry that
  // newer text, not the one it began with.
  receive("channel:5:message.edit", { ...post, content: "В восемь" });
  composer().saveEditing();
  const ids = '"messageId":10';
  expect(edits()).toEqual([`{${ids},"content":"В восемь","title":"Ночь кино","channelId":5}`]);

  const changed = { ...post, title: "Ночь кино", content: "В восемь" };
  receive("channel:5:message.edit", changed);
  composer().startEditing(changed);
  composer().setEditingValue("В девять");
  composer().saveEditing();
  // The title wasn't touched this time, so its key is absent.
  expect(edits()).toEqual([`{${ids},"content":"В девять","channelId":5}`]);
});
