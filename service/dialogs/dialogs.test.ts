/*
 * Runs the dialog endpoints and the live "dm.*" events against a service, as several people at
 * once. A test opens a dialog over HTTP, lets people into its room with `join`, emits events, and
 * then checks both what each connection heard and what each person reads over HTTP. Where
 * something must not happen, the test waits for `settled()` before it looks, since an event that
 * is merely late would otherwise pass for one that was refused. Most talks are of two; `aGroup`
 * sets up the groups.
 */
import { describe, expect, test } from "vitest";
import type { CursorPage, Dialog, DmAttachment, DmMessage } from "../../src/core/records";
import { type Client, type Connection } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

/**
 * One person with both ways in: requests over HTTP, and a connection that keeps what it has
 * received.
 */
type Live = Client & { live: Connection };

/**
 * Promise.all keeps the order of the names, so callers can take the people apart by position.
 * Their casts to tuples restore the length that an array type doesn't carry.
 */
async function people(...names: string[]): Promise<Live[]> {
  return Promise.all(
    names.map(async (name) => {
      const client = await running.person(name);
      return { ...client, live: await client.connect() };
    }),
  );
}

/**
 * Rooms are entered one by one, each settled before the next. Events named `dm:<id>:...` mostly go
 * to the room alone, so whoever skips this hears none of the messages, though "dm.notify" still
 * reaches him.
 */
async function join(dialogId: number, ...clients: Live[]): Promise<void> {
  for (const { live } of clients) {
    live.emit("dm.join", { dialogId });
    await live.settled();
  }
}

/** Sends a text and gives the message as its author hears it. */
function send(from: Live, dialogId: number, content: string, more = {}): Promise<DmMessage> {
  // `more` is spread last, so its `attachmentIds` replace the empty list.
  from.live.emit("dm.send", { dialogId, content, attachmentIds: [], ...more });
  // The author has to be in the room, or this waits in vain. The content must also come back
  // unchanged: "dm.send" trims it, so a text with spaces around it would not match.
  return from.live.next<DmMessage>(
    `dm:${dialogId}:message`,
    (dm: DmMessage) => dm.content === content,
  );
}

/**
 * What this one person sees, since the endpoint leaves out messages he has deleted or cleared for
 * himself. Two people may rightly get different lists for the same dialog.
 */
const texts = async (client: Client, dialogId: number): Promise<string[]> =>
  (await client.get<CursorPage<DmMessage>>(`/dm/${dialogId}`)).items.map((dm) => dm.content);

