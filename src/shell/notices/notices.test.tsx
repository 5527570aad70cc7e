/*
 * Checks the bell with its list and the toasts together, since both draw from one notices store.
 * The tests that draw start with `shown`, which renders both, adds events to the store and sets
 * the shared `frame` that `place` and `unread` read. They then press something and compare the
 * address, the unread count and the notices left. The fake service is also shared and is replaced
 * before each test, so the friend-request tests can set refusals that don't last. The closing
 * table checks how previews are shortened and draws nothing.
 */
import { act, cleanup, fireEvent, screen, within } from "@testing-library/react";
import userEvent, { PointerEventsCheckLevel } from "@testing-library/user-event";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import { buildPreview } from "../../core/notices/noticeKinds";
import type { NewNotification } from "../../core/notices/notification";
import { UserProfileContext } from "../../ui/people/userProfileContext";
import { renderInFrame } from "../renderInFrame.testing";
import { NotificationBell } from "./NotificationBell";
import { NotificationsToasts } from "./NotificationsToasts";

const boris = { id: 2, username: "Борис" };
const aMessage: NewNotification = {
  type: "dm",
  collapseKey: "dm:5",
  data: { dialogId: 5, fromUser: boris, preview: "Привет" },
};
const inChannel: NewNotification = {
  type: "guild-message",
  collapseKey: "channel:10",
  data: { channelId: 10, channelName: "общий", guildId: 7, guildName: "Клуб", preview: "Кто тут?" },
};
const aRequest: NewNotification = {
  type: "friend",
  collapseKey: "friend:3",
  data: { requestId: 3, fromUser: boris },
};

let service: FakeService;
let frame: Awaited<ReturnType<typeof renderInFrame>>;
const openProfile = vi.fn<(user: unknown) => void>();

/** The bell and the toasts after these events. */
async function shown(...events: NewNotification[]) {
  frame = await renderInFrame(
    <UserProfileContext value={{ openProfile, canOpenProfile: true }}>
      <NotificationBell />
      <NotificationsToasts />
    </UserProfileContext>,
  );
  // Inside `act`, so the bell and the toasts have been redrawn with all the events before a test
  // looks at them.
  act(() => {
    for (const event of events)
      frame.notices.getState().addNotification(event, { showToast: true });
  });
  // Toasts let presses through at first, and nobody waits here.
  return userEvent.setup({ pointerEventsCheck: PointerEventsCheckLevel.Never });
}
/**
 * The count is not part of the button's name, so this finds the bell at any count; tests read the
 * number from its text or description.
 */
const bell = () => screen.getByRole("button", { name: "Уведомления" });
const toasts = () => [...document.querySelectorAll<HTMLElement>(".toast-item")];
/**
 * Empty while the list is closed, so a test has to press the bell before it reads rows.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>(".notification-item")];
/**
 * Joins path and query, so that a target such as `/support?ticket=4` is compared as one string.
 */
const place = () => frame.path().pathname + frame.path().search;
const unread = () => frame.notices.getState().unreadCount;

beforeEach(() => {
  service = fakeService();
  // The mock is made once for the module; without a reset, its calls would add up across tests.
  openProfile.mockReset();
});
afterEach(() => {
  cleanup();
  // One test sets this global, and the tests after it would otherwise run as if in the desktop
  // shell.
  delete window.velmoraDesktop;
});

// The first column is the whole accessible name of the toast's button. `/homepage` is also where
// `renderInFrame` starts, so those rows expect the user to end up where they were. The channel
// without a guild id is one of them, and its missing name is replaced by "канал".
test.each<[says: string, leadsTo: string, event: NewNotification]>([
  ["Новое сообщение от Борис Привет", "/dm/5", aMessage],
  ["Новая заявка в друзья Борис", "/dm", aRequest],
  [
    "Новое сообщение в тикете Ау",
    "/apanel?tab=support&ticket=4",
    { type: "support", collapseKey: "s", data: { ticketId: 4, kind: "message", preview: "Ау" } },
  ],
  [
    "Ответ поддержки",
    "/support?ticket=4",
    { type: "support-reply", collapseKey: "r", data: { ticketId: 4 } },
  ],
  [
    "Приглашение на сервер Сервер · от Борис",
    "/guilds?tab=invites",
    { type: "guild-invite", collapseKey: "i", data: { inviteId: 6, fromUser: boris } },
  ],
  ["#общий · Клуб Кто тут?", "/guilds/7", inChannel],
  ["#канал ·", "/homepage", { ...inChannel, data: { channelId: 10, guildName: "" } }],
  [
    "Обновление Готово",
    "/homepage",
    {
      type: "system",
      collapseKey: "u",
      data: {
        title: "Обновление",
        text: "Готово",
        actionPath: "",
        avatar: null,
        label: "",
        category: "",
      },
    },
  ],
])('the toast "%s" leads to %s', async (says, leadsTo, event) => {
  const user = await shown(event);
  expect(screen.getByRole("button", { name: "Уведомления", description: "1" })).toBeDefined();
  await user.click(within(toasts()[0]!).getByRole("button", { name: says }));
  expect(place()).toBe(leadsTo);
  // Opening the notice from its toast both removes the toast and counts the notice as read.
  expect([toasts().length, unread()]).toEqual([0, 0]);
});

