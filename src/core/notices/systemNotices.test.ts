/*
 * Checks system notices on their whole way, from the store's action or a gateway event to the
 * entry, the toast and the native notice or sound. Unlike the tests of the centre, it leaves the
 * module of native notices real and replaces what lies beneath it: the desktop shell, fetch and
 * the sounds. Whether the user is looking is switched through one variable that the mocked focus
 * reads on each call.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { emptyRequestCaches } from "../api/requestCaches";
import { fakeService } from "../api/fakeService.testing";
import type { DesktopNotificationRequest, DesktopShell } from "../desktopShell";
import { emitCallLog } from "../dialogs/callLog";
import type { AuthUser } from "../records";
import { playNotificationSound } from "../sounds";
import { aUser } from "../session/aSession.testing";
import { settled } from "../aClock.testing";
import { aSignedInCentre } from "./aCentre.testing";

vi.mock("../sounds");

const show = vi.fn<(request: DesktopNotificationRequest) => Promise<void>>();
let looking = false;
let centre: Awaited<ReturnType<typeof aSignedInCentre>>;
const state = () => centre.state();

async function signedIn({ user, shell }: { user?: AuthUser; shell?: DesktopShell } = {}) {
  // The shell must be in place before the centre starts, as the start is when clicks on notices
  // are subscribed to. Undefined stands for a browser.
  window.velmoraDesktop = shell;
  centre = await aSignedInCentre(fakeService(), user);
}

function aReply(type: string) {
  const headers = new Headers({ "content-type": type });
  // Holds no more of a response than its state, its headers and its body as a blob.
  return { ok: true, headers, blob: async () => new Blob(["x"], { type }) } as Response;
}

beforeEach(() => {
  looking = false;
  // Reads looking at the time of the call, so a test may change it after the sign-in.
  vi.spyOn(document, "hasFocus").mockImplementation(() => looking);
  show.mockReset().mockResolvedValue();
  vi.stubGlobal("fetch", vi.fn<typeof fetch>().mockResolvedValue(aReply("image/png")));
});
afterEach(() => {
  centre.end();
  emptyRequestCaches();
  delete window.velmoraDesktop;
  vi.mocked(playNotificationSound).mockReset();
});

describe("a system notice", () => {
  const notice = { title: " Обновление ", text: "Готово", actionPath: "/store", category: "app" };

  // Equal notices merge into one toast with count 2, but each is shown natively, and only the
  // first with sound. The key is built from the trimmed title and the path, and the label from the
  // first two letters of the title. With no avatar the native notice still gets a picture of its
  // own as a data address.
  test("makes an entry, a toast and a native notice, sounding once in a while", async () => {
    await signedIn({ shell: { isDesktop: true, showNotification: show } });
    state().pushSystemNotification(notice);
    state().pushSystemNotification(notice);
    await vi.waitFor(() => expect(show).toHaveBeenCalledTimes(2));
    expect(state().toasts).toMatchObject([
      {
        count: 2,
        collapseKey: "system:Обновление:/store",
        data: { title: "Обновление", label: "Об", avatar: null },
      },
    ]);
    expect(show.mock.calls[0]).toEqual([
      {
        title: "Обновление",
        body: "Готово",
        icon: expect.stringMatching(/^data:/),
        tag: "system:Обновление:/store",
        sound: true,
        clickPath: "/store",
      },
    ]);
    expect(show.mock.calls[1]).toMatchObject([{ sound: false }]);
    expect(playNotificationSound).not.toHaveBeenCalled();
  });

  // Each case pushes the same notice twice, so a 1 also proves that the second sound was held back
  // by the cooldown. The single toast shows that none of these options touches what is seen in the
  // page.
  test.each<[what: string, payload: object, active: boolean, sounds: number]>([
    ["while the user looks elsewhere", {}, false, 1],
    ["while the user looks at the client", {}, true, 0],
    ["that wants to be heard anyway", { desktopWhenActive: true }, true, 1],
    ["that stays in the page", { desktop: false }, false, 0],
    ["without sound", { sound: false }, false, 0],
  ])("%s sounds in a browser: %j", async (_what, payload, active, sounds) => {
    await signedIn();
    looking = active;
    state().pushSystemNotification({ ...notice, ...payload });
    state().pushSystemNotification({ ...notice, ...payload });
    await settled();
    expect(playNotificationSound).toHaveBeenCalledTimes(sounds);
    expect(state().toasts).toHaveLength(1);
  });

  test("in do-not-disturb is an entry and no more", async () => {
    await signedIn({ user: aUser({ id: 1, status: "dnd" }) });
    state().pushSystemNotification({ tag: "update", icon: "/a.png", label: "🏆🏆🏆" });
    await settled();
    // The tag serves as the key, the icon as the avatar, and a missing title gets a default. The
    // label is cut by whole characters: each cup takes two UTF-16 units, so cutting at two units
    // would leave one cup where two are expected.
    expect(state().notifications).toMatchObject([
      {
        collapseKey: "update",
        data: { title: "Системное уведомление", avatar: "/a.png", label: "🏆🏆" },
      },
    ]);
    expect(state().toasts).toEqual([]);
    expect(playNotificationSound).not.toHaveBeenCalled();
  });
});

describe("a native notice", () => {
  test("carries its picture, fetched once, and does without one that is no picture", async () => {
    await signedIn({ shell: { isDesktop: true, showNotification: show } });
    const push = (avatar: string) => state().pushSystemNotification({ title: avatar, avatar });
    push("/a.png");
    // Lets the first picture arrive, so that the second push can take it from what is kept.
    await settled();
    push("/a.png");
    vi.mocked(fetch).mockResolvedValue(aReply("text/html"));
    push("/page");
    await vi.waitFor(() => expect(show).toHaveBeenCalledTimes(3));
    // The body "x" is "eA==" in base64. The answer of type text/html is not used as a picture, and
    // that notice goes out with null.
    expect(show.mock.calls.map(([{ icon }]) => icon)).toEqual([
      "data:image/png;base64,eA==",
      "data:image/png;base64,eA==",
      null,
    ]);
    // One request for the picture pushed twice and one for the page make two.
    expect(fetch).toHaveBeenCalledTimes(2);
  });

  test("waits no longer than a moment for its picture", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    await signedIn({ shell: { isDesktop: true, showNotification: show } });
    // A request that never ends. The notice must appear without its picture within 1500 ms instead
    // of waiting for it.
    vi.mocked(fetch).mockReturnValue(new Promise(() => {}));
    state().pushSystemNotification({ title: "Большая", avatar: "/10-mb.png" });
    await vi.advanceTimersByTimeAsync(1500);
    vi.useRealTimers();
    expect(show.mock.calls).toMatchObject([[{ title: "Большая", icon: null }]]);
  });

  test("leads, when clicked, to its page or to a window of its own", async () => {
    const open = vi.spyOn(window, "open").mockReturnValue(null);
    const moved = vi.fn<() => void>();
    window.addEventListener("popstate", moved);
    let click: (click: { clickPath?: string }) => void = () => {};
    const end = vi.fn<() => void>();
    await signedIn({
      shell: {
        onNotificationClick(callback) {
          // Keeps the callback to play a click, and returns an end function to prove that ending
          // the centre calls it.
          click = callback;
          return end;
        },
      },
    });
    // A missing or an empty path leads nowhere, and no popstate event is sent.
    click({});
    click({ clickPath: "" });
    expect(moved).not.toHaveBeenCalled();
    click({ clickPath: "/dm/5" });
    expect(moved).toHaveBeenCalledOnce();
    expect(window.location.pathname).toBe("/dm/5");
    const { key } = window.history.state as { key: string };
    // Clicking to the page already open still makes a new history entry with another key, so the
    // page can tell that it was visited again.
    click({ clickPath: "/dm/5" });
    expect(window.history.state, "another visit of the same page").not.toMatchObject({ key });
    // A full address opens in a window of its own, and its scheme is recognised in capitals, too.
    click({ clickPath: "HTTPS://velmora.test/a" });
    expect(open).toHaveBeenCalledWith("HTTPS://velmora.test/a", "_blank", "noopener");
    centre.end();
    expect(end).toHaveBeenCalledOnce();
    window.removeEventListener("popstate", moved);
  });
});

describe("the account", () => {
  const award = { key: "first", title: "Первый шаг", icon: "🏆" };
  // Null as text means no toast. Money for user 2 is not the user's, a negative amount is no gain,
  // and the reward for progress stays silent even with blanks around its reason. An award in a
  // guild adds the guild's name to the text, and its key carries the scope, so it doesn't merge
  // with the same award of the app.
  test.each<[event: string, payload: object, text: string | null, key?: string]>([
    ["wallet.updated", { userId: 1, amount: 99.5 }, "На счет зачислено 99.5.", "wallet:topup"],
    ["wallet.updated", { userId: 2, amount: 100 }, null],
    ["coins.updated", { amount: -5 }, null],
    ["coins.updated", { amount: 5, reason: " progression-reward " }, null],
    ["coins.updated", { amount: 5 }, "Баланс COINS увеличен на 5.", "coins:credit"],
    ["user.achievement.awarded", { achievement: award }, "Первый шаг", "achievement:app:first"],
    [
      "user.achievement.awarded",
      { scope: "guild", achievement: award, guild: { id: 7, name: "Клуб" } },
      "Первый шаг · Клуб",
      "achievement:guild:first",
    ],
  ])("%s %j", async (event, payload, text, collapseKey) => {
    await signedIn();
    centre.receive(event, payload);
    expect(state().toasts).toMatchObject(text === null ? [] : [{ collapseKey, data: { text } }]);
  });

  test("a new level is announced, whether or not the session has taken it first", async () => {
    await signedIn({ user: aUser({ id: 1, experienceLevel: 3 }) });
    const rise = async (experienceLevel: number, sessionFirst: boolean) => {
      // When the session takes the level first, it already equals the event's level, so a
      // comparison of these two would miss the rise.
      const merge = () => centre.session.setState({ user: aUser({ id: 1, experienceLevel }) });
      if (sessionFirst) merge();
      centre.receive("user.xp.updated", { experienceLevel });
      if (!sessionFirst) merge();
      await settled();
      return state().notifications.map(({ collapseKey }) => collapseKey);
    };
    // Starting from 3, the same level says nothing, 5 is a rise and 4 a fall without a notice.
    // Then 6 is announced with the event coming first, and it stands at the top of the list.
    expect(await rise(3, true)).toEqual([]);
    expect(await rise(5, true)).toEqual(["level:5"]);
    expect(await rise(4, true)).toEqual(["level:5"]);
    expect(await rise(6, false)).toEqual(["level:6", "level:5"]);
    // A level of 0 is no news and must not disturb the count: 7 then adds exactly one entry to
    // those for 5 and 6.
    centre.receive("user.xp.updated", { experienceLevel: 0 });
    expect(await rise(7, true)).toHaveLength(3);
  });

  // Here 0 means that no level was known yet, so going from 0 to 4 is not a rise.
  test("a first known level is no rise", async () => {
    await signedIn({ user: aUser({ id: 1, experienceLevel: 0 }) });
    centre.receive("user.xp.updated", { experienceLevel: 4 });
    expect(state().notifications).toEqual([]);
  });
});

test("a missed call leads back to its dialog, a call that ended says nothing", async () => {
  await signedIn();
  emitCallLog({ type: "ended", dialogId: 5 });
  // A name of blanks counts as missing and is replaced by a general word. The dialog's id goes
  // into both the key and the path.
  emitCallLog({ type: "missed", dialogId: 5, fromUserName: " " });
  expect(state().toasts).toMatchObject([
    {
      collapseKey: "missed-call:5",
      data: { text: "Пользователь · Откройте диалог, чтобы перезвонить.", actionPath: "/dm/5" },
    },
  ]);
  expect(playNotificationSound).not.toHaveBeenCalled();
});
