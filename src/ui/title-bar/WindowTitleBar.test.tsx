/*
 * Drives the title bar through a memory router and a fake desktop shell, with the guild requests
 * mocked. A test opens a path, lets requests answer, fail or come late, and looks at the text or
 * the buttons drawn. The static titles are checked without drawing anything.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import { MemoryRouter, Route, Routes, useNavigate } from "react-router";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { getGuildById, getMyGuilds } from "../../core/api/guilds";
import type { DesktopWindowState } from "../../core/desktopShell";
import type { Guild } from "../../core/records";
import { resolveStaticTitle } from "./windowTitle";
import { WindowTitleBar } from "./WindowTitleBar";

vi.mock("../../core/api/guilds");

/**
 * Comes with a name and a picture, the two things that loadGuildTitle looks for in the list,
 * unless a test takes one away.
 */
const aGuild = (id: number, more: Partial<Guild> = {}): Guild =>
  ({ id, name: `Сервер ${id}`, owner: { id: 1 }, image: "/uploads/a.png", ...more }) as Guild;

let reportWindowState: (state: DesktopWindowState) => void;

// The shell offers just these two members: the bar calls the others optionally and must draw
// without them. The callback is kept so that a test can report a window state itself.
beforeEach(() => {
  vi.stubGlobal("velmoraDesktop", {
    isDesktop: true,
    onWindowState(callback: typeof reportWindowState) {
      reportWindowState = callback;
    },
  });
});

afterEach(cleanup);

/**
 * The returned function moves within the same router. Two guilds match the same route, so the bar
 * keeps its state between them, which the test of the late answer needs.
 */
async function openBar(path: string): Promise<(path: string) => Promise<void>> {
  let navigate: ReturnType<typeof useNavigate>;
  function Bar() {
    navigate = useNavigate();
    return <WindowTitleBar />;
  }
  await act(async () => {
    render(
      <MemoryRouter initialEntries={[path]}>
        <Routes>
          <Route path="/guilds/:id" element={<Bar />} />
          <Route path="*" element={<Bar />} />
        </Routes>
      </MemoryRouter>,
    );
  });
  return (next) => act(async () => navigate(next));
}

it.each([
  ["/login", "Авторизация"],
  ["/homepage", "Главная"],
  ["/dm/7", "Сообщения"],
  ["/guilds", "Серверы"],
  ["/ref/AbC", "Velmora"],
])("names the window at %s", (path, title) => {
  expect(resolveStaticTitle(path)).toBe(title);
});

it("shows what is known of a guild when the rest can't be loaded", async () => {
  vi.mocked(getMyGuilds).mockResolvedValue([aGuild(5, { image: null })]);
  vi.mocked(getGuildById).mockRejectedValue(new Error("offline"));
  const goTo = await openBar("/guilds/5");
  expect(screen.getByText("Сервер 5")).toBeTruthy();

  // With both requests failing there is no name at all, and the general word takes its place. The
  // match is on the whole text, so a leftover "Сервер 5" would not pass.
  vi.mocked(getMyGuilds).mockRejectedValue(new Error("offline"));
  await goTo("/guilds/6");
  expect(screen.getByText("Сервер")).toBeTruthy();
});

it("never names the window after a guild that was left meanwhile", async () => {
  // The first request stays open until answerLate is called, after the bar has moved on to guild
  // 6.
  let answerLate: (guilds: Guild[]) => void = () => {};
  vi.mocked(getMyGuilds)
    .mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
    .mockResolvedValueOnce([aGuild(6)]);
  const goTo = await openBar("/guilds/5");
  await goTo("/guilds/6");
  await act(async () => answerLate([aGuild(5)]));
  expect(screen.queryByText("Сервер 5")).toBeNull();
  expect(screen.getByText("Сервер 6")).toBeTruthy();
});

it("follows the window when the system maximizes it", async () => {
  await openBar("/homepage");
  act(() => reportWindowState({ maximized: true }));
  expect(screen.getByRole("button", { name: "Восстановить" })).toBeTruthy();
});
