/*
 * Renders the signed-in frame, or its phone bar alone, with a mocked socket and a service that
 * answers null. A faked media query decides between the phone and the desktop layout and can
 * change while the frame is mounted. The tests then look at what the frame does beyond its own
 * markup: flags on the body, socket calls, log lines and the state of the page inside it.
 */
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { useContext, useState } from "react";
import type { ContextType } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { apiClient } from "../core/api/apiClient";
import { DmCallContext } from "../calls/dmCallContext";
import { connectSocket, disconnectSocket, socket } from "../core/gateway/socket";
import { recoverFromChunkLoadError } from "../core/lazyImport";
import AppLayout from "./AppLayout";
import { MobileBottomNav } from "./MobileBottomNav";
import { renderInFrame } from "./renderInFrame.testing";

vi.mock("../core/gateway/socket");

let log: string[];

beforeEach(() => {
  localStorage.clear();
  log = [];
  // The routing log arrives here; only the first argument of each call is kept.
  vi.spyOn(console, "info").mockImplementation((text) => void log.push(String(text)));
  vi.spyOn(apiClient, "get").mockResolvedValue({ data: null });
});
afterEach(cleanup);

/** A window that can be narrowed past the phone layout's width. */
function aWindow() {
  const listeners = new Set<() => void>();
  // One object serves every query. Its answer is changed in place, so whoever asks again after the
  // listeners were called sees the new one.
  const phoneQuery = {
    matches: false,
    addEventListener: (_: string, listener: () => void) => listeners.add(listener),
    removeEventListener: (_: string, listener: () => void) => listeners.delete(listener),
  };
  vi.stubGlobal("matchMedia", () => phoneQuery);
  return (isPhone: boolean) => {
    phoneQuery.matches = isPhone;
    // Within act, so that React has rendered the other layout before the test looks.
    act(() => listeners.forEach((listener) => listener()));
    fireEvent(window, new Event("resize"));
  };
}

test("narrowing the window swaps the bar and nothing else", async () => {
  const narrow = aWindow();
  function Page() {
    // The count lives in the page itself and would be back at 0 if narrowing mounted the page
    // anew.
    const [presses, setPresses] = useState(0);
    return <button onClick={() => setPresses(presses + 1)}>Нажато: {presses}</button>;
  }
  await renderInFrame(
    <AppLayout>
      <Page />
    </AppLayout>,
  );
  fireEvent.click(screen.getByText("Нажато: 0"));
  expect(screen.getByTitle("Выйти")).toBeDefined();
  expect(document.body.dataset.mobile).toBe("false");

  narrow(true);
  expect(screen.queryByTitle("Выйти")).toBeNull();
  expect(screen.getByTitle("Чаты")).toBeDefined();
  expect(document.body.dataset.mobile).toBe("true");
  expect(screen.getByText("Нажато: 1")).toBeDefined();

  // The height is taken anew when the phone is turned: 412 becomes "412px".
  vi.stubGlobal("innerHeight", 412);
  fireEvent(window, new Event("orientationchange"));
  expect(document.documentElement.style.getPropertyValue("--viewport-height")).toBe("412px");
});

test("everybody listens before the connection begins, which the frame holds", async () => {
  aWindow();
  // The mock is shared by the whole file, so the count has to start from zero.
  vi.mocked(disconnectSocket).mockClear();
  const on = vi.spyOn(socket, "on");
  const heard = new Promise<string[]>((tell) => {
    vi.mocked(connectSocket).mockImplementation(() => {
      // The microtask runs once the code that called connectSocket has finished. A listener added
      // in that same run still counts, one added later is missed.
      queueMicrotask(() => tell(on.mock.calls.map(([event]) => event)));
    });
  });
  const { view } = await renderInFrame(<AppLayout>Страница</AppLayout>);
  const toldOnce = ["users.online", "users.status", "users.activity"];
  expect(await heard).toEqual(
    expect.arrayContaining([...toldOnce, "dm.voice.invite", "voice.invite"]),
  );
  // While the frame is mounted the connection must hold; only unmounting may end it, and just
  // once.
  expect(disconnectSocket).not.toHaveBeenCalled();
  view.unmount();
  expect(disconnectSocket).toHaveBeenCalledTimes(1);
});

test("the phone's chats count the messages that wait there, and no other notice", async () => {
  // Narrowed before the first render, so the bar begins in the phone layout.
  aWindow()(true);
  const { notices } = await renderInFrame(<MobileBottomNav />);
  const data = { title: "Пропущенный звонок", text: "", actionPath: "", avatar: null, label: "" };
  act(() => {
    const { addNotification, countDialogMessage } = notices.getState();
    const missed = {
      type: "system",
      collapseKey: "call",
      data: { ...data, category: "" },
    } as const;
    // A missed call is a notice but no message, so it must leave the badge alone.
    addNotification(missed, { showToast: false });
    // Dialog 5 counts twice and dialog 6 once, which makes 3. Reading dialog 5 takes away its 2
    // and leaves 1.
    for (const dialogId of [5, 5, 6]) countDialogMessage(dialogId);
  });
  expect(screen.getByRole("button", { name: "Чаты", description: "3" })).toBeDefined();
  act(() => notices.getState().markDialogRead(5));
  expect(screen.getByRole("button", { name: "Чаты", description: "1" })).toBeDefined();
});

test("a call holds the page and counts as activity, on a phone too", async () => {
  aWindow()(true);
  const emit = vi.spyOn(socket, "emit");
  Object.assign(socket, { connected: true });
  let call!: NonNullable<ContextType<typeof DmCallContext>>;
  function Page() {
    // Hands the provider's store out to the test, which has no other way into it.
    call = useContext(DmCallContext)!;
    return null;
  }
  await renderInFrame(
    <AppLayout>
      <Page />
    </AppLayout>,
  );
  const { callState } = call.getState();
  // Only the status changes; the rest of the call's state is kept.
  await act(async () => call.setState({ callState: { ...callState, status: "connected" } }));
  expect(emit).toHaveBeenCalledWith("presence.activity");
  // During a call the failed import of a chunk must not be recovered from.
  expect(recoverFromChunkLoadError(new Error("Loading chunk 5 failed"))).toBe(false);
});

test("wears the stored theme and follows a new one", async () => {
  aWindow();
  // A flag left on the body from before; it has to go, as no value is stored for it.
  document.body.dataset.chatBubble = "old";
  localStorage.setItem("uiChatLayout", "right");
  await renderInFrame(<AppLayout>Страница</AppLayout>);
  const { theme, chatLayout, chatBubble, desktop } = document.body.dataset;
  // No theme is stored yet, so "dark" is the default. Dataset values are text, hence "false" in
  // quotes.
  expect([theme, chatLayout, chatBubble, desktop]).toEqual(["dark", "left", undefined, "false"]);

  localStorage.setItem("uiTheme", "sepia");
  // Writing to localStorage fires no storage event in the same window, so the change has to be
  // announced.
  fireEvent(window, new Event("ui-theme-changed"));
  expect(document.body.dataset.theme).toBe("sepia");
});

test("logs each address once, without its secrets", async () => {
  aWindow();
  await renderInFrame(<AppLayout>Страница</AppLayout>, { path: "/guilds/5?channel=12&token=abc" });
  // The list has exactly one entry, though the frame may render often. The channel stays readable,
  // the token's value is masked.
  expect(log.filter((entry) => entry.includes("transitionTo"))).toEqual([
    "[Routing/Utils] transitionTo - /guilds/5?channel=12&token=***",
  ]);
});
