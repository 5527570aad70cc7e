/*
 * Runs the taskbar inside the frame that renderInFrame builds, with the API client's get stubbed,
 * the gateway socket mocked and a desktop shell that offers just setAdminAccess. The tests drive
 * the returned stores directly to play a call, a voice room or a sign-out, then look at what is
 * drawn or sent. Elements are found by their Russian labels and titles, so a change of wording in
 * the interface has to be made here too.
 */
import { act, cleanup, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { Profiler } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { apiClient } from "../../core/api/apiClient";
import { socket } from "../../core/gateway/socket";
import type { Channel } from "../../core/records";
import { useCallActivityReports } from "../call/callPresence";
import { renderInFrame } from "../renderInFrame.testing";
import { Taskbar } from "./Taskbar";

// Vitest hoists this above the imports, so the modules under test receive the mocked socket as
// well.
vi.mock("../../core/gateway/socket");

const setAdminAccess = vi.fn<(isAdmin: boolean) => Promise<void>>(async () => {});
const aRoom: Channel = { id: 9, name: "Голосовой", type: "voice", position: 1 };

/**
 * Answers the admin question with the given promise and every other path with an empty list. The
 * promise is awaited inside the stub, so a rejected one acts as a failed request and a pending one
 * as a slow service.
 */
function serviceSaysAdmin(answer: Promise<unknown>) {
  vi.spyOn(apiClient, "get").mockImplementation(
    async (path) => ({ data: path === "/admin/status" ? await answer : [] }) as never,
  );
}

// The shell's mock is shared by the whole file; without clearing it, calls from an earlier test
// would count in the next. mockClear keeps its implementation.
beforeEach(() => {
  serviceSaysAdmin(Promise.resolve({ isAdmin: false }));
  window.velmoraDesktop = { setAdminAccess };
  setAdminAccess.mockClear();
});

afterEach(cleanup);

test("marks where the user is", async () => {
  await renderInFrame(<Taskbar />, { path: "/guilds/5" });
  const links = within(screen.getByRole("navigation")).getAllByRole("link");
  expect(links.map((link) => [link.title, link.getAttribute("href")])).toEqual([
    ["Главная", "/homepage"],
    ["Сообщения", "/dm?view=add"],
    ["Серверы", "/guilds"],
    ["Настройки", "/settings"],
    ["Магазин", "/store"],
  ]);
  // The page is /guilds/5, so this also shows that a page beneath a section marks the section.
  expect(links.filter((link) => link.ariaCurrent === "page")).toEqual([
    screen.getByRole("link", { name: "Серверы" }),
  ]);
});

test("shows the administration only when the service says so, and tells the shell", async () => {
  serviceSaysAdmin(Promise.reject(new Error("refused")));
  const refused = await renderInFrame(<Taskbar />);
  // A refusal counts as "not an administrator", and the shell hears of it exactly once.
  await waitFor(() => expect(setAdminAccess.mock.calls).toEqual([[false]]));
  refused.view.unmount();

  // Keeps the reply open, so that the sign-out and the unmounting come before it.
  let answer: (reply: unknown) => void = () => {};
  const lateReply = new Promise((resolve) => (answer = resolve));
  serviceSaysAdmin(lateReply);
  const late = await renderInFrame(<Taskbar />);
  // The order matters: the cleanup in useIsAdmin looks for a user when the taskbar goes, and finds
  // none after the sign-out.
  await act(() => late.value().logout());
  late.view.unmount();
  answer({ isAdmin: true });
  await lateReply;
  expect(setAdminAccess).not.toHaveBeenCalledWith(true);

  await renderInFrame(<Taskbar />);
  expect(await screen.findByTitle("Админ-панель")).toBeDefined();
  expect(setAdminAccess).toHaveBeenLastCalledWith(true);
});

test("a call makes an idle user present and reports it every 20 seconds", async () => {
  // With shouldAdvanceTime the fake clock also moves along with real time, so asynchronous waits
  // still end, while the long intervals can be skipped by hand.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const emit = vi.spyOn(socket, "emit");
  // Runs the reporting hook beside the taskbar, so that one test sees both the status shown and
  // the events sent.
  function Frame() {
    useCallActivityReports();
    return <Taskbar />;
  }
  const { call, voice } = await renderInFrame(<Frame />, { user: { status: "idle" } });
  expect(screen.getByText("Нет на месте")).toBeDefined();

  await act(async () => {
    call.setState({ callState: { ...call.getState().callState, status: "incoming" } });
  });
  expect(screen.getByText("Онлайн")).toBeDefined();
  expect(emit, "the gateway is down").not.toHaveBeenCalled();
  // The earlier change to an incoming call sent nothing because the socket wasn't connected. From
  // here one interval of 20 seconds has to give exactly one report.
  Object.assign(socket, { connected: true });
  act(() => void vi.advanceTimersByTime(20_000));
  expect(emit.mock.calls).toEqual([["presence.activity"]]);

  // A chosen room isn't a call until the voice connection stands, so the status falls back to idle
  // in between.
  act(() => {
    call.setState(call.getInitialState());
    voice.getState().setVoiceChannel(aRoom);
  });
  expect(screen.getByText("Нет на месте"), "still connecting to the room").toBeDefined();
  act(() => voice.getState().setVoiceConnected(true));
  expect(screen.getByText("Онлайн")).toBeDefined();
  act(() => voice.getState().leaveVoice());
  emit.mockClear();
  // Three intervals' worth of time: a timer left running after the room would show itself.
  act(() => void vi.advanceTimersByTime(60_000));
  expect(emit).not.toHaveBeenCalled();
  vi.useRealTimers();
});

test.each(["Отключиться", "Настройки звонка"])(
  "when the call ends after a press on %s, the keyboard stays in the taskbar",
  async (name) => {
    const { callUi } = await renderInFrame(<Taskbar />);
    act(() => callUi.getState().setHud({ owner: "dm", onEnd() {} }));
    screen.getByRole("button", { name }).focus();
    await userEvent.keyboard("{Enter}");
    // Clearing the HUD removes the button that has the focus. The taskbar's root has a tabIndex of
    // -1, so it can take the focus over and the keyboard isn't thrown back to the page's body.
    act(() => callUi.getState().clearHud());
    expect(document.activeElement?.className).toBe("taskbar");
  },
);

test("the status menu closes when the choice has settled, even on a refusal", async () => {
  const user = userEvent.setup();
  const { account, value } = await renderInFrame(<Taskbar />, {
    user: { avatar: "/uploads/a.png" },
  });
  const button = screen.getByRole("button", { name: "Выбрать статус" });
  await user.click(button);
  // Refuses the choice made next: the menu has to close all the same, and the user's status has to
  // be "online" afterwards.
  account.updateStatus.mockRejectedValue(new Error("refused"));
  await user.click(screen.getByRole("button", { name: "Не беспокоить" }));
  expect(screen.queryByRole("button", { name: "Не беспокоить" })).toBeNull();
  expect(value().user?.status).toBe("online");

  await user.click(button);
  await user.keyboard("{Escape}");
  expect(screen.queryByRole("button", { name: "Не беспокоить" })).toBeNull();
  await user.click(button);
  await user.click(screen.getByAltText("Ира"));
  expect(
    screen.getByRole("button", { name: "Не беспокоить" }),
    "the avatar is beside it",
  ).toBeDefined();
  await user.click(screen.getByRole("navigation"));
  expect(screen.queryByRole("button", { name: "Не беспокоить" })).toBeNull();
});

test("a call's changing levels and speakers redraw nothing", async () => {
  const onRender = vi.fn<() => void>();
  const { callUi, voice, call } = await renderInFrame(
    <Profiler id="taskbar" onRender={onRender}>
      <Taskbar />
    </Profiler>,
  );
  // Everything that may rightly redraw the bar happens before the mock is cleared, so the count
  // below starts from a running call.
  await act(async () => {
    call.setState({ callState: { ...call.getState().callState, status: "connected" } });
    callUi.getState().setHud({ owner: "dm", micGain: 1 });
  });
  onRender.mockClear();
  act(() => {
    // The owner stays the same while the level, the pttActive flag and the speakers change.
    // Profiler reports every commit beneath it, so no call means that no part of the taskbar
    // redrew for these values.
    callUi.getState().setHud({ owner: "dm", micGain: 0.5, pttActive: true });
    voice.getState().setVoiceSpeakingIds(new Set([1]));
  });
  expect(onRender).not.toHaveBeenCalled();
});
