/*
 * Checks the pinned friends and servers in the frame, with pins in `localStorage` and the API
 * client's `get` and `post` replaced by spies. A typical test stores pins, draws the bar, presses
 * through it and compares the pins shown, the labels stored or the address. Shown and stored are
 * read separately because they may differ, as with a renamed friend. Tests about slow or failing
 * answers override the spies' default replies.
 */
import { act, cleanup, fireEvent, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { Link } from "react-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { MockInstance } from "vitest";
import { apiClient } from "../../core/api/apiClient";
import { emptyRequestCaches } from "../../core/api/requestCaches";
import type { Id } from "../../core/records";
import { leaveFocusToWriters } from "../../ui/writersFocus";
import { renderInFrame } from "../renderInFrame.testing";
import { QuickAccess } from "./QuickAccess";

// Vitest lifts this above the imports, so the modules loaded here already get the mocked socket.
vi.mock("../../core/gateway/socket");

/**
 * Has to equal the key that the pin store uses for the user whom `renderInFrame` signs in; pins
 * under another key wouldn't be read.
 */
const KEY = "taskbar.quickAccess.v1:7";
/**
 * Two entries are edge cases: the one with id 0 is never offered, and the one without a name is
 * listed as "ID 5".
 */
const friends = [
  { id: 3, username: "Яна" },
  { id: 4, username: "борис", avatar: "/uploads/b.png" },
  { id: 0, username: "Никто" },
  { id: 5 },
];
let get: MockInstance<typeof apiClient.get>;
let post: MockInstance<typeof apiClient.post>;

function aPin(kind: string, refId: unknown, label = `${kind} ${String(refId)}`) {
  return { kind, refId, label, avatar: "" };
}

function store(value: unknown) {
  // Strings are written as they are, so that a test can store broken JSON such as "{".
  localStorage.setItem(KEY, typeof value === "string" ? value : JSON.stringify(value));
}

const shownPins = () =>
  screen.queryAllByRole("button", { name: /^(Друг|Сервер): / }).map((pin) => pin.title);
/**
 * With nothing stored, parsing the empty string throws, so a missing list fails the test instead
 * of passing as an empty one.
 */
const storedLabels = () =>
  (JSON.parse(localStorage.getItem(KEY) ?? "") as { label: string }[]).map(({ label }) => label);
const press = (name: string) => userEvent.click(screen.getByRole("button", { name }));

beforeEach(() => {
  localStorage.clear();
  // Lists kept from an earlier test could otherwise answer in place of this test's spies.
  emptyRequestCaches();
  get = vi.spyOn(apiClient, "get").mockImplementation(async (path) => ({
    data: path === "/friends/list" ? friends : [{ id: 1, name: "Игры", image: "/uploads/g.png" }],
  }));
  post = vi.spyOn(apiClient, "post").mockResolvedValue({ data: { id: 40 } });
});
afterEach(cleanup);

// Of the wrong entries, null, the unknown kind and the ids 0 and "x" are dropped. The last one
// stays, because "2" can be read as an id and a blank label is replaced by "Сервер". Duplicates
// are kept, and of eight pins the first six remain.
test.each<[string, unknown, string[]]>([
  ["no list", { kind: "friend" }, []],
  ["no JSON", "{", []],
  [
    "wrong entries",
    [null, aPin("channel", 1), aPin("guild", 0), aPin("friend", "x"), aPin("guild", "2", "  ")],
    ["Сервер: Сервер"],
  ],
  [
    "the same friend twice",
    [aPin("friend", 3), aPin("friend", 3)],
    ["Друг: friend 3", "Друг: friend 3"],
  ],
  [
    "more than six",
    [1, 2, 3, 4, 5, 6, 7, 8].map((id) => aPin("guild", id)),
    [1, 2, 3, 4, 5, 6].map((id) => `Сервер: guild ${id}`),
  ],
])("reads stored pins: %s", async (_, stored, shown) => {
  store(stored);
  await renderInFrame(<QuickAccess />);
  expect(shownPins()).toEqual(shown);
  // Reading also writes the cleaned list back, so eight stored pins become six in storage too.
  expect(storedLabels(), "storage is put right").toHaveLength(shown.length);
});

test("pins friends by search, at most six, and takes every copy of one away", async () => {
  // Five pins, two of them the same friend, leave room for exactly one more.
  store([...[1, 2, 3].map((id) => aPin("guild", id)), aPin("friend", 9), aPin("friend", 9)]);
  await renderInFrame(<QuickAccess />, { path: "/guilds/12" });
  // Guards against comparing addresses by their beginnings: "/guilds/12" starts with "/guilds/1".
  expect(screen.getByTitle("Сервер: guild 1").ariaCurrent, "12 is not 1").toBeNull();

  await press("Добавить быстрый доступ");
  await press("Закрепить друга");
  const names = () =>
    screen
      .getAllByRole("button", { name: /(Добавить|Уже закреплено)$/ })
      .map((row) => row.textContent);
  await waitFor(() => expect(names()).toEqual(["ID 5Добавить", "борисДобавить", "ЯнаДобавить"]));

  // The leading space and the capitals must not matter to the search.
  await userEvent.type(screen.getByPlaceholderText("Поиск друга"), " БОР");
  expect(names()).toEqual(["борисДобавить"]);
  await press("борисДобавить");
  expect(names()).toEqual(["борисУже закреплено"]);
  await userEvent.clear(screen.getByPlaceholderText("Поиск друга"));
  // "борис" was the sixth pin, so this press adds nothing and he stays last.
  await press("ЯнаДобавить");
  expect(shownPins()).toHaveLength(6);
  expect(shownPins().at(-1)).toBe("Друг: борис");

  await press("Назад");
  // Index 3 is the first copy of friend 9. Both copies go, which takes six pins down to four.
  await userEvent.click(screen.getAllByRole("button", { name: "Убрать" })[3]!);
  expect(storedLabels()).toEqual(["guild 1", "guild 2", "guild 3", "борис"]);
});

test("keeps what another tab has pinned", async () => {
  store([aPin("guild", 1)]);
  await renderInFrame(<QuickAccess />);
  await press("Добавить быстрый доступ");
  // Changes storage behind the drawn bar, which still shows one pin. The removal has to start from
  // what is stored now, or writing its result would lose guild 2.
  store([aPin("guild", 1), aPin("guild", 2)]);
  await userEvent.click(screen.getByRole("button", { name: "Убрать" }));
  expect(storedLabels()).toEqual(["guild 2"]);
});

test("shows a renamed friend anew but keeps the stored name; a failed list says so and is asked for again", async () => {
  store([aPin("friend", 3, "Яночка")]);
  // Fails one request only, so opening the friends again gets the list.
  get.mockRejectedValueOnce(new Error("offline"));
  await renderInFrame(<QuickAccess />);
  await press("Добавить быстрый доступ");
  await press("Закрепить друга");
  expect(await screen.findByText("Не удалось загрузить друзей.")).toBeDefined();
  await press("Назад");
  await press("Закрепить друга");
  await waitFor(() => expect(shownPins()).toEqual(["Друг: Яна"]));
  // The new name is used for showing only; storage keeps the label from the time of pinning.
  expect(storedLabels()).toEqual(["Яночка"]);
});

test("opens servers and dialogs, and a slow dialog doesn't lead away from what was opened later", async () => {
  store([aPin("friend", 3), aPin("friend", 4), aPin("guild", 1)]);
  const { path, callUi } = await renderInFrame(
    <>
      <QuickAccess />
      <Link to="/store">Магазин</Link>
    </>,
  );
  await press("Друг: friend 3");
  await waitFor(() => expect(path().pathname).toBe("/dm/40"));
  expect(post).toHaveBeenCalledWith("/dm/dialog/3");

  // A reply without a dialog id leads to the list of dialogs, while a refused request leads to the
  // friends.
  post.mockResolvedValueOnce({ data: "" });
  await press("Друг: friend 3");
  await waitFor(() => expect(path().pathname).toBe("/dm"));
  post.mockRejectedValueOnce(new Error("refused"));
  await press("Друг: friend 3");
  await waitFor(() => expect(path().search).toBe("?view=friends"));

  // In each round a press waits for dialog 41 while something else is opened, and the late answer
  // must not change the address. The third round presses another friend, whose request gets the
  // default id 40. In the last one a call also removes the pins during the wait.
  for (const [role, name, later, isInCall] of [
    ["button", "Сервер: guild 1", "/guilds/1", false],
    ["link", "Магазин", "/store", false],
    ["button", "Друг: friend 4", "/dm/40", false],
    ["link", "Магазин", "/store", true],
  ] as const) {
    let answer: (reply: { data: { id: Id } }) => void = () => {};
    // Brings the promise's `resolve` out, so that the test decides when the slow answer arrives.
    const slow = new Promise<{ data: { id: Id } }>((resolve) => (answer = resolve));
    post.mockReturnValueOnce(slow as never);
    await press("Друг: friend 3");
    if (isInCall) act(() => callUi.getState().setHud({ owner: "dm" }));
    await userEvent.click(screen.getByRole(role, { name }));
    await act(async () => answer({ data: { id: 41 } }));
    expect(path().pathname).toBe(later);
  }
});

test("makes room for a call", async () => {
  store([aPin("guild", 1)]);
  const { callUi } = await renderInFrame(<QuickAccess />);
  await press("Добавить быстрый доступ");
  act(() => callUi.getState().setHud({ owner: "dm" }));
  expect(screen.queryAllByRole("button")).toEqual([]);
  act(() => callUi.getState().clearHud());
  // The menu was open when the call began; it must not reappear with the pins.
  expect(screen.queryByText("Панель быстрого доступа")).toBeNull();
  expect(shownPins()).toHaveLength(1);
});

test("what is written after the press on a friend isn't for the chat before", async () => {
  leaveFocusToWriters();
  store([aPin("friend", 3)]);
  // Never settles, so the pin is still waiting when its state is checked.
  post.mockReturnValue(new Promise(() => {}));
  await renderInFrame(
    <>
      <textarea />
      <QuickAccess />
    </>,
  );
  screen.getByRole("textbox").focus();
  const pin = screen.getByRole("button", { name: "Друг: friend 3" });
  // `fireEvent.click` moves no focus by itself, unlike a press by `userEvent`, so the focus
  // expected below comes from the code under test.
  fireEvent.click(pin);
  expect(document.activeElement).toBe(pin);
  expect(pin.getAttribute("aria-busy")).toBe("true");
});