test("a channel's notice makes its guild's page open the channel, and clears its badge", async () => {
  const user = await shown(inChannel);
  // Gives the channel an unread message, so that the 0 expected below shows a clearing.
  frame.notices.getState().countChannelMessage(10);
  await user.click(bell());
  await user.click(within(rows()[0]!).getByRole("button"));
  // The guild's address doesn't name the channel, so it is handed over through the voice store.
  expect(frame.voice.getState().focusChannelId).toBe(10);
  expect(frame.notices.getState().getChannelUnreadCount(10)).toBe(0);
  expect(rows(), "the list has closed").toEqual([]);
});

test("the sender's name opens a profile and leaves the notice alone", async () => {
  const user = await shown(aMessage);
  await user.click(within(toasts()[0]!).getByRole("button", { name: "Борис" }));
  await user.click(bell());
  await user.click(within(rows()[0]!).getByRole("button", { name: "Борис" }));
  expect(openProfile).toHaveBeenCalledTimes(2);
  // The address, the unread count and the toast are as before, although the name was pressed in
  // both places.
  expect([place(), unread(), toasts().length]).toEqual(["/homepage", 1, 1]);
  // HTML forbids a button within a button, so the name's button can't sit inside the one that
  // opens the notice.
  expect(document.querySelector("button button")).toBeNull();
});

describe("a friend request", () => {
  async function press(name: string): Promise<void> {
    fireEvent.click(screen.getByRole("button", { name }));
    // Lets the request and the redraw after it finish before the test goes on.
    await act(() => settled());
  }

  test("goes when it is answered, and stays when the answer fails", async () => {
    const user = await shown(aRequest);
    await user.click(bell());
    // A 500 leaves open whether the request was answered, so its row has to stay for another try.
    service.answers["POST /friends/accept/3"] = refused(500);
    await press("Принять");
    expect(rows()).toHaveLength(1);
    await press("Отклонить");
    expect(service.asked).toEqual(["POST /friends/accept/3", "POST /friends/reject/3"]);
    expect(rows()).toEqual([]);
    expect(screen.getByText("Новых уведомлений нет")).toBeDefined();
  });

  test("goes also when it was answered elsewhere while nobody could tell", async () => {
    const user = await shown(aRequest);
    await user.click(bell());
    // Unlike the 500 above, a 404 means that there is no such request to answer any more, so the
    // row goes.
    service.answers["POST /friends/accept/3"] = refused(404);
    await press("Принять");
    expect(rows()).toEqual([]);
  });
});

test("the list holds twelve entries and reads all of them", async () => {
  // Separate collapse keys make these fifteen notices, three more than the list shows.
  const user = await shown(
    ...Array.from({ length: 15 }, (_, index) => ({ ...aMessage, collapseKey: `dm:${index}` })),
  );
  expect(bell().textContent).toBe("15");
  await user.click(bell());
  expect(rows()).toHaveLength(12);
  await user.click(screen.getByRole("button", { name: "Прочитать все" }));
  // Had only the twelve visible rows been read, the bell would still show 3.
  expect(bell().textContent).toBe("");
  expect(rows().every((row) => row.classList.contains("read"))).toBe(true);
});

test("the desktop shell shows no toasts", async () => {
  // Set before drawing. The event still reaches the store, so the bell counts it although no toast
  // appears.
  window.velmoraDesktop = { isDesktop: true };
  await shown(aMessage);
  expect(toasts()).toEqual([]);
  expect(bell().textContent).toBe("1");
});

// The limit is 80 UTF-16 units, and the dots come on top of it. In the last row the emoji takes
// units 80 and 81, so a plain cut at 80 would keep half of it; the whole emoji is dropped and 79
// letters remain.
test.each([
  [null, ""],
  ["я".repeat(80), "я".repeat(80)],
  ["я".repeat(81), `${"я".repeat(80)}...`],
  [`${"я".repeat(79)}😀`, `${"я".repeat(79)}...`],
])("the preview of %j", (text, preview) => {
  expect(buildPreview(text)).toBe(preview);
});