describe("a talk of two", () => {
  test("nobody finds one among his that somebody else has opened and not used", async () => {
    const [anna, boris] = (await people("Анна", "Борис")) as [Live, Live];
    const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
    // Goes through the paged list, where a talk not yet used is kept from the one who didn't open
    // it.
    const listed = async (client: Client) =>
      (await client.get<CursorPage<Dialog>>("/dm")).items.map((dialog) => dialog.id);
    expect([await listed(anna), await listed(boris)]).toEqual([[id], []]);
    // Opening the same pair from the other side makes no second dialog, but gives the first a
    // `lastMessageAt`, and from then on both list it.
    await boris.post(`/dm/dialog/${anna.id}`);
    expect([await listed(anna), await listed(boris)]).toEqual([[id], [id]]);

    const [vera] = (await people("Вера")) as [Live];
    const other = await anna.post<Dialog>(`/dm/dialog/${vera.id}`);
    // A call counts as use just as a message does: Vera has opened nothing and still finds the
    // dialog. Her hearing the invitation shows that it was handled before she asks for the list.
    anna.live.emit("dm.voice.invite", { dialogId: other.id, callType: "audio", callId: "1" });
    await vera.live.next("dm.voice.invite");
    expect(await listed(vera)).toEqual([other.id]);
  });

  test("there is one dialog for both, which neither leaves, closed to all others", async () => {
    const [anna, boris, vera] = (await people("Анна", "Борис", "Вера")) as [Live, Live, Live];
    const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
    // The order of the two people doesn't matter when the pair is looked up, so Boris gets the id
    // that Anna got.
    expect(await boris.post(`/dm/dialog/${anna.id}`)).toMatchObject({ id, isGroup: false });
    await join(id, anna, boris);
    await send(anna, id, "Привет");
    // This is sent to the user rather than to the room, and brings a preview in place of the whole
    // message.
    expect(await boris.live.next("dm.notify")).toMatchObject({
      dialogId: id,
      fromUser: { id: anna.id },
      preview: "Привет",
    });

    // An outsider tries to listen and to write. Anna's next message is sent only after both
    // attempts are settled, so that Vera would hear it had she got into the room.
    vera.live.emit("dm.join", { dialogId: id });
    vera.live.emit("dm.send", { dialogId: id, content: "И я", attachmentIds: [] });
    await vera.live.settled();
    await send(anna, id, "Только тебе");
    // The prefix has no dot or colon, so it catches "dm.notify" as well as `dm:<id>:message`.
    expect(vera.live.received.filter(({ event }) => event.startsWith("dm"))).toEqual([]);
    // The answer is 404 rather than 403, which would tell an outsider that such a dialog exists.
    for (const path of [`/dm/${id}`, `/dm/${id}/pins`, `/dm/dialog/${id}`]) {
      await expect(vera.get(path)).rejects.toMatchObject({ status: 404 });
    }
    // Leaving is for groups. Boris is refused and goes on reading both messages.
    boris.live.emit("dm.dialog.leave", { dialogId: id });
    await boris.live.settled();
    expect(await texts(boris, id)).toEqual(["Привет", "Только тебе"]);
  });

  test("a message goes for one or for both, and only its author decides for both", async () => {
    const [anna, boris] = (await people("Анна", "Борис")) as [Live, Live];
    const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
    await join(id, anna, boris);
    const first = await send(anna, id, "Раз");
    const second = await send(anna, id, "Два");
    // Only the third of these is granted: Boris wrote neither message, but may hide either from
    // himself. They leave in this order over one connection, so the hide he hears also stands for
    // the two before it having been dealt with.
    boris.live.emit("dm.delete", { messageId: first.id, scope: "all" });
    boris.live.emit("dm.edit", { messageId: first.id, content: "Подделка" });
    boris.live.emit("dm.delete", { messageId: second.id, scope: "self" });
    expect(await boris.live.next(`dm:${id}:message.hide`)).toEqual({
      messageId: second.id,
      dialogId: id,
    });
    // The untouched "Раз" in both lists shows that neither the deletion for all nor the edit took
    // effect.
    expect([await texts(anna, id), await texts(boris, id)]).toEqual([["Раз", "Два"], ["Раз"]]);

    anna.live.emit("dm.delete", { messageId: first.id, scope: "all" });
    expect(await boris.live.next(`dm:${id}:message.delete`)).toMatchObject({
      id: first.id,
      deletedAt: expect.any(String),
    });
    // Clearing for herself moves Anna's `clearedTo` up to her latest visible message, here "Два".
    // "Три" comes after it with a higher id and so stays visible.
    anna.live.emit("dm.clear", { dialogId: id, scope: "self" });
    await anna.live.next(`dm:${id}:clear`);
    await send(anna, id, "Три");
    // The lists are equal for different reasons: "Раз" is gone for both, while "Два" is cleared
    // for Anna and deleted for himself by Boris.
    expect([await texts(anna, id), await texts(boris, id)]).toEqual([["Три"], ["Три"]]);
  });

  test("what one has deleted or cleared for himself is pinned for the others alone", async () => {
    const [anna, boris] = (await people("Анна", "Борис")) as [Live, Live];
    const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
    await join(id, anna, boris);
    const deleted = await send(anna, id, "Раз");
    // The two ways to hide a message are kept apart in the rows: this one puts Boris into the
    // message's `hiddenFrom`, the clearing below raises his `clearedTo`. Each has to be respected
    // when pins are told.
    boris.live.emit("dm.delete", { messageId: deleted.id, scope: "self" });
    await boris.live.settled();
    const cleared = await send(anna, id, "Два");
    boris.live.emit("dm.clear", { dialogId: id, scope: "self" });
    await boris.live.settled();
    // An edit is checked along with the pin because it carries the whole record, `pinnedAt`
    // included, and could bring the pin back to Boris by that way.
    for (const { id: messageId } of [deleted, cleared]) {
      anna.live.emit("dm.pin", { messageId, pinned: true });
      anna.live.emit("dm.edit", { messageId, content: "Снова" });
      for (const event of ["pin", "edit"]) {
        const pinOf = async ({ live }: Live) =>
          (await live.next<DmMessage>(`dm:${id}:message.${event}`)).pinnedAt;
        // Both hear the same event, each with a copy of his own: Anna's has the time of the pin,
        // Boris's has null.
        expect([await pinOf(anna), await pinOf(boris)]).toEqual([expect.any(String), null]);
      }
    }
    expect(await boris.get(`/dm/${id}/pins`)).toEqual([]);
  });

  test("unread messages end with a reading, which the other side sees", async () => {
    const [anna, boris] = (await people("Анна", "Борис")) as [Live, Live];
    const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
    // Boris stays out of the room on purpose: a message has to count as unread, and his reading
    // has to reach his other tab, without it.
    await join(id, anna);
    await send(anna, id, "Раз");
    expect(await boris.get("/dm/unread")).toEqual([{ dialogId: id, unreadCount: 1 }]);
    const otherTab = await boris.connect();
    boris.live.emit("dm.read", { dialogId: id });
    expect(await otherTab.next(`dm:${id}:read`)).toMatchObject({ userId: boris.id });
    // Anna hears of it through the room. The time is kept to compare with what the endpoint gives
    // below.
    const { lastReadAt } = await anna.live.next<{ lastReadAt: string }>(`dm:${id}:read`);
    // A dialog that has been read stays in the list with 0 rather than dropping out.
    expect(await boris.get("/dm/unread")).toEqual([{ dialogId: id, unreadCount: 0 }]);
    // Exactly one reader is expected: sending a message doesn't mark the dialog as read for Anna.
    expect(await anna.get(`/dm/dialog/${id}/read`)).toEqual([
      { user: { id: boris.id }, lastReadAt },
    ]);
  });

  test("who is blocked can't write, react or pin, nor wipe away what he wrote", async () => {
    const [anna, boris] = (await people("Анна", "Борис")) as [Live, Live];
    const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
    await join(id, anna, boris);
    // Written before the block, so that there is something of his own that he could edit, pin or
    // delete.
    const { id: messageId } = await send(boris, id, "Раз");
    await anna.post(`/friends/block/${boris.id}`);
    // Seven attempts, each of which would be granted in this talk without the block: the message
    // is his own, and either side may clear a talk of two.
    boris.live.emit("dm.typing", { dialogId: id, isTyping: true });
    boris.live.emit("dm.send", { dialogId: id, content: "Эй", attachmentIds: [] });
    boris.live.emit("dm.edit", { messageId, content: "Эй" });
    boris.live.emit("dm.react", { messageId, emoji: "😈" });
    boris.live.emit("dm.pin", { messageId, pinned: true });
    boris.live.emit("dm.delete", { messageId, scope: "all" });
    boris.live.emit("dm.clear", { dialogId: id, scope: "all" });
    await boris.live.settled();
    await anna.live.settled();
    const told = anna.live.received.map(({ event }) => event);
    // The list is exact: `voice.users` answered her joining and the message came before the block,
    // so none of the seven reached her.
    expect(told.filter((event) => event.startsWith(`dm:${id}:`))).toEqual([
      `dm:${id}:voice.users`,
      `dm:${id}:message`,
    ]);
    expect(await texts(anna, id)).toEqual(["Раз"]);
  });

  test("files are sent once, by who uploaded them, and stay within the dialog", async () => {
    const [anna, boris, vera] = (await people("Анна", "Борис", "Вера")) as [Live, Live, Live];
    const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
    await join(id, anna, boris);
    // The eight characters of "<script>" are one byte each, hence the size of 8 below.
    const page = new File(["<script>"], "план.html", { type: "text/html" });
    const file = await anna.upload<DmAttachment>(`/dm/${id}/attachments`, page);
    expect(file).toMatchObject({ originalName: "план.html", category: "file", size: 8 });
    const read = (by: Live) => by.fetch(`/api/dm/attachments/${file.id}`);
    // Until it is sent, a file is there for its uploader alone, even within the dialog.
    expect([(await read(anna)).status, (await read(boris)).status]).toEqual([200, 404]);
    const attachmentIds = [file.id];
    // Boris names a file that isn't his. The message goes without it instead of being refused.
    expect(await send(boris, id, "Чужое", { attachmentIds })).toMatchObject({ attachments: [] });
    expect(await send(anna, id, "План", { attachmentIds })).toMatchObject({ attachments: [file] });
    // The file already belongs to "План", so it isn't attached a second time; the words still go.
    expect(await send(anna, id, "Ещё раз", { attachmentIds })).toMatchObject({ attachments: [] });
    // With no words and no file left to send, nothing remains of the message and it is refused, as
    // the three texts below show.
    anna.live.emit("dm.send", { dialogId: id, content: "", attachmentIds });
    await anna.live.settled();
    expect(await texts(anna, id)).toEqual(["Чужое", "План", "Ещё раз"]);

    // Having been sent, the file opens for Boris too. It is served as an attachment, so a browser
    // downloads the HTML page instead of running it.
    const answer = await read(boris);
    expect(answer.headers.get("content-disposition")).toMatch(/^attachment/);
    expect((await read(vera)).status).toBe(404);
  });
});

