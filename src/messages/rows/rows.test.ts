/*
 * Tests what the rows are made of without rendering them: pinned previews, menu entries, and how
 * timelineRows and groupMessagesByAuthor arrange messages. The menu and overlay tests run on a
 * real chat from createChat, over a gateway and service made for tests, with single looks
 * replaced. The timeline tests give messages in order of time and compare ids, flags or the
 * identity of rows.
 */
import { expect, test } from "vitest";
import { createStore } from "zustand";
import { fakeService } from "../../core/api/fakeService.testing";
import { aGateway } from "../../core/gateway/aGateway.testing";
import { aChatKind } from "../aChatKind.testing";
import { aMessage } from "../aMessage.testing";
import type { ChatKind, MessageRights, ShownFile, TimelineLine } from "../chatKind";
import { createChat } from "../createChat";
import { createOutbox } from "../outbox/outboxStore";
import { messageMenuEntries } from "./messageMenuEntries";
import { pinnedPreview } from "./pinnedPreview";
import { groupMessagesByAuthor, timelineRows } from "./timelineRows";

test.each([
  [{ title: "Поход", content: "Сбор в девять" }, "Поход"],
  [{ content: " Сбор в девять " }, "Сбор в девять"],
  [{ content: " ", fileUrl: "/a.png" }, "Вложение"],
  [{ content: "", sticker: { id: 1, name: "Луна" } }, "Стикер"],
  [{ content: "" }, "Сообщение"],
])("a pinned message with %j is shown as %j", (fields, preview) => {
  // The flag takes the place of asking the kind for its files, as the panel does. A lone space
  // with a file is therefore an attachment, and not an empty message.
  expect(pinnedPreview(aMessage(fields), "fileUrl" in fields)).toBe(preview);
});

const image = { url: "/a.png", name: "a.png" };
const sound: ShownFile = { key: "1", kind: "audio", url: "/b.ogg", name: "b.ogg" };
/**
 * A base without any right, so that each case names just the ones it grants.
 */
const none = { canReply: false, canPin: false, canEdit: false, canDelete: false, canReact: false };
test.each<[string, Partial<MessageRights>, object, string]>([
  ["without rights", {}, {}, ""],
  ["a picture, without rights", {}, { image }, "Сохранить изображение"],
  ["a voice message, without rights", {}, { files: [sound] }, "Скорость воспроизведения"],
  ["to be answered", { canReply: true, canReact: true }, {}, "Ответить, 😀"],
  ["to be pinned", { canPin: true }, {}, "Закрепить"],
  ["to be unpinned", { canPin: true }, { pinnedAt: "2026-05-01T12:00:00Z" }, "Открепить"],
  ["to be changed", { canEdit: true, canDelete: true }, {}, "Редактировать, Удалить"],
  ["deleted", { canReply: true }, { deletedAt: "2026-05-01T12:00:00Z" }, ""],
])(
  "the menu of a message: %s",
  (_, rights, { files = [], image: picture, ...fields }: Subject, offered) => {
    // The case's rights and files are returned for whatever message is asked about, so the menu
    // depends on them and not on the plain kind's rules.
    const chat = aChat({ menuOf: () => ({ ...none, ...rights }), filesOf: () => files });
    const entries = messageMenuEntries({ message: aMessage(fields), image: picture }, chat);
    // The row of reactions has no label of its own; its first emoji stands for it in the joined
    // string.
    const labels = entries.map((entry) => ("row" in entry ? entry.row[0] : entry));
    expect(labels.map((entry) => entry && "label" in entry && entry.label).join(", ")).toBe(
      offered,
    );
  },
);

interface Subject {
  files?: ShownFile[];
  image?: typeof image;
}

/**
 * The given looks are laid over those of the plain test kind, and the rest stay as they are.
 * Nobody is signed in, as far as the session goes.
 */
function aChat(looks: Partial<ChatKind["looks"]>) {
  const { gateway } = aGateway();
  const session = createStore(() => ({ user: null }));
  const plain = aChatKind(gateway);
  const kind = { ...plain, looks: { ...plain.looks, ...looks } };
  return createChat({ kind, gateway, session, outbox: createOutbox({ gateway, userId: 1 }) });
}

