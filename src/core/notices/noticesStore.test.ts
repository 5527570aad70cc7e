/*
 * Checks the notices store through its public state: how entries merge and are read, how toasts
 * age, and how guild modes are stored and shared between tabs. Each test gets a new store for user
 * 7, a clock that stands still until it is advanced, and storage emptied after the test before.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { createNoticesStore } from "./noticesStore";
import type { NoticesStore } from "./noticesStore";
import type { NewNotification } from "./notification";

let notices: NoticesStore;
beforeEach(() => {
  vi.useFakeTimers();
  notices = createNoticesStore(7);
});
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

function message(dialogId: number, preview = "Привет"): NewNotification {
  return { type: "dm", collapseKey: `dm:${dialogId}`, data: { dialogId, preview } };
}
/**
 * Returns the list as it is after the last entry, newest first.
 */
function add(...entries: NewNotification[]) {
  for (const entry of entries) notices.getState().addNotification(entry, { showToast: true });
  return notices.getState().notifications;
}

describe("entries", () => {
  test("events of one key are one entry, which comes to the front unread", () => {
    // Dialog 1 comes twice and so ends up in front with a count of 2. Once it is read, only dialog
    // 2 is unread.
    const [first] = add(message(1), message(2), message(1));
    notices.getState().markRead(first!.id);
    expect(notices.getState().unreadCount).toBe(1);
    add(message(2), message(1, "Ты тут?"));
    expect(notices.getState().notifications).toMatchObject([
      { id: first!.id, read: false, count: 3, data: { dialogId: 1, preview: "Ты тут?" } },
      { count: 2, data: { dialogId: 2 } },
    ]);
    expect(notices.getState().unreadCount).toBe(2);
  });

  test("the list holds fifty, an entry counts to ninety-nine", () => {
    const ids = Array.from({ length: 51 }, (_, index) => index + 1);
    const list = add(...ids.map((id) => message(id)));
    expect(list).toHaveLength(50);
    // Dialog 1 was the oldest of the 51 and has dropped out.
    expect(list.at(-1)?.collapseKey).toBe("dm:2");
    // Dialog 51 already counts 1, so 100 more would make 101 without the limit.
    expect(add(...Array.from({ length: 100 }, () => message(51)))[0]?.count).toBe(99);
  });

  test("reading a dialog reads its entry and its counter, whatever form the id has", () => {
    add(message(1), message(2));
    const { countDialogMessage, markDialogRead, markAllRead, getUnreadCount } = notices.getState();
    // Counters are kept apart from entries: adding an entry doesn't raise them.
    countDialogMessage(1);
    countDialogMessage(1);
    countDialogMessage(2);
    expect(getUnreadCount("1")).toBe(2);
    markDialogRead("1");
    expect([getUnreadCount(1), getUnreadCount(2)]).toEqual([0, 1]);
    // Dialog 2 was added last and stands first, still unread.
    expect(notices.getState().notifications.map(({ read }) => read)).toEqual([false, true]);
    markAllRead();
    expect(getUnreadCount(2)).toBe(0);
    expect(notices.getState().unreadCount).toBe(0);
  });

  test("reading what is read draws nothing anew", () => {
    add(message(1));
    // Opening the dialog already reads it, and this happens before the subscription. The same
    // calls below must then leave every value identical, or subscribers would be called.
    notices.getState().setActiveDialogId(1);
    const draw = vi.fn<() => void>();
    notices.subscribe(draw);
    notices.getState().markDialogRead(1);
    notices.getState().setActiveDialogId(1);
    notices.getState().expireToasts();
    expect(draw).not.toHaveBeenCalled();
  });
});

test("a toast raised again keeps its place on screen and lives anew", () => {
  add(message(1), message(2), message(3), message(4), message(5));
  const before = notices.getState().toasts;
  expect(before.map(({ collapseKey }) => collapseKey)).toEqual(["dm:5", "dm:4", "dm:3", "dm:2"]);
  vi.advanceTimersByTime(5000);
  add(message(3));
  // The toast of dialog 3 was third and is now first, under the same id.
  expect(notices.getState().toasts[0]?.toastId).toBe(before[2]?.toastId);
  // The other toasts are now 5200 ms old, that of dialog 3 only 200 ms. Nothing goes until
  // `expireToasts` is called.
  vi.advanceTimersByTime(200);
  notices.getState().expireToasts();
  expect(notices.getState().toasts.map(({ collapseKey }) => collapseKey)).toEqual(["dm:3"]);
  notices.getState().dismissToast(before[2]!.toastId);
  expect(notices.getState().toasts).toEqual([]);
});

describe("guild modes", () => {
  test("are kept for each user, and only where they differ from all", () => {
    const { setGuildNotificationMode } = notices.getState();
    setGuildNotificationMode("12", "mentions");
    setGuildNotificationMode(40, "off");
    // 0 is no id, so this call changes nothing.
    setGuildNotificationMode(0, "off");
    setGuildNotificationMode(40, "all");
    expect(localStorage.getItem("guildNotificationModes:7")).toBe('{"12":"mentions"}');
    const modeFor = (userId: number) =>
      createNoticesStore(userId).getState().getGuildNotificationMode(12);
    // A new store reads the modes from storage when it is created.
    expect([modeFor(8), modeFor(7)]).toEqual(["all", "mentions"]);
  });

  test("hold in every tab, and none overwrites another's", () => {
    const otherTab = createNoticesStore(7);
    const end = notices.getState().followModes();
    otherTab.getState().setGuildNotificationMode(12, "off");
    const [key, newValue] = ["guildNotificationModes:7", '{"12":"off"}'];
    // Browsers send this event only to other documents. Both stores share one window here, so the
    // test sends it by hand.
    window.dispatchEvent(new StorageEvent("storage", { key, newValue }));
    expect(notices.getState().getGuildNotificationMode(12)).toBe("off");
    end();
    // Neither store hears of the other any more. Each reads storage again before it writes, which
    // is why all three guilds survive.
    notices.getState().setGuildNotificationMode(40, "off");
    otherTab.getState().setGuildNotificationMode(5, "mentions");
    // Objects list whole-number keys in ascending order, so 5 comes first although it was set
    // last.
    expect(localStorage.getItem(key)).toBe('{"5":"mentions","12":"off","40":"off"}');
  });

  test("skip what makes no sense in storage", () => {
    // "x" and "-1" are no ids, and "loud" counts as "all", which isn't kept.
    localStorage.setItem("guildNotificationModes:7", '{"x":"off","-1":"off","3":"loud","4":"off"}');
    localStorage.setItem("guildNotificationModes:8", "{");
    const modesOf = (userId: number) => [
      ...createNoticesStore(userId).getState().guildNotificationModes,
    ];
    expect([modesOf(7), modesOf(8)]).toEqual([[[4, "off"]], []]);
  });
});
