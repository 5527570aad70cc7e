/*
 * Signs a user in over a fake service, feeds gateway events in through centre.receive and checks
 * the counters, entries and toasts that the store then holds. Whatever the start asks for must be
 * answered before signedIn(), and fake timers must be installed before it too, so that the
 * centre's own timers run on them. Sounds and native notices are mocked, so what would leave the
 * page shows up as calls. The signed-in user has the id 1, and dialog 9 is known as muted from the
 * start.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { emptyRequestCaches } from "../api/requestCaches";
import { fakeService, refused } from "../api/fakeService.testing";
import type { FakeService } from "../api/fakeService.testing";
import type { DesktopWindowState } from "../desktopShell";
import { playMessageSound, playNotificationSound } from "../sounds";
import { aUser } from "../session/aSession.testing";
import { settled } from "../aClock.testing";
import { aSignedInCentre } from "./aCentre.testing";
import { onDialogMessage } from "./dialogNotices";
import { notifyDesktop } from "./nativeNotices";
import type { SystemNotificationPayload } from "./notification";

vi.mock("../sounds");
// With shouldPlayDesktopSound fixed to true, every native notice asks for sound here; how often a
// sound may repeat is left to the tests of system notices.
vi.mock("./nativeNotices", () => ({
  notifyDesktop: vi.fn<() => Promise<boolean>>(),
  shouldPlayDesktopSound: () => true,
  forgetSounds: () => {},
  followNoticeClicks: () => () => {},
}));

const boris = { id: 2, username: "Борис", avatar: "/uploads/b.png" };
const aMessage = (dialogId = 5) => ({ dialogId, fromUser: boris, preview: "Привет" });

let service: FakeService;
let centre: Awaited<ReturnType<typeof aSignedInCentre>>;
/**
 * Not done in beforeEach, because many tests change the service's answers or the timers first.
 */
const signedIn = async () => (centre = await aSignedInCentre(service));
const state = () => centre.state();

// mockReset also drops the resolved value, so false is set anew: no native notice was shown, which
// makes announce() fall back to a sound in a browser. The focus is mocked as present, so the user
// counts as looking at the client.
beforeEach(() => {
  vi.mocked(notifyDesktop).mockReset().mockResolvedValue(false);
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  service = fakeService({
    "GET /dm?limit=200": { items: [{ id: 9, name: "Поход", preference: { muted: true } }] },
  });
});
afterEach(() => {
  centre.end();
  emptyRequestCaches();
  // A shell left behind would turn the next test into one on the desktop, where announce() plays
  // no fallback sound.
  delete window.velmoraDesktop;
  vi.mocked(playMessageSound).mockReset();
  vi.mocked(playNotificationSound).mockReset();
});

