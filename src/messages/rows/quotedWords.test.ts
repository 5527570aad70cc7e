/*
 * Checks short texts and groupings made from messages, by calling plain functions and rendering
 * nothing. Messages come from aMessage, with the fields that matter to a case laid over its
 * defaults.
 */
import { expect, test } from "vitest";
import { aMessage } from "../aMessage.testing";
import { messageMenuEntries } from "./messageMenuEntries";
import { pinnedPreview } from "./pinnedPreview";
import { groupMessagesByAuthor, timelineRows } from "./timelineRows";
import { typingLabel } from "../../guild/channel/typingLabel";

// Nobody named still gives a line, one name takes the singular verb, several take the plural. Of
// five names the first three are written out and the rest become an ellipsis.
test.each([
  ["", "Печатает..."],
  ["Аня", "Аня печатает..."],
  ["Аня Борис Вера", "Аня, Борис, Вера печатают..."],
  ["Аня Борис Вера Глеб Дина", "Аня, Борис, Вера, ... печатают..."],
])("while %j write, the line reads %j", (names, label) => {
  // Splitting an empty string gives one empty name; the filter makes it an empty list, which is
  // what the first case is about.
  expect(typingLabel(names.split(" ").filter(Boolean))).toBe(label);
});

// A title wins over the words. Words are trimmed before they are judged, so a lone space counts as
// nothing said.
test.each([
  [{ title: "Поход", content: "Сбор в девять" }, "Поход"],
  [{ content: " Сбор в девять " }, "Сбор в девять"],
  [{ content: " ", fileUrl: "/a.png" }, "Вложение"],
  [{ content: "", sticker: { id: 1, name: "Луна" } }, "Стикер"],
  [{ content: "" }, "Сообщение"],
])("a pinned message with %j is shown as %j", (fields, preview) => {
  expect(pinnedPreview(aMessage(fields))).toBe(preview);
});

const image = { url: "/a.png", name: "a.png" };
const own = { author: { id: 1, username: "Я" } };
test.each([
  ["somebody else's, without rights", {}, {}, undefined, null],
  ["one's own, without rights", own, {}, undefined, null],
  ["somebody else's picture, without rights", {}, {}, image, "canSaveImage"],
  ["a voice message, without rights", { fileUrl: "/a?name=b.OGG" }, {}, undefined, "canSetSpeed"],
  ["somebody else's", {}, { canSendMessages: true }, undefined, "canReply canReact"],
  ["one's own", own, { canSendMessages: true }, undefined, "canReply canChange canReact"],
  [
    "any, for a moderator who may not write",
    {},
    { canManageMessages: true },
    undefined,
    "canChange",
  ],
])("the menu of a message: %s", (_, fields, rights, picture, offered) => {
  const entries = messageMenuEntries(
    { message: aMessage(fields), image: picture },
    { canSendMessages: false, canManageMessages: false, userId: 1, ...rights },
  );
  const names = entries && Object.entries(entries).flatMap(([name, is]) => (is ? name : []));
  expect(names?.join(" ") ?? null).toBe(offered);
});

test("a message keeps its row until it begins its author's group, or no longer does", () => {
  const [first, second, third] = [1, 2, 3].map((id) => aMessage({ id }));
  const notice = aMessage({ id: 4, system: true });
  const before = timelineRows([second!, third!, notice], true);
  expect(before.map((row) => [row.id, row.type, "isFirst" in row && row.isFirst])).toEqual([
    ["loading", "loading", false],
    [2, "message", true],
    [3, "message", false],
    [4, "system", true],
  ]);
  const after = timelineRows([first!, second!, third!, notice], false);
  expect(after.map((row) => before.includes(row))).toEqual([false, false, true, true]);
});

test("one header stands over an author's run; a notice of the service stands alone and ends it", () => {
  const [mine, later, again] = [1, 2, 5].map((id) => aMessage({ id }));
  const notice = aMessage({ id: 3, system: true });
  const other = aMessage({ id: 4, author: { id: 8, username: "" } });
  const list = [mine!, later!, notice, again!, other];
  const groups = groupMessagesByAuthor(list, ({ author }) => author.id);
  // A group takes its id from its first message: 1 and 2 share grp-1. Message 5 has the same
  // author but opens grp-5, because the notice stands between them.
  expect(groups).toEqual([
    { id: "grp-1", system: false, authorId: 7, items: [mine, later] },
    { id: "sys-3", system: true, authorId: null, items: [notice] },
    { id: "grp-5", system: false, authorId: 7, items: [again] },
    { id: "grp-4", system: false, authorId: 8, items: [other] },
  ]);
});