test("a picture and a sticker pack that were opened lie over no other place", async () => {
  fakeService({ "GET /stickers/packs/preview/tea": { id: 1, name: "Чайные", stickers: [] } });
  const chat = aChat({});
  chat.overlays.getState().openLightbox("/a.png", "a.png");
  await chat.stickerPack.getState().open("tea");
  const shown = () => [chat.overlays.getState().lightbox, chat.stickerPack.getState().pack];
  // Makes sure that both were open first; otherwise the check after leaving would pass without
  // anything having been closed.
  expect(shown()).not.toContain(null);
  // Opening no place at all has to close both, just as going to another one would.
  chat.open(null);
  expect(shown()).toEqual([null, null]);
});

test("a message keeps its row until it begins its author's group, or no longer does", () => {
  const [first, second, third] = [1, 2, 3].map((id) => aMessage({ id }));
  const notice = aMessage({ id: 4, system: true });
  const before = timelineRows({ messages: [second!, third!, notice], isLoadingMore: true });
  // The loading row has no isFirst, hence the check with "in", which reports it as false.
  expect(before.map((row) => [row.id, row.type, "isFirst" in row && row.isFirst])).toEqual([
    ["loading", "loading", false],
    [2, "message", true],
    [3, "message", false],
    [4, "system", true],
  ]);
  const after = timelineRows({ messages: [first!, second!, third!, notice] });
  // Compares by identity, not by content. Message 2 gets a new row since message 1 now opens the
  // run; message 3 and the notice must keep the very same objects, or memoized rows would render
  // for nothing.
  expect(after.map((row) => before.includes(row))).toEqual([false, false, true, true]);
});

test("one header stands over an author's run; a notice of the service stands alone and ends it", () => {
  const [mine, later, again] = [1, 2, 5].map((id) => aMessage({ id }));
  const notice = aMessage({ id: 3, system: true });
  const other = aMessage({ id: 4, author: { id: 8, username: "" } });
  const list = [mine!, later!, notice, again!, other];
  // The author's run of 1 and 2 ends at the notice, so 5 opens a second group under the same
  // author id. The other author's group follows even though his name is empty: the id is what
  // counts.
  const groups = groupMessagesByAuthor(list);
  expect(groups).toEqual([
    { id: "grp-1", system: false, authorId: 7, items: [mine, later] },
    { id: "sys-3", system: true, authorId: null, items: [notice] },
    { id: "grp-5", system: false, authorId: 7, items: [again] },
    { id: "grp-4", system: false, authorId: 8, items: [other] },
  ]);
});

const MINUTE_MS = 60_000;
const at = (minute: number): string =>
  new Date(1_700_000_000_000 + minute * MINUTE_MS).toISOString();

test("a run ends at a long pause, measured from message to message", () => {
  // The index serves as id. The pauses are 5, 7 and 8 minutes.
  const messages = [0, 5, 12, 20].map((minute, id) => aMessage({ id, createdAt: at(minute) }));
  const firstIds = (groupBreakMs?: number) =>
    timelineRows({ messages, groupBreakMs }).flatMap((row) =>
      row.type === "message" && row.isFirst ? row.id : [],
    );
  // A pause of exactly 7 minutes does not end the run, one of 8 does, so message 3 begins anew.
  // Message 2 stays in the run though it is 12 minutes after the first, because the pause counts
  // from the message before.
  expect(firstIds(7 * MINUTE_MS)).toEqual([0, 3]);
  // Without a limit no pause ends a run.
  expect(firstIds()).toEqual([0]);
});

test("lines stand at their time, end a run, and wait for messages as old as they", () => {
  const messages = [10, 20, 30].map((minute, id) => aMessage({ id, createdAt: at(minute) }));
  // Given out of order on purpose: the rows have to be sorted by time, whatever order the lines
  // come in.
  const lines = [20, 5].map((minute): TimelineLine => ({
    id: `звонок ${minute}`,
    system: true,
    createdAt: at(minute),
    content: "",
  }));
  // While older messages are still to be loaded, the line of minute 5 is held back, being older
  // than the oldest message, of minute 10. The line of minute 20 comes after the message of the
  // same minute.
  const rows = timelineRows({ messages, lines, hasMore: true });
  expect(rows.map(({ id }) => id)).toEqual([0, 1, "звонок 20", 2]);
  // The line in between has ended the run, so the same author's next message shows its header
  // again.
  expect(rows.at(-1)).toMatchObject({ isFirst: true });
  // With nothing older left to load, the early line may stand at the very top.
  expect(timelineRows({ messages, lines })[0]?.id).toBe("звонок 5");
});
