/*
 * Opens real addresses in the whole router, with each page replaced by a bare heading. The page's
 * code is loaded before the first test, and the session is decided by the test itself: signed in,
 * refused or logged out. What counts is the address that results, the heading shown and whether
 * the frame is there, or is still the same one.
 */
import { act, cleanup, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { StrictMode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { apiClient } from "../core/api/apiClient";
import { aRefusal, aSession, aUser } from "../core/session/aSession.testing";
import { AuthContext } from "../core/session/AuthProvider";
import { AppRouter } from "./AppRouter";
import { frame, FRAME_PAGES, inviteJoinPage } from "./pages";

// Vitest lifts these calls above the imports, so the router meets the mocks from the start.
vi.mock("../core/gateway/socket");
// What the pages hold is their own tests' business.
vi.mock("../home/HomePage", () => ({ default: () => <h1>Главная</h1> }));
vi.mock("../directory/GroupsPage", () => ({ default: () => <h1>Серверы</h1> }));
vi.mock("../guild/GuildPage", () => ({ default: () => <h1>Сервер</h1> }));
vi.mock("../guild/InviteJoinPage", () => ({ default: () => <h1>Приглашение</h1> }));
vi.mock("../dm/DMPage", () => ({ default: () => <h1>Сообщения</h1> }));
vi.mock("../account/SettingsPage", () => ({ default: () => <h1>Настройки</h1> }));
vi.mock("../store/StorePage", () => ({ default: () => <h1>Магазин</h1> }));
vi.mock("../admin/AdminPanel", () => ({ default: () => <h1>Админ-панель</h1> }));

// Nothing limits the time here. Within a test a busy machine takes longer over an import than the test
// waits for a page.
await Promise.all(
  [frame, inviteJoinPage, ...FRAME_PAGES.map(({ page }) => page)].map((part) => part.load()),
);

beforeEach(() => {
  vi.spyOn(apiClient, "get").mockResolvedValue({ data: null });
  vi.spyOn(console, "info").mockReturnValue();
  // There is no layout here that could scroll.
  vi.spyOn(window, "scrollTo").mockReturnValue();
});
afterEach(cleanup);

/** Opens an address; the service answers who is signed in when the test says so. */
function open(path: string) {
  // The router reads the address when it mounts, so it is set first, and without a new history
  // entry.
  window.history.replaceState(null, "", path);
  const { session, account, value } = aSession();
  render(
    <StrictMode>
      <AuthContext value={session}>
        <AppRouter />
      </AuthContext>
    </StrictMode>,
  );
  return {
    value,
    // The answer is set before the session asks for it; act gets the promise of the asking and
    // waits for it.
    signIn: () => act(() => (account.getMe.mockResolvedValue(aUser()), value().refreshUser())),
    refuse: () =>
      act(() => (account.getMe.mockRejectedValue(aRefusal(401)), value().refreshUser())),
  };
}

/**
 * Only the frame draws this element, so it stands for the frame: null means there is none, another
 * element means it was mounted anew.
 */
const host = () => document.getElementById("voice-panel-host");

// Former addresses lead to the present ones and lose what these don't take: "/groups?tab=invites"
// drops its query, "/channels/5/9" its channel. The last two rows are opened as they are.
test.each([
  ["/", "/homepage", "Главная"],
  ["/channels/@me", "/homepage", "Главная"],
  ["/friends", "/dm", "Сообщения"],
  ["/groups?tab=invites", "/guilds", "Серверы"],
  ["/groups/abc", "/guilds/abc", "Сервер"],
  ["/channels/5", "/guilds/5", "Сервер"],
  ["/channels/5/9", "/guilds/5", "Сервер"],
  ["/dm/7", "/dm/7", "Сообщения"],
  ["/apanel", "/apanel", "Админ-панель"],
])("%s opens %s", async (path, opened, title) => {
  const historyLength = window.history.length;
  await open(path).signIn();
  expect(await screen.findByRole("heading", { name: title })).toBeDefined();
  expect(window.location.pathname + window.location.search).toBe(opened);
  // A redirect replaces its entry. If it added one, the way back would lead to the old address and
  // from there forward again.
  expect(window.history.length).toBe(historyLength);
  expect(host()).not.toBeNull();
});

test.each(["/dm/7", "/invite/AbC"])(
  "%s sends a reader without a user to the sign-in",
  async (path) => {
    const { refuse } = open(path);
    // Before the service has answered, the reader is neither let in nor sent away.
    expect(screen.getByText("Загрузка...")).toBeDefined();
    await refuse();
    expect(window.location.pathname).toBe("/login");
    expect(screen.getByRole("button", { name: "Войти" })).toBeDefined();
  },
);

test("an invitation has no frame, an unknown address a way back in it", async () => {
  await open("/invite/AbC").signIn();
  expect(await screen.findByRole("heading", { name: "Приглашение" })).toBeDefined();
  // The invitation needs a user but stands outside the frame's routes.
  expect(host()).toBeNull();
  // Takes the first router away, or the second address would be opened beside it.
  cleanup();
  await open("/nothing-here").signIn();
  // Waits for the dead end, whose link is pressed next.
  await screen.findByRole("heading", { name: "Страница не найдена" });
  await userEvent.click(screen.getByRole("link", { name: "На главную" }));
  expect(await screen.findByRole("heading", { name: "Главная" })).toBeDefined();
  // The page for unknown addresses lies within the frame, so the way back keeps it.
  expect(host()).not.toBeNull();
});

test("the frame stays from page to page, until the user signs out", async () => {
  const { signIn, value } = open("/homepage");
  await signIn();
  await screen.findByRole("heading", { name: "Главная" });
  const first = host();
  expect(first).not.toBeNull();
  // Home comes last, as the walk begins there and each step has to change the page.
  for (const title of ["Сообщения", "Серверы", "Настройки", "Магазин", "Главная"]) {
    await userEvent.click(screen.getByRole("link", { name: title }));
    await screen.findByRole("heading", { name: title });
    expect(host(), "a new one would mean that a running call had ended").toBe(first);
  }
  await act(() => value().logout());
  // Leaving takes more than one render, so the address is awaited before the frame is looked for.
  await waitFor(() => expect(window.location.pathname).toBe("/login"));
  expect(host()).toBeNull();
});
