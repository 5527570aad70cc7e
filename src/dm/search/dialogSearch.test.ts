/*
 * Tests the search over friends, groups and message histories, and the snippets cut from messages.
 * Each test types terms into a new search, moves the clock past the wait of 250 ms, and compares
 * what was found with the histories asked for.
 */
import { beforeEach, expect, test } from "vitest";
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { aClock } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { AuthUser, Dialog } from "../../core/records";
import { aUser } from "../../core/session/aSession.testing";
import { aDialog } from "../list/aDialog.testing";
import { createDialogSearch } from "./dialogSearch";
import { buildSnippet } from "./messageMatch";

let service: FakeService;
let world: ReturnType<typeof aGateway>;
let time: ReturnType<typeof aClock>;
let search: ReturnType<typeof createDialogSearch>;
let dialogs: StoreApi<{ dialogs: readonly Dialog[] }>;

const historyOf = (id: number): string => `GET /dm/${id}?limit=50`;
const says = (...texts: string[]) => ({ items: texts.map((content, id) => ({ id, content })) });
const found = () => search.getState().results.map(({ kind, title }) => `${kind} ${title}`);
const askedNow = () => service.asked.splice(0);

/**
 * The search starts only when the clock has moved on, so a term without this wait finds nothing
 * yet.
 */
async function lookFor(term: string): Promise<void> {
  search.getState().search(term);
  await time.passSettling(250);
}

beforeEach(() => {
  service = fakeService({
    [historyOf(1)]: says("Чай готов", "Кофе тоже"),
    [historyOf(2)]: says("Берём чай?"),
    [historyOf(3)]: refused(404),
  });
  world = aGateway();
  time = aClock();
  const club = aDialog(2, 40, { isGroup: true, name: "Чайный клуб" });
  dialogs = createStore(() => ({ dialogs: [aDialog(1, 50), club, aDialog(3, 30)] }));
  const friends = ["Чайка", "Друг 1"].map((username, place) => ({ id: 100 + place, username }));
  search = createDialogSearch({
    gateway: world.gateway,
    session: createStore<{ user: AuthUser | null }>(() => ({ user: aUser() })),
    dialogs,
    friends: createStore(() => ({ friends })),
    clock: time.clock,
  });
  // Returned so that Vitest ends the search's listening after each test.
  return search.getState().start();
});

test("people, groups and messages are found by one search after the last letter", async () => {
  // Each term replaces the one before, and the last is matched without its blank and regardless of
  // case.
  for (const term of ["Ч", "ЧА", " ЧАЙ"]) search.getState().search(term);
  await time.passSettling(250);
  expect(found()).toEqual([
    "user Чайка",
    "group Чайный клуб",
    "message Друг 1",
    "message Чайный клуб",
  ]);
  // One round of requests for three terms. The group's history comes last though the group stands
  // second, and the 404 of dialog 3 does not stop the search before it.
  expect(askedNow()).toEqual([historyOf(1), historyOf(3), historyOf(2)]);

  await lookFor("ч");
  expect(found(), "one letter stands in every message").toEqual([
    "user Чайка",
    "group Чайный клуб",
  ]);
  await lookFor("  ");
  expect([search.getState().isSearching, found()]).toEqual([false, []]);
});

test("a dialog is read again once something has happened there", async () => {
  await lookFor("кофе");
  askedNow();
  await lookFor("чай");
  // The histories of 1 and 2 are kept from the first search and serve another term. A refusal is
  // not kept, so 3 is asked for again.
  expect(askedNow(), "but for the one that could not be read").toEqual([historyOf(3)]);

  service.answers[historyOf(2)] = says("Берём чай?", "Нет, какао");
  world.receive("dm.notify", { dialogId: 2 });
  // A new array with the same records must not hide that dialog 2 has to be read again.
  dialogs.setState({ dialogs: [...dialogs.getState().dialogs] });
  await lookFor("какао");
  expect(found()).toEqual(["message Чайный клуб"]);
  expect(askedNow()).toContain(historyOf(2));
});

test("a silent service is not taken for a search that finds nothing", async () => {
  service.answers[historyOf(1)] = refused(503, "");
  await lookFor("чай");
  expect(search.getState().error).toBe("Не удалось выполнить поиск.");
  // Unlike a 404, a 503 ends the reading at the first history. Friends and groups are matched
  // without the service and stay found beside the error.
  expect(askedNow()).toEqual([historyOf(1)]);
  expect(found()).toEqual(["user Чайка", "group Чайный клуб"]);

  service.answers[historyOf(1)] = says("Чай");
  search.getState().retry();
  await time.passSettling(250);
  expect(search.getState().error).toBeNull();
  expect(found()).toContain("message Друг 1");
});

// Without the term, the first 80 characters stand. Around it, up to 22 UTF-16 units are kept on
// each side: a blank and 21 letters, or 11 emoji of two units. A blank and 10 emoji make 21, and
// the next unit would split an emoji, so it is left out.
test.each([
  ["a".repeat(100), "x", `${"a".repeat(80)}...`],
  [`чай ${"б".repeat(30)}`, "чай", `чай ${"б".repeat(21)}…`],
  [`${"б".repeat(30)} чай`, "чай", `…${"б".repeat(21)} чай`],
  ["чай", "чай", "чай"],
  ["😀".repeat(20) + "чай" + "😀".repeat(20), "чай", `…${"😀".repeat(11)}чай${"😀".repeat(11)}…`],
  [
    `${"😀".repeat(20)} чай ${"😀".repeat(20)}`,
    "чай",
    `…${"😀".repeat(10)} чай ${"😀".repeat(10)}…`,
  ],
])("of %j around %j stands %j", (text, term, snippet) => {
  expect(buildSnippet(text, term)).toBe(snippet);
});
