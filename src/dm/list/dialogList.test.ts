/*
 * Drives the dialog list against a fake service, a fake gateway and a clock that the tests move by
 * hand. Before each test a new list starts to read two pages, dialogs 1 and 2, then 3 and 4. The
 * tests swap the service's answers or hold one back, send gateway events, let the work settle, and
 * then look at the order of ids and the requests made. Checking the requests also empties their
 * record, so that each check sees just what was asked since the one before.
 */
import { beforeEach, expect, test } from "vitest";
import { aClock, settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import { emptyRequestCaches } from "../../core/api/requestCaches";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { Dialog, Id } from "../../core/records";
import { aDialog } from "./aDialog.testing";
import { createDialogList } from "./createDialogList";

const FIRST = "GET /dm?limit=50";
/**
 * The cursor is the id of the last dialog on the first page, here 2. A test whose first page ends
 * with another dialog has to answer under another key.
 */
const SECOND = "GET /dm?limit=50&beforeId=2";

let service: FakeService;
let world: ReturnType<typeof aGateway>;
let list: ReturnType<typeof createDialogList>;
let time: ReturnType<typeof aClock>;
const held = new Set<Id>();

/**
 * The cursor is the last item's id if more follows: dialogs 1 and 2 give 2. Without more it is
 * null.
 */
const page = (items: Dialog[], hasMore = false) => ({
  items,
  hasMore,
  nextCursor: hasMore ? items.at(-1)?.id : null,
});
const ids = () => list.getState().dialogs.map(({ id }) => id);
const askedNow = () => service.asked.splice(0);

beforeEach(() => {
  emptyRequestCaches();
  held.clear();
  service = fakeService({
    [FIRST]: page([aDialog(1, 50), aDialog(2, 40)], true),
    [SECOND]: page([aDialog(3, 30), aDialog(4, 20)]),
  });
  world = aGateway();
  time = aClock();
  // A set has an id once, so a single release frees the room however often it was held.
  const hold = (id: Id) => {
    held.add(id);
    return () => held.delete(id);
  };
  list = createDialogList({
    gateway: world.gateway,
    rooms: { getState: () => ({ hold }) },
    clock: time.clock,
  });
  // Vitest calls the returned function after the test, which ends the following of the gateway.
  return list.getState().start();
});

/**
 * Waits for the reading that is already under way and starts none itself. It must come before a
 * test swaps answers that this first reading should not see.
 */
async function readAll(): Promise<void> {
  await settled(20);
  expect(askedNow()).toEqual([FIRST, SECOND]);
}

test("a group that was made before the gateway stood is listed with it", async () => {
  await readAll();
  service.answers[FIRST] = page([aDialog(5, 55), aDialog(1, 50)], false);
  // The clock is not moved here, so the first ask after connecting has to read at once and not
  // after the pacer's 1000 ms.
  world.connect();
  await settled(20);
  expect(ids()[0]).toBe(5);
});

test("messages move their dialogs up without a request", async () => {
  await readAll();
  world.receive("dm:3:message", { id: 9, createdAt: "2026-05-01T13:00:00.000Z" });
  // The same message is told twice, by its room and by the notice. The second time is no later
  // than the one held, so withMessage changes nothing; then 2 goes above 3 by its later minute.
  world.receive("dm.notify", { dialogId: 3, createdAt: "2026-05-01T13:00:00.000Z" });
  world.receive("dm.notify", { dialogId: 2, createdAt: "2026-05-01T13:01:00.000Z" });
  expect(ids()).toEqual([2, 3, 1, 4]);
  expect(askedNow()).toEqual([]);
  // A set keeps the order of insertion: a room that was let go and taken again as its dialog moved
  // would stand at the end.
  expect([...held]).toEqual([1, 2, 3, 4]);
});

test("a burst about unknown dialogs is read once", async () => {
  await readAll();
  service.answers[FIRST] = page([aDialog(5, 55), aDialog(1, 50)], true);
  // The first page now ends with dialog 1, so the next one is asked for from there.
  const SECOND_NOW = "GET /dm?limit=50&beforeId=1";
  service.answers[SECOND_NOW] = page([aDialog(2, 40), aDialog(3, 30), aDialog(4, 20)]);
  service.answers["GET /dm/dialog/5"] = aDialog(5, 55);
  for (let count = 0; count < 30; count += 1) {
    world.receive("dm.notify", { dialogId: 5, createdAt: "2026-05-01T12:55:00.000Z" });
    world.receive("dm.dialogs.refresh", { dialogId: 5, reason: "group-created" });
  }
  await time.passSettling(1000);
  // The first refresh reads both pages at once, and the other 29 share one reading when the period
  // is over. The 30 notices about dialog 5 cost a single request for its record.
  const twice = [FIRST, SECOND_NOW, FIRST, SECOND_NOW];
  expect(askedNow()).toEqual(["GET /dm/dialog/5", ...twice]);
  expect(ids()).toEqual([5, 1, 2, 3, 4]);
});

test("the open dialog has a record, however far down it stands, until it is gone", async () => {
  service.answers[SECOND] = page([]);
  await settled();
  const RECORD = "GET /dm/dialog/4";
  service.answers[RECORD] = aDialog(4, 20, { name: "Поход" });
  // Dialog 4 is on neither page now, so its record can only come from a request of its own.
  list.getState().open(4);
  await settled();
  expect(list.getState().dialogOf(4)?.name).toBe("Поход");

  service.answers[RECORD] = aDialog(4, 20, { name: "Поход в субботу" });
  // The reading that follows covers the open dialog too. No page names it, and withoutGone spares
  // it by keptId.
  world.receive("dm.dialogs.refresh", { dialogId: 4, reason: "updated" });
  await time.passSettling(1000);
  expect(list.getState().dialogOf(4)?.name).toBe("Поход в субботу");

  service.answers[RECORD] = refused(404, "Не найдено.");
  world.receive("dm.dialog.removed", { dialogId: 4 });
  // Checked without waiting: the event itself takes the dialog out and frees its room, before any
  // request is answered.
  expect([ids(), held.has(4)]).toEqual([[1, 2], false]);
  list.getState().open(null);
  list.getState().open(4);
  await settled();
  expect(list.getState().dialogOf(4)).toBeNull();
  expect(list.getState().opening.error).toBe("Не найдено.");
  list.getState().reload();
  expect(list.getState().opening, "until there is another answer").toEqual({
    busy: true,
    error: "Не найдено.",
  });
});

// In each case one dialog of the delayed page is removed and the other is pinned while the page is
// on its way.
test.each([
  ["the first page", FIRST, 1, 2],
  ["a later page", SECOND, 3, 4],
])("%s does not undo what happened on its way", async (_which, request, goneId, id) => {
  await readAll();
  const older = service.answers[request];
  // Stands in until the request is made, when the promise puts its own resolve here. Calling it
  // before that would answer nothing, hence the settling after the reload.
  let answer = (_page: unknown): void => {};
  service.answers[request] = () => new Promise((resolve) => (answer = resolve));
  list.getState().reload();
  await settled(20);
  const pinned = { preference: { pinnedAt: "2026-05-01", muted: false } };
  list.getState().put(aDialog(id, 20, pinned));
  world.receive("dm.dialog.removed", { dialogId: goneId });
  for (let count = 0; count < 30; count += 1) {
    world.receive("dm.notify", { dialogId: id, createdAt: "2026-05-01T13:00:00.000Z" });
  }
  // The page from before still names the removed dialog and knows no pin. Neither may come back
  // into the list from it.
  answer(older);
  await settled(20);
  expect(list.getState().dialogs[0]).toMatchObject({ id, ...pinned });
  expect(ids()).not.toContain(goneId);
  expect(askedNow(), "messages begin no reading").toEqual([FIRST, SECOND]);
});

// Dialog 5 was not held when the reading began, so its absence from the pages does not mean that
// it has gone. Its time, later than that of dialog 1, keeps it on top.
test("a new dialog that a message has brought outlives a page from before it", async () => {
  await readAll();
  const older = service.answers[FIRST];
  let answer = (_page: unknown): void => {};
  service.answers[FIRST] = () => new Promise((resolve) => (answer = resolve));
  list.getState().reload();
  service.answers["GET /dm/dialog/5"] = aDialog(5, 55);
  world.receive("dm.notify", { dialogId: 5, createdAt: "2026-05-01T12:55:00.000Z" });
  await settled(20);
  answer(older);
  await settled(20);
  expect(ids()).toEqual([5, 1, 2, 3, 4]);
});

// Dialog 3 is on no page of this reading. It stays because withMessage has made a new object of
// its record, and withoutGone removes only the very objects that were held before. For dialog 2
// the page gives the name, while the later time of the held record remains.
test("messages that come while the first page is on its way lead it, and hide nothing that it tells", async () => {
  await readAll();
  let answer = (_page: unknown): void => {};
  service.answers[FIRST] = () => new Promise((resolve) => (answer = resolve));
  service.answers[SECOND] = page([aDialog(4, 20)]);
  list.getState().reload();
  await settled();
  world.receive("dm.notify", { dialogId: 3, createdAt: "2026-05-01T13:00:00.000Z" });
  world.receive("dm.notify", { dialogId: 2, createdAt: "2026-05-01T13:01:00.000Z" });
  answer(page([aDialog(1, 50), aDialog(2, 40, { name: "Поход" })], true));
  await settled(20);
  expect(ids(), "one of them from further down").toEqual([2, 3, 1, 4]);
  expect(list.getState().dialogOf(2)?.name).toBe("Поход");
});

test("a record that is read anew does not undo what happened on its way", async () => {
  await readAll();
  let answer = (_record: unknown): void => {};
  service.answers["GET /dm/dialog/1"] = () => new Promise((resolve) => (answer = resolve));
  list.getState().renew(1);
  // The request has to be out before the change is put, or there would be no older answer to guard
  // against.
  await settled();
  const pinned = { preference: { pinnedAt: "2026-05-01", muted: false } };
  list.getState().put(aDialog(1, 50, pinned));
  answer(aDialog(1, 50));
  await settled(20);
  expect(list.getState().dialogOf(1)).toMatchObject(pinned);
});

// Here the answer that comes last wins. Unlike a record that was put, one that was merely read
// gives way to the page, although the page was asked for first.
test("a record that was read alone does not undo what a later answer tells of its dialog", async () => {
  await readAll();
  let answer = (_page: unknown): void => {};
  service.answers[FIRST] = () => new Promise((resolve) => (answer = resolve));
  list.getState().reload();
  service.answers["GET /dm/dialog/1"] = aDialog(1, 50, { name: "Лес" });
  list.getState().renew(1);
  await settled();
  answer(page([aDialog(1, 50, { name: "Поход" })]));
  await settled(20);
  expect(list.getState().dialogOf(1)?.name).toBe("Поход");
});

// The second page is asked for from dialog 2. Its emptiness alone is no proof that 3 and 4 have
// gone.
test("a page that is empty because the dialog before it has gone takes no others away", async () => {
  await readAll();
  service.answers[SECOND] = page([]);
  list.getState().reload();
  await settled(20);
  expect(ids()).toEqual([1, 2, 3, 4]);
});

// Dialog 1 is missing from the first page and 3 from the second, and both leave once the last page
// is read. Dialog 5 is new and comes in by its page.
test("what has gone during a cut leaves the list, however far down it stood", async () => {
  await readAll();
  service.answers[FIRST] = page([aDialog(5, 55), aDialog(2, 40)], true);
  service.answers[SECOND] = page([aDialog(4, 20)]);
  world.disconnect();
  world.connect();
  await time.passSettling(1000);
  expect(ids()).toEqual([5, 2, 4]);
});

// 403 and 404 speak of the dialog itself and take it off the list. 408 and 429 speak of the
// request, so the record stays.
test.each([
  [403, [2, 3, 4]],
  [404, [2, 3, 4]],
  [408, [1, 2, 3, 4]],
  [429, [1, 2, 3, 4]],
])("a dialog that is refused with %i", async (status, left) => {
  await readAll();
  service.answers["GET /dm/dialog/1"] = refused(status);
  list.getState().renew(1);
  await settled();
  expect(ids()).toEqual(left);
});

test("a dialog that is not there is not asked for without end", async () => {
  service.answers["GET /dm/dialog/9"] = refused(404, "Не найдено.");
  // The page comes late, so that the refusal of dialog 9 can arrive while the list is still being
  // read.
  service.answers[FIRST] = () => settled(20).then(() => page([aDialog(1, 50)]));
  list.getState().open(9);
  list.getState().reload();
  await settled(200);
  // Drops what was asked until things came to rest; from here on a single request would show a
  // loop.
  askedNow();
  await settled(200);
  expect(askedNow()).toEqual([]);
});

test("a page that could not be read is not asked for again by itself", async () => {
  service.answers[SECOND] = refused(500, "Сервис занят.");
  await settled(20);
  expect(list.getState().more).toEqual({ busy: false, error: "Сервис занят." });
  // The first page stays listed, and the failed one was asked for just once.
  expect([ids(), askedNow()]).toEqual([
    [1, 2],
    [FIRST, SECOND],
  ]);
  service.answers[SECOND] = page([aDialog(3, 30)]);
  list.getState().reload();
  await settled(20);
  expect([ids(), list.getState().more.error]).toEqual([[1, 2, 3], null]);
});