describe("a message in a dialog", () => {
  test("counts, makes an entry and a toast, and sounds in a browser", async () => {
    await signedIn();
    centre.receive("dm.notify", aMessage());
    expect(state().getUnreadCount(5)).toBe(1);
    expect(state().toasts).toMatchObject([{ type: "dm", data: aMessage() }]);
    // The sound comes only after the promise of notifyDesktop has settled, so it can't be expected
    // right after the event.
    await vi.waitFor(() => expect(playMessageSound).toHaveBeenCalledOnce());
    expect(notifyDesktop).toHaveBeenCalledWith({
      title: "Сообщение от Борис",
      body: "Привет",
      icon: "/uploads/b.png",
      fallbackName: "Борис",
      clickPath: "/dm/5",
      tag: "dm:5",
      sound: true,
    });
  });

  test("leaves the screen after some seconds, and stays behind the bell", async () => {
    // Only the sweep's interval and the clock are faked. Date must be among them, as shownAt comes
    // from Date.now().
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"] });
    await signedIn();
    centre.receive("dm.notify", aMessage());
    // A toast lasts 5200 ms and the sweep runs every 800 ms, so it may go as late as 6000 ms after
    // it was shown. It is still there after 5000 and gone after 5000 + 1000, while its unread
    // entry stays.
    vi.advanceTimersByTime(5000);
    expect(state().toasts).toHaveLength(1);
    vi.advanceTimersByTime(1000);
    expect([state().toasts.length, state().unreadCount]).toEqual([0, 1]);
    vi.useRealTimers();
  });

  test("counts once, whether the service has counted it before its report came or not", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    // The service has counted the message already when its event arrives. After the next second
    // the counter must be 1, not 1 + 1.
    service.answers["GET /dm/unread"] = [{ dialogId: 5, count: 1 }];
    await signedIn();
    centre.receive("dm.notify", aMessage());
    await vi.advanceTimersByTimeAsync(1000);
    expect(state().getUnreadCount(5)).toBe(1);

    // Now the other order. The request made on connecting is held open, and the message in dialog
    // 6 arrives before the answer, which lists dialog 5 alone. That older answer must not wipe out
    // the new message: one for dialog 5 and one for dialog 6 make 2.
    let answer = (_rows: unknown): void => {};
    service.answers["GET /dm/unread"] = () => new Promise((resolve) => (answer = resolve));
    centre.connect();
    await settled();
    centre.receive("dm.notify", aMessage(6));
    answer([{ dialogId: 5, count: 1 }]);
    service.answers["GET /dm/unread"] = [5, 6].map((dialogId) => ({ dialogId, count: 1 }));
    await vi.advanceTimersByTimeAsync(1000);
    expect(state().getDialogsUnreadCount()).toBe(2);
    vi.useRealTimers();
  });

  // The removal has to clear both places, the dialog's counter and the entry behind the bell, or
  // the bell would point to a dialog that no longer exists.
  test("counts no more once its dialog is gone", async () => {
    await signedIn();
    centre.receive("dm.notify", aMessage());
    centre.receive("dm.dialog.removed", { dialogId: 5 });
    expect([state().getDialogsUnreadCount(), state().unreadCount]).toEqual([0, 0]);
  });

  // Muting takes away the toast and the native notice only. The counter, the entry and the
  // listeners of onDialogMessage work as for any other dialog.
  test("is silent in a muted dialog", async () => {
    await signedIn();
    const reload = vi.fn<() => void>();
    const endHearing = onDialogMessage(reload);
    centre.receive("dm.notify", aMessage(9));
    expect(state().getUnreadCount(9)).toBe(1);
    expect(state().notifications).toHaveLength(1);
    expect(state().toasts).toEqual([]);
    expect(notifyDesktop).not.toHaveBeenCalled();
    expect(reload).toHaveBeenCalledOnce();
    // The listener was added through the module and not through the centre, so the test removes it
    // itself.
    endHearing();
  });

  test("is silent in a dialog that was muted elsewhere while the line was cut", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    await signedIn();
    centre.disconnect();
    // The list read on reconnecting replaces what was known before the cut. Dialog 6 carries no
    // preference and counts as not muted; dialog 7 is not listed and stays undefined, which
    // differs from false.
    const items = [{ id: 5, preference: { muted: true } }, { id: 6 }];
    service.answers["GET /dm?limit=200"] = { items };
    centre.connect();
    await vi.advanceTimersByTimeAsync(1000);
    centre.receive("dm.notify", aMessage());
    expect(state().toasts).toEqual([]);
    // Of an older one the list of dialogs knows better.
    expect([5, 6, 7].map(state().isDialogMuted)).toEqual([true, false, undefined]);
    vi.useRealTimers();
  });

  // Run once with no dialog open and once with dialog 5 open. The dialog is missing from the list,
  // so whether it is muted has to be asked for, and until the answer comes a message sounds: a
  // late answer must not swallow a notice.
  test.each([
    ["another page", null],
    ["the dialog itself", 5],
  ])(
    "sounds on %s until it is known to be muted elsewhere, and again after its end",
    async (_, openId) => {
      vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
      await signedIn();
      state().setActiveDialogId(openId);
      const sounds = () => vi.mocked(playMessageSound).mock.calls.length;
      const write = async () => {
        centre.receive("dm.notify", aMessage());
        await settled();
      };
      let answer = (_record: unknown): void => {};
      // Each request replaces answer, so the call further down settles the second request, while
      // the first one never gets its reply.
      service.answers["GET /dm/dialog/5"] = () => new Promise((resolve) => (answer = resolve));
      const asked = () => service.asked.filter((line) => line === "GET /dm/dialog/5").length;
      const user = aUser({ id: 1 });
      // In do-not-disturb nothing would sound anyway, so the dialog isn't asked about either.
      centre.session.setState({ user: { ...user, status: "dnd" } });
      await write();
      centre.session.setState({ user });
      expect([sounds(), asked()]).toEqual([0, 0]);
      // Three messages in a row sound three times but share one open request.
      for (let count = 0; count < 3; count += 1) await write();
      expect([sounds(), asked()], "the answer is slow").toEqual([3, 1]);
      // After five seconds without a reply the next message asks again, which makes 4 sounds and 2
      // requests.
      await vi.advanceTimersByTimeAsync(5000);
      await write();
      expect([sounds(), asked()]).toEqual([4, 2]);
      answer({ id: 5, preference: { muted: true } });
      await settled();
      service.asked.length = 0;
      // Once the mute is known, twenty messages cause neither a sound nor a request.
      for (let count = 0; count < 20; count += 1) await write();
      expect([sounds(), service.asked], "a muted dialog may be a busy one").toEqual([4, []]);
      // What was learnt holds for a limited time only. Thirty seconds later a message sounds
      // again, the fifth, so a mute that has ended elsewhere doesn't silence the dialog for good.
      await vi.advanceTimersByTimeAsync(30_000);
      await write();
      expect(sounds()).toBe(5);
      vi.useRealTimers();
    },
  );

  test("asks for one list when many groups change", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    await signedIn();
    // Lets the requests of the start pass, so that those counted below come from the refresh
    // events alone.
    await vi.advanceTimersByTimeAsync(1000);
    service.asked.length = 0;
    for (let count = 0; count < 20; count += 1) centre.receive("dm.dialogs.refresh", {});
    await vi.advanceTimersByTimeAsync(1000);
    expect(service.asked.filter((one) => one === "GET /dm?limit=200")).toHaveLength(1);
    vi.useRealTimers();
  });

  test("rings no more after a mute that the list on its way does not know", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    await signedIn();
    await vi.advanceTimersByTimeAsync(1000);
    centre.receive("dm.notify", aMessage());
    // The mute is set right after the message, while requests may still be out. Their answers know
    // nothing of it and must not overwrite it.
    state().setDialogMuted(5, true);
    await settled();
    expect(state().isDialogMuted(5)).toBe(true);
    vi.useRealTimers();
  });

  test("is read here as soon as it was read elsewhere", async () => {
    await signedIn();
    for (const id of [5, 6]) centre.receive("dm.notify", aMessage(id));
    // The event reports whoever has read. User 2 is the other side, so the user's own counter
    // stays; only the event with his own id 1 clears dialog 5, and dialog 6 keeps its one unread
    // message.
    centre.receive("dm:5:read", { dialogId: 5, userId: 2 });
    expect(state().getUnreadCount(5), "by its author").toBe(1);
    centre.receive("dm:5:read", { dialogId: 5, userId: 1 });
    expect([5, 6].map(state().getUnreadCount)).toEqual([0, 1]);
    expect(state().unreadCount).toBe(1);
  });

  test("follows do-not-disturb as it stands when the message comes", async () => {
    await signedIn();
    // The status is changed in the session after the centre has started, so it must be looked up
    // for each message and not remembered. The second message merges into the first entry and
    // still gets a toast.
    centre.session.setState({ user: aUser({ id: 1, status: "dnd" }) });
    centre.receive("dm.notify", aMessage());
    expect([state().notifications.length, state().toasts.length]).toEqual([1, 0]);
    centre.session.setState({ user: aUser({ id: 1 }) });
    centre.receive("dm.notify", aMessage());
    expect(state().toasts).toHaveLength(1);
  });

  test("is nothing new while the user looks at the dialog", async () => {
    let report: (state: DesktopWindowState) => void = () => {};
    window.velmoraDesktop = {
      isDesktop: true,
      // Keeps the callback, so that the test can minimize and restore the window by calling
      // report.
      onWindowState(callback) {
        report = callback;
        return undefined;
      },
    };
    await signedIn();
    state().setActiveDialogId(5);
    centre.receive("dm.notify", aMessage());
    expect(state().notifications).toEqual([]);
    // The document still claims to have the focus, yet a minimized window means that the user
    // isn't looking: the message counts although its dialog is open.
    report({ minimized: true });
    centre.receive("dm.notify", aMessage());
    expect([state().getUnreadCount(5), state().unreadCount]).toEqual([1, 1]);
    // Coming back with the dialog still open reads it, both in the counter and behind the bell.
    report({ minimized: false });
    expect([state().getUnreadCount(5), state().unreadCount]).toEqual([0, 0]);
    // One native notice for the two messages. notifyDesktop resolves to false here as well, but
    // inside the desktop shell no sound of the page takes its place.
    await vi.waitFor(() => expect(notifyDesktop).toHaveBeenCalledOnce());
    expect(playMessageSound).not.toHaveBeenCalled();
  });
});

