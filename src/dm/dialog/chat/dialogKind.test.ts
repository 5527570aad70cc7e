/*
 * Checks the parts of createDialogKind that decide something: when an announced message counts as
 * shown, what is sent with files, how a file is drawn, and whose messages can be edited. The kind
 * is built anew for each test over a connected fake gateway, with user 1 signed in and stubs for
 * the remaining dependencies.
 */
import { beforeEach, expect, test } from "vitest";
import { aGateway } from "../../../core/gateway/aGateway.testing";
import type { AuthUser, DmAttachment, DmMessage } from "../../../core/records";
import { createDialogKind } from "./dialogKind";

let world: ReturnType<typeof aGateway>;
let kind: ReturnType<typeof createDialogKind>;
beforeEach(() => {
  world = aGateway();
  world.connect();
  kind = createDialogKind({
    gateway: world.gateway,
    rooms: { getState: () => ({ hold: () => () => {} }) },
    session: { getState: () => ({ user: { id: 1 } as AuthUser }) },
    notices: {
      getState: () => ({ markDialogRead() {}, tellDialogRead() {} }),
    },
    onRefused: () => {},
    askToDelete: () => {},
  });
});

/**
 * A message of user 2, so by default it is not the signed-in user's own.
 */
const aDm = (fields: Partial<DmMessage> = {}): DmMessage => ({
  id: 1,
  dialogId: 5,
  user: { id: 2, username: "Борис" },
  content: "Привет",
  createdAt: "2026-05-01T12:00:00.000Z",
  reactions: [],
  attachments: [],
  ...fields,
});

test("an announced message is missing until the list reaches its time", () => {
  // The comparison is by time and not by id. A message one millisecond older than the notice
  // doesn't cover it, while one of the very same time does.
  const { isShown } = kind.room.notice;
  const notice = { dialogId: 5, createdAt: "2026-05-01T12:00:00.000Z" };
  expect(isShown(notice, [])).toBe(false);
  expect(isShown(notice, [aDm({ createdAt: "2026-05-01T11:59:59.999Z" })])).toBe(false);
  expect(isShown(notice, [aDm()])).toBe(true);
});

test("all files go by their ids", () => {
  // Keys are strings in the chat, and the event must carry them as the numbers 3 and 4. stickerId
  // is undefined here, which toEqual doesn't count as a difference.
  const files = [3, 4].map((id) => ({ key: String(id), name: "" }));
  kind.send.message(5, { content: "", files, replyToId: 9 });
  expect(world.sent).toEqual([
    ["dm.send", { dialogId: 5, content: "", attachmentIds: [3, 4], replyToId: 9 }],
  ]);
});

// Each row overrides the plain file below. A sound is recognised first, so "голос.OGG" is audio
// even in the category of images. An empty mimeType lets the next field speak. A name ending in
// .png is not enough to make a picture.
test.each<[Partial<DmAttachment>, string]>([
  [{ category: "image", originalName: "голос.OGG" }, "audio"],
  [{ category: "audio" }, "audio"],
  [{ mimeType: "", mimetype: "Audio/x" }, "audio"],
  [{ mimeType: "", type: "image/png" }, "image"],
  [{ category: "image" }, "image"],
  [{ originalName: "вид.png" }, "file"],
])("a file with %j is drawn as %s", (fields, shownAs) => {
  const file: DmAttachment = {
    id: 3,
    originalName: "a",
    mimeType: "application/x",
    category: "file",
    size: 1,
  };
  const shown = kind.looks.filesOf(aDm({ attachments: [{ ...file, ...fields }] }));
  expect(shown).toMatchObject([{ kind: shownAs, url: "/dm/attachments/3" }]);
});

// U+202E makes the text after it run from right to left, so this name would look as if it ended in
// "exe.png". The mark must be gone from the shown name, and the kind must stay "file".
test("a program can't pose as a picture by marks that turn its name around", () => {
  const file = {
    id: 3,
    originalName: "фото\u202Egnp.exe",
    category: "file",
    size: 1,
  } as DmAttachment;
  const [shown] = kind.looks.filesOf(aDm({ attachments: [file] }));
  expect(shown).toMatchObject({ kind: "file", name: "фотоgnp.exe" });
});

// The first message is by user 2 and the second by user 1, who is signed in.
test("only one's own words can be edited", () => {
  expect(kind.looks.menuOf(aDm()).canEdit).toBe(false);
  expect(kind.looks.menuOf(aDm({ user: { id: 1, username: "Я" } })).canEdit).toBe(true);
});