test("any number of files goes in the order of the sender, with the words in any case", async () => {
  const [anna, boris] = (await people("Анна", "Борис")) as [Live, Live];
  const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  await join(id, anna);
  // The uploads run side by side and may be stored in any order. The array keeps the order of the
  // names all the same, and that is the order expected in the message.
  const files = await Promise.all(
    Array.from({ length: 60 }, (_, place) =>
      anna.upload<DmAttachment>(`/dm/${id}/attachments`, new File(["."], `${place}.txt`)),
    ),
  );
  // An id with no file behind it comes first: it must drop out without taking the words or the
  // other files along, and without shifting their order.
  const attachmentIds = [999_999, ...files.map((file) => file.id)];
  // Arrays are compared by length and position, so this also proves that all 60 arrived.
  expect(await send(anna, id, "Всё сразу", { attachmentIds })).toMatchObject({
    attachments: files.map(({ originalName }) => ({ originalName })),
  });
});

describe("a group", () => {
  // Anna founds the group and owns it. Gleb is no participant and isn't in the room, which leaves
  // him free to be invited. `participantIds` leaves out Anna, as the founder needn't name herself.
  async function aGroup() {
    const [anna, boris, vera, gleb] = (await people("Анна", "Борис", "Вера", "Глеб")) as [
      Live,
      Live,
      Live,
      Live,
    ];
    const participantIds = [boris.id, vera.id];
    const group = await anna.post<Dialog>("/dm/group-dialog", { participantIds });
    await join(group.id, anna, boris, vera);
    return { anna, boris, vera, gleb, group, participantIds };
  }

  test("the same people get the same group unless they want another", async () => {
    const { anna, boris, vera, group, participantIds } = await aGroup();
    expect(await boris.live.next("dm.dialogs.refresh")).toEqual({
      dialogId: group.id,
      reason: "group-created",
    });
    // Boris names the other two in another order. With himself added these are the same three
    // people, so he gets the existing group.
    const again = { participantIds: [vera.id, anna.id] };
    expect(await boris.post("/dm/group-dialog", again)).toMatchObject({ id: group.id });
    const fresh = { participantIds, forceNew: true };
    expect(await anna.post("/dm/group-dialog", fresh)).not.toMatchObject({ id: group.id });
  });

  test("nobody is drawn into one by whom he has blocked", async () => {
    const { anna, gleb, group } = await aGroup();
    // The block is set by the one who would be invited, and it holds for a new group as well as
    // for an existing one.
    await gleb.post(`/friends/block/${anna.id}`);
    const participantIds = [gleb.id];
    for (const path of ["/dm/group-dialog", `/dm/dialog/${group.id}/participants`]) {
      await expect(anna.post(path, { participantIds })).rejects.toMatchObject({ status: 403 });
    }
  });

  test("its owner decides what the others may do", async () => {
    const { anna, boris, gleb, group } = await aGroup();
    const path = `/dm/dialog/${group.id}`;
    // A function, because the same invitation is tried twice: refused now, granted once Anna has
    // allowed it.
    const invite = () => boris.post(`${path}/participants`, { participantIds: [gleb.id] });
    await send(anna, group.id, "Когда выходим?");
    await expect(invite()).rejects.toMatchObject({ status: 403 });
    await expect(boris.patch(path, { name: "Моя" })).rejects.toMatchObject({ status: 403 });
    await anna.patch(path, {
      name: "Наша",
      allowInvitesByParticipants: true,
      allowRenameByParticipants: true,
    });
    // Her other tabs hear of it as everybody does.
    const news = { dialogId: group.id, reason: "updated" };
    for (const { live } of [anna, boris]) {
      // Boris has also had a "group-created" refresh, which has to be skipped.
      const isRenamed = ({ reason }: typeof news) => reason === "updated";
      expect(await live.next("dm.dialogs.refresh", isRenamed)).toEqual(news);
    }
    await invite();
    expect(await anna.live.next(`dm:${group.id}:participant.added`)).toMatchObject({
      dialogId: group.id,
      participants: [{ id: gleb.id }],
      actorUserId: boris.id,
      actorUserName: "Борис",
    });
    expect(await boris.patch(path, { name: "Общая" })).toMatchObject({ name: "Общая" });
    // Being allowed to rename doesn't open the other settings to him.
    await expect(boris.patch(path, { allowClearForAll: true })).rejects.toMatchObject({
      status: 403,
    });
    expect(await gleb.get("/dm/unread"), "the past is no news").toMatchObject([{ unreadCount: 0 }]);
    // Nor does being allowed to invite let him remove anybody, not even the one he brought in.
    await expect(boris.delete(`${path}/participants/${gleb.id}`)).rejects.toMatchObject({
      status: 403,
    });
  });

  test("who is removed hears nothing more; an owner who goes hands it on", async () => {
    const { anna, boris, vera, group } = await aGroup();
    await anna.delete(`/dm/dialog/${group.id}/participants/${vera.id}`);
    expect(await vera.live.next("dm.dialog.removed")).toEqual({ dialogId: group.id });
    expect(await boris.live.next(`dm:${group.id}:participant.left`)).toMatchObject({
      userId: vera.id,
      userName: "Вера",
      kicked: true,
    });
    // Vera entered the room in `aGroup` and hasn't left it herself, so her silence shows that the
    // removal took her out of it.
    await send(anna, group.id, "Без Веры");
    await vera.live.settled();
    expect(vera.live.received.map(({ event }) => event)).not.toContain(`dm:${group.id}:message`);

    anna.live.emit("dm.dialog.leave", { dialogId: group.id });
    await anna.live.next("dm.dialog.removed");
    // With Vera removed and Anna gone, Boris is the only one left and the group is his.
    expect(await boris.get(`/dm/dialog/${group.id}`)).toMatchObject({
      owner: { id: boris.id },
      participants: [{ id: boris.id }],
    });
  });
});

test("dialogs are listed from the latest message down", async () => {
  // Messages of one millisecond have no order.
  let now = Date.now();
  // Each reading of the clock is a millisecond later than the one before, so no two messages share
  // a time.
  running.service.now = () => (now += 1);
  const [anna, ...others] = (await people("Анна", "Борис", "Вера", "Глеб")) as [Live, ...Live[]];
  const ids: number[] = [];
  for (const other of others) {
    const { id } = await anna.post<Dialog>(`/dm/dialog/${other.id}`);
    await join(id, anna);
    await send(anna, id, "Привет");
    ids.push(id);
  }
  // The first dialog moves to the top, which makes the order first, third, second.
  await send(anna, ids[0]!, "Ты первый");
  const first = await anna.get<CursorPage<Dialog>>("/dm?limit=2");
  expect(first.items.map((dialog) => dialog.id)).toEqual([ids[0], ids[2]]);
  // The cursor is the third dialog, the last of the page before. One dialog follows it, so the
  // list ends here.
  expect(await anna.get(`/dm?limit=2&beforeId=${first.nextCursor}`)).toMatchObject({
    items: [{ id: ids[1] }],
    hasMore: false,
    nextCursor: null,
  });
});