test("a friend request that was answered elsewhere leaves the list", async () => {
  await signedIn();
  for (const id of [3, 4, 5]) {
    centre.receive("friends.request.incoming", { request: { id, fromUser: boris } });
  }
  // The two events carry the id differently, in request.id and in requestId, and both forms must
  // find their entry.
  centre.receive("friends.request.accepted", { request: { id: 3 } });
  centre.receive("friends.request.rejected", { requestId: 4 });
  expect(state().notifications).toMatchObject([{ data: { requestId: 5 } }]);
  // An answer given while the line was cut sends no event afterwards, so the requests are compared
  // with the service again on connecting, and the entry of request 5 goes.
  centre.disconnect();
  centre.connect();
  await settled();
  expect(state().notifications, "while there was no line").toEqual([]);
});

// Each row gives an event, its payload, and the type, title and path expected of it. The same
// support event stands twice, because its kind chooses the title.
test.each<[event: string, payload: object, type: string, title: string, leadsTo: string]>([
  [
    "friends.request.incoming",
    { request: { id: 3, fromUser: boris } },
    "friend",
    "Новая заявка в друзья",
    "/dm?view=requests",
  ],
  [
    "support.ticket.new",
    { ticketId: 3, kind: "message" },
    "support",
    "Новое сообщение в тикете",
    "/apanel?tab=support&ticket=3",
  ],
  [
    "support.ticket.new",
    { ticketId: 3, kind: "ticket" },
    "support",
    "Новый тикет в поддержке",
    "/apanel?tab=support&ticket=3",
  ],
  [
    "support.ticket.reply",
    { ticketId: 3 },
    "support-reply",
    "Ответ поддержки",
    "/support?ticket=3",
  ],
  [
    "guild.invite",
    { inviteId: 3, fromUser: boris },
    "guild-invite",
    "Приглашение на сервер",
    "/guilds?tab=invites",
  ],
])("%s %j makes an entry of the type %s", async (event, payload, type, title, clickPath) => {
  await signedIn();
  // A missing payload and one without an id must raise nothing and must not throw. Had either made
  // a notice, the single toast with count 1 or the single sound below would fail.
  centre.receive(event, undefined);
  centre.receive(event, { request: {} });
  centre.receive(event, payload);
  expect(state().toasts).toMatchObject([{ type, collapseKey: `${type}:3`, count: 1 }]);
  expect(notifyDesktop).toHaveBeenCalledWith(expect.objectContaining({ title, clickPath }));
  await vi.waitFor(() => expect(playNotificationSound).toHaveBeenCalledOnce());
});

