/*
 * Tests the store of reports against a fake service whose answers a test can replace, hold back or
 * let fail. `kept` plays the service's own data, and `settles` changes it as a PATCH would. A test
 * edits through `state().edit`, waits with `settled`, and then compares what was sent, what is
 * kept and what a card would show. The order matters: an answer must be in place before the edit
 * that asks for it, and a held one is released by calling the function that the test caught from
 * its promise.
 */
import { beforeEach, expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import type { MessageReport } from "../../core/records";
import { verdictOf } from "./reportEdits";
import { createReports } from "./reportsStore";

/**
 * The 9 is the id of the target in `aReport`; both must change together.
 */
const BLOCK = "PATCH /admin/users/9/block";

function aReport(id: number, fields: Partial<MessageReport> = {}): MessageReport {
  const [reporter, target] = [
    { id: 8, username: "Дина" },
    { id: 9, username: "Егор" },
  ];
  return { id, reason: "spam", status: "open", reporter, target, ...fields };
}

let service: FakeService;
let reports: ReturnType<typeof createReports>;
/** What the service keeps. */
let kept: MessageReport[];
const state = () => reports.getState();
/**
 * Looked up anew at each call, since a reading replaces the reports and an older object would show
 * old values.
 */
const report = (id = 1) =>
  state()
    .reports.getState()
    .value.find((one) => one.id === id)!;
/**
 * The same merge that the card draws, so it includes text that is not saved yet.
 */
const shown = (id = 1) => verdictOf(report(id), state().edits.get(id));
const problem = () => state().edits.get(1)?.problem;
/**
 * Requests without a body, such as the reading of the list, drop out here.
 */
const sent = () => service.bodies.filter(Boolean);

/** Settles a report as the service does, when the test lets the reply come. */
function settles(id: number, wait: Promise<void> = Promise.resolve()) {
  return async () => {
    // Read before the wait: afterwards the last body could belong to a later request.
    const { status, note } = service.bodies.at(-1) as { status: "open"; note?: string };
    await wait;
    // Blanks around a note are lost and an empty one becomes null, so "Спорно " comes back as
    // "Спорно".
    const moderatorNote = note?.trim() || null;
    kept = kept.map((one) => (one.id === id ? { ...one, status, moderatorNote } : one));
    return kept;
  };
}

beforeEach(async () => {
  // One report without a note and one with, so that tests can cover both cases.
  kept = [aReport(2), aReport(1, { moderatorNote: "Спорно" })];
  service = fakeService({
    "GET /reports": () => kept,
    "PATCH /reports/1": settles(1),
    "PATCH /reports/2": settles(2),
  });
  // Comes before the store is made, so that no text from an earlier test is taken up as a draft.
  sessionStorage.clear();
  reports = createReports(1);
  await state().load();
});

test("a note is sent letter by letter, one request at a time, and the newest text last", async () => {
  let answer = (): void => {};
  // This answer hangs until `answer` is called, which keeps the first request under way while more
  // is typed.
  service.answers["PATCH /reports/1"] = settles(1, new Promise((resolve) => (answer = resolve)));
  state().edit(report(), { note: "С" });
  await settled();
  for (const note of ["Сп", "Спа", "Спам"]) state().edit(report(), { note });
  await settled();
  // The card already shows the newest text though only the first letter has been sent.
  expect([shown().note, sent()]).toEqual(["Спам", [{ status: "open", note: "С" }]]);

  state().edit(report(), { status: "rejected" });
  // Set before the held reply is let go, because the next request follows right after it.
  service.answers["PATCH /reports/1"] = settles(1);
  answer();
  await settled(9);
  // One request carries both the waiting note and the status; "Сп" and "Спа" are never sent.
  expect(sent().slice(1)).toEqual([{ status: "rejected", note: "Спам" }]);
  expect(report()).toMatchObject({ status: "rejected", moderatorNote: "Спам" });
});

test("words keep the blanks between them while the service answers without", async () => {
  for (const letter of " и угрожает") {
    // Builds on what the card shows. If the blank went with the reply, the next letter would make
    // "Спорнои".
    state().edit(report(), { note: `${shown().note}${letter}` });
    await settled(9);
  }
  expect([shown().note, report().moderatorNote]).toEqual([
    "Спорно и угрожает",
    "Спорно и угрожает",
  ]);
  // Differs from the note saved here even without blanks, so `verdictOf` has to show the stored
  // one.
  kept = [aReport(1, { moderatorNote: "Решили вместе" })];
  await state().load();
  expect(shown().note, "a colleague's").toBe("Решили вместе");
});

test("a change leaves alone what a colleague has decided since the list was read", async () => {
  // Changed at the service alone: the store still holds both reports as open, with the old notes.
  kept = kept.map((one) => ({ ...one, status: "rejected", moderatorNote: "Проверено" }));
  state().edit(report(1), { note: "Не спам" });
  state().edit(report(2), { status: "resolved" });
  await settled(9);
  // A status leaves the colleague's note, and a note leaves the colleague's status. Where both
  // wrote, the own text goes on a line below.
  expect(kept).toMatchObject([
    { id: 2, status: "resolved", moderatorNote: "Проверено" },
    { id: 1, status: "rejected", moderatorNote: "Проверено\nНе спам" },
  ]);
  state().edit(report(1), { note: `${shown(1).note}, видно` });
  await settled(9);
  // The longer text takes the place of the own line instead of being added as a third.
  expect(kept[1]).toMatchObject({ moderatorNote: "Проверено\nНе спам, видно" });
  expect(report(1).status, "the card stays with who writes on it").toBe("open");
});

test("replies that overtake each other take nothing back from another report", async () => {
  let answer = (_list: unknown): void => {};
  service.answers["PATCH /reports/1"] = () => new Promise((resolve) => (answer = resolve));
  state().edit(report(1), { status: "resolved" });
  await settled();
  state().edit(report(2), { status: "resolved" });
  await settled();
  // A late reply with an older list, in which report 2 is still open. It may settle report 1 but
  // must not reopen the other.
  answer([aReport(2), aReport(1, { status: "resolved" })]);
  await settled();
  expect([report(1).status, report(2).status]).toEqual(["resolved", "resolved"]);
});

test("what could not be saved says so on its card, and goes with the next change", async () => {
  service.answers["PATCH /reports/1"] = refused(500, "Сервис занят.");
  state().edit(report(), { note: "Спам" });
  await settled();
  expect([problem(), shown().note]).toEqual(["Заметка не сохранена. Сервис занят.", "Спам"]);
  state().edit(report(), { status: "resolved" });
  await settled();
  // After a refusal the chosen status is given up, while the typed note stays, as it would be lost
  // otherwise.
  expect(shown(), "the real status").toEqual({ status: "open", note: "Спам" });

  service.answers["PATCH /reports/1"] = settles(1);
  state().edit(report(), { status: "resolved" });
  await settled();
  // Choosing a status again also sends the note that was left over from the refused request.
  expect([problem(), report()]).toMatchObject([
    null,
    { status: "resolved", moderatorNote: "Спам" },
  ]);
});

test("what is typed while the list can't be read is tried once more, and not for ever", async () => {
  let cut = (): void => {};
  // Each request puts its own rejection into `cut`, so the loop below always fails the newest one.
  service.answers["GET /reports"] = () =>
    new Promise((_, fail) => (cut = () => fail(new Error("cut"))));
  // Forgets the reading from `beforeEach`, so that the count starts with the edit.
  service.asked.length = 0;
  state().edit(report(), { note: "Спа" });
  await settled();
  state().edit(report(), { note: "Спам" });
  // More turns than attempts are expected: further ones would show up in `asked`.
  for (let turn = 0; turn < 9; turn += 1) {
    cut();
    await settled();
  }
  // No PATCH is among them: without a fresh list the note isn't sent, since a colleague's could be
  // overwritten.
  expect(service.asked).toEqual(["GET /reports", "GET /reports"]);
  expect([problem(), shown().note]).toEqual(["Сервис не отвечает. Попробуйте ещё раз.", "Спам"]);
});

test("a stored note that is typed on over a lost request stands there once", async () => {
  let cut = (): void => {};
  service.answers["PATCH /reports/1"] = () =>
    new Promise((_, fail) => (cut = () => fail(new Error("cut"))));
  state().edit(report(), { note: "Спорно," });
  await settled();
  state().edit(report(), { note: "Спорно, спам" });
  // The repeated request succeeds. The stored "Спорно" is what the typing began with, so it must
  // not be kept as a colleague's line above the new text.
  service.answers["PATCH /reports/1"] = settles(1);
  cut();
  await settled(9);
  expect(report().moderatorNote).toBe("Спорно, спам");

  // It has arrived, and he types on once he has read that nobody knows.
  service.answers["PATCH /reports/1"] = () => settles(1)().then(() => Promise.reject(new Error()));
  // The service keeps this text, yet the store sees a failed request and can't know that it
  // arrived.
  state().edit(report(), { note: "Спорно, спам и" });
  await settled(9);
  service.answers["PATCH /reports/1"] = settles(1);
  state().edit(report(), { note: "Спорно, спам и угрозы" });
  await settled(9);
  // The text that did arrive is recognised as an own one and replaced, not repeated.
  expect(report().moderatorNote).toBe("Спорно, спам и угрозы");
});

test("after a reload of the page the list tells which notes were saved", async () => {
  for (const id of [1, 2]) {
    service.answers[`PATCH /reports/${id}`] = refused(500, "Сервис занят.");
    state().edit(report(id), { note: "Спам" });
  }
  await settled(9);
  // As if the note of report 2 had been saved and just its reply had failed.
  kept = kept.map((one) => (one.id === 2 ? { ...one, moderatorNote: "Спам" } : one));
  // A second store without clearing the storage stands for the reloaded page.
  reports = createReports(1);
  await state().load();
  // The text is back, but the service's reason is not, so the message has only its first half.
  expect([problem(), shown().note]).toEqual(["Заметка не сохранена.", "Спам"]);
  expect([state().edits.get(2)?.problem, shown(2).note]).toEqual([undefined, "Спам"]);

  kept = kept.map((one) => ({ ...one, moderatorNote: "Решили вместе" }));
  await state().load();
  // The unsaved note outlasts a colleague's, while the saved one gives way to it.
  expect([shown(1).note, shown(2).note]).toEqual(["Спам", "Решили вместе"]);
});

test.each<[what: string, edits: { note?: string; blockReason?: string }[], reason: string | null]>([
  ["the stored note", [], "Спорно"],
  ["the note as it is typed now", [{ note: "Спам" }], "Спам"],
  ["a reason of its own", [{ note: "Спам" }, { blockReason: "Реклама" }], "Реклама"],
  ["nothing, when its reason was emptied", [{ blockReason: "Р" }, { blockReason: "" }], null],
])("a ban is given for %s, and settles the report with it", async (_what, edits, reason) => {
  for (const change of edits) state().edit(report(), change);
  void state().resolveAndBan(report(), "24");
  // Pressed while the first ban is under way, so it must have no effect: the one order sent is for
  // 24 hours.
  void state().resolveAndBan(report(), "permanent");
  await settled(9);
  const order = { blocked: true, durationHours: 24, permanent: false, reason };
  expect(sent().filter((body) => "blocked" in (body as object))).toEqual([order]);
  // The reason also becomes the note. An emptied reason therefore clears the stored "Спорно" and
  // leaves null.
  expect(report()).toMatchObject({ status: "resolved", moderatorNote: reason });
});

test("a ban pressed while the note is on its way keeps the whole note", async () => {
  state().edit(report(), { note: "Спорно" });
  await settled(9);
  let answer = (): void => {};
  service.answers["PATCH /reports/1"] = settles(1, new Promise((resolve) => (answer = resolve)));
  state().edit(report(), { note: "Спорно, но спам" });
  await settled();
  // Taken while the longer note is still unsaved, so the ban starts from a report that says
  // "Спорно".
  const seen = report();
  service.answers[BLOCK] = async () => {
    // Lets the note arrive in the middle of the ban, between blocking the user and settling the
    // report.
    answer();
    await settled(9);
  };
  await state().resolveAndBan(seen, "24");
  expect(report()).toMatchObject({ status: "resolved", moderatorNote: "Спорно, но спам" });
});

test("a ban names the step that failed", async () => {
  service.answers[BLOCK] = refused(403);
  await state().resolveAndBan(report(), "permanent");
  expect(problem()).toBe("Пользователь не заблокирован. Недостаточно прав.");
  expect(report().status).toBe("open");

  // Without an answer of its own the block goes through, so the next failure belongs to the second
  // step.
  delete service.answers[BLOCK];
  service.answers["PATCH /reports/1"] = refused(500, "Сервис занят.");
  await state().resolveAndBan(report(), "permanent");
  expect(problem()).toBe("Пользователь заблокирован, но репорт не закрыт. Сервис занят.");
  expect(shown().status).toBe("open");

  service.answers["PATCH /reports/1"] = settles(1);
  // The verdict of a ban has both a status and a note, so it can be sent without reading the list
  // first.
  service.answers["GET /reports"] = refused(500);
  await state().resolveAndBan(report(), "permanent");
  await settled();
  expect([problem(), report().status], "also when the list can't be read").toEqual([
    null,
    "resolved",
  ]);
});