// An invitation that was pending at the sign-in is listed without a toast. The event for the same
// invitation then finds it known, so the count stays 1 instead of rising to 2.
test("an invitation makes one entry, a silent one when it waited for the sign-in", async () => {
  service.answers["GET /invites/pending"] = [{ id: 4, guild: { name: "Клуб" }, fromUser: boris }];
  await signedIn();
  expect([state().notifications.length, state().toasts.length]).toEqual([1, 0]);
  centre.receive("guild.invite", { inviteId: 4, guild: { name: "Клуб" }, fromUser: boris });
  expect(state().notifications).toMatchObject([{ count: 1 }]);
});

describe("a group that others made", () => {
  const participants = [1, 2, 3, 4, 5].map((id) => ({
    user: { id, username: `u${id}`, tag: "T" },
  }));
  const group = { id: 8, isGroup: true, ownerId: 2, participants };

  // A text of null means that the user is told nothing. Without a name the group is called after
  // its first three other people: of u1 to u5 the user himself, u1, is left out and u5 is cut off.
  // A given name is trimmed, and the cause may come as reason or in reasons.
  test.each<[what: string, dialog: object, event: object, text: string | null]>([
    ["without a name", group, { reason: "group-created" }, "u2, u3, u4"],
    ["with a name", { ...group, name: " Поход " }, { reasons: ["participants-added"] }, "Поход"],
    ["of the user", { ...group, ownerId: 1 }, { reason: "group-created" }, null],
    ["for another reason", group, { reason: "updated" }, null],
    ["that is a dialog of two", { ...group, isGroup: false }, { reason: "group-created" }, null],
    ["that is known", { ...group, id: 9 }, { reason: "participants-added" }, null],
  ])("%s", async (_what, dialog, event, text) => {
    service.answers["GET /dm/dialog/8"] = dialog;
    await signedIn();
    const push = vi.fn<(payload: SystemNotificationPayload) => void>();
    // Replaces the action after the centre has put its own into the store, so the payload is seen
    // before it becomes an entry.
    centre.notices.setState({ pushSystemNotification: push });
    centre.receive("dm.dialogs.refresh", { dialogId: (dialog as typeof group).id, ...event });
    await settled();
    expect(push.mock.calls.map(([payload]) => payload.text)).toEqual(text === null ? [] : [text]);
  });
});

test("who is removed from a group is told so, and who leaves it knows", async () => {
  await signedIn();
  const push = vi.fn<(payload: SystemNotificationPayload) => void>();
  centre.notices.setState({ pushSystemNotification: push });
  // Neither case is news to the user: somebody else was removed, or he left by himself. Only his
  // own id together with kicked tells him something.
  for (const left of [
    { userId: 2, kicked: true },
    { userId: 1, kicked: false },
  ]) {
    centre.receive("dm:9:participant.left", left);
  }
  expect(push).not.toHaveBeenCalled();
  centre.receive("dm:9:participant.left", { userId: 1, kicked: true });
  const [told] = push.mock.lastCall!;
  expect(told).toMatchObject({ title: "Вас исключили из группы", text: "Поход" });

  service.answers["GET /dm/dialog/9"] = { id: 9, name: "Поход", isGroup: true, ownerId: 2 };
  // The removal makes the client forget dialog 9. Without it the group would still be known, and
  // being added again would go unannounced, as in the table above.
  centre.receive("dm.dialog.removed", { dialogId: 9 });
  centre.receive("dm.dialogs.refresh", { dialogId: 9, reason: "participants-added" });
  await settled();
  expect(push.mock.lastCall![0].title, "and when he is back").toBe("Вас добавили в группу");
});

test("what is unread is asked for again when the service has failed to tell", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  // The other unread lists are answered, so that only the refused one has a reason to be asked for
  // again.
  Object.assign(service.answers, { "GET /guilds": [], "GET /messages/unread/channels": [] });
  service.answers["GET /dm/unread"] = refused(500);
  await signedIn();
  service.answers["GET /dm/unread"] = [{ dialogId: 5, count: 3 }];
  await vi.advanceTimersByTimeAsync(30_000);
  expect(state().getUnreadCount(5)).toBe(3);
  service.asked.length = 0;
  // After one success the repeating stops: a whole minute passes without a request.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(service.asked).toEqual([]);
  vi.useRealTimers();
});

test("what is found out late for a user who has left disturbs nobody", async () => {
  // The number may stand in count or in unreadCount. A dialog with 0 gets no counter at all.
  service.answers["GET /dm/unread"] = [
    { dialogId: 5, count: 3 },
    { dialogId: 6, unreadCount: 0 },
  ];
  await signedIn();
  expect([...state().dialogCounters]).toEqual([[5, 3]]);
  // The centre keeps the id 1 it was made with. Once the session holds user 2, isDoNotDisturb is
  // true for it, so a late notice gives neither a toast nor a native notice.
  centre.session.setState({ user: aUser({ id: 2 }) });
  centre.end();
  expect(centre.listenerCount()).toBe(0);
  state().pushSystemNotification({ title: "Вас добавили в группу", text: "Поход" });
  expect(state().toasts).toEqual([]);
  expect(notifyDesktop).not.toHaveBeenCalled();
});
