/*
 * Runs the work of a signed-in session against a mocked HTTP client, desktop shell and gateway,
 * and checks what it changes in the user and what it sends. `start` begins the work; the tests
 * then drive it from outside with gateway events, connections, page events and detected games.
 * They read the outcome from the session's user, the calls of `getMe` and the list `sent`. The
 * work listens on `window`, which the tests share, so `end` must run after each of them.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { settled } from "../aClock.testing";
import { apiClient } from "../api/apiClient";
import type { GameActivityConfig } from "../desktopShell";
import { formatExactTime } from "../dates";
import { aGateway } from "../gateway/aGateway.testing";
import type { PresenceActivity } from "../records";
import { aSignedInSession, aUser } from "./aSession.testing";
import { explainBlock } from "./accountEvents";
import { DEFAULT_GAME_ACTIVITY_BLOCKLIST } from "./gameActivitySettings";
import { resolveActivitySteamUrl } from "./recognizedGames";
import { createSignedInWork } from "./signedInWork";
import { whileSignedIn } from "./whileSignedIn";

/**
 * Only the first game can be recognized, and only once the spaces around its file name are
 * trimmed. The second has no file to look for, and the third is inactive and carries a script
 * instead of a web address.
 */
const GAMES = [
  {
    id: 1,
    name: "Пасьянс",
    exe: " solitaire.exe ",
    active: true,
    steamUrl: "https://store.test/1",
  },
  { id: 2, name: "Без файла", exe: "", active: true },
  { id: 3, name: "Снятая", exe: "old.exe", active: false, steamUrl: "javascript:alert(1)" },
];
const config = vi.fn<(config: GameActivityConfig) => Promise<void>>();
/**
 * The callback that the work hands to the desktop shell; calling it plays a detection.
 */
let detect: (report: { activity: PresenceActivity | null }) => void;
let end: () => void;

// Only `Date` is faked, so timeouts still run for real while tests step through the 15-second
// limits. The limits count from 0, so at 1_000_000 the first call of each is due.
beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ toFake: ["Date"], now: 1_000_000 });
  vi.spyOn(apiClient, "get").mockResolvedValue({ data: GAMES });
  config.mockReset();
  config.mockResolvedValue();
  window.velmoraDesktop = {
    setGameActivityConfig: config,
    onGameActivity(callback) {
      detect = callback as typeof detect;
      return () => {};
    },
  };
});

afterEach(() => {
  end();
  vi.useRealTimers();
  delete window.velmoraDesktop;
});

/**
 * The user is already signed in, so the work begins within this call, and its first activity
 * report uses up the limit at 1_000_000 though nothing is connected yet. Clearing `getMe` leaves
 * only later loads to be counted.
 */
async function start() {
  const signedIn = await aSignedInSession();
  const world = aGateway();
  const work = createSignedInWork(signedIn.session, world.gateway);
  end = whileSignedIn(signedIn.session, work);
  signedIn.account.getMe.mockClear();
  return { ...signedIn, ...world };
}

// The last column holds what differs from `aUser()`; an empty one means the event is ignored. Ids
// and numbers may come as text: "7" is user 7 and "1300" becomes 1300, while the unreadable level
// "?" is dropped without losing the points beside it.
test.each([
  ["user.status", { userId: "7", status: "dnd" }, { status: "dnd" }],
  ["user.status", { status: "dnd" }, {}],
  ["user.status", { userId: 7, status: null }, {}],
  [
    "user.xp.updated",
    { experiencePoints: "1300", experienceLevel: "?" },
    { experiencePoints: 1300 },
  ],
  ["user.xp.updated", { experienceLevel: 9 }, {}],
  ["user.xp.updated", undefined, {}],
])("%s %j changes %j", async (event, payload, change) => {
  const { receive, value } = await start();
  receive(event, payload);
  expect(value().user).toEqual(aUser(change as object));
});

test.each(["wallet.updated", "coins.updated"])(
  "%s shows together with what was bought",
  async (event) => {
    const { receive, value, account } = await start();
    const record = aUser({ walletBalance: 5, coinsBalance: 50, subscriptionPremium: true });
    account.getMe.mockResolvedValue(record);
    receive(event, { userId: 8, balance: 3 });
    receive(event, { userId: 7, balance: 5 });
    // The balance in the event is not shown by itself. The user stays as he was until the whole
    // record is loaded, and the event for user 8 adds no second load.
    expect(value().user).toEqual(aUser());
    await expect.poll(() => value().user).toEqual(record);
    expect(account.getMe).toHaveBeenCalledOnce();
  },
);

test("a blocked account is signed out and told why", async () => {
  const { receive, value, account, listenerCount } = await start();
  receive("user.blocked", { reason: "Спам" });
  await expect.poll(() => value().blockInfo).toBe("Учетная запись заблокирована. Причина: Спам");
  expect(value().user).toBeNull();
  expect(account.logout).toHaveBeenCalledTimes(1);
  // Signing out ended the work, which took its listeners off the gateway.
  expect(listenerCount()).toBe(0);
  const until = "2031-05-06T07:08:09Z";
  expect(explainBlock(null, until)).toBe(
    `Учетная запись заблокирована. До: ${formatExactTime(until)}`,
  );
});

// A report that is due uses up the limit even while disconnected. The one at 1_015_000 is
// therefore lost, not queued; at 1_030_000 the connection itself sends one, and the mouse move at
// the same moment is too early for another.
test("activity is reported at most every 15 seconds, and never kept for later", async () => {
  const { sent, connect } = await start();
  window.dispatchEvent(new Event("keydown"));
  vi.setSystemTime(1_015_000);
  window.dispatchEvent(new Event("keydown"));
  expect(sent).toEqual([]);
  vi.setSystemTime(1_030_000);
  connect();
  window.dispatchEvent(new Event("mousemove"));
  expect(sent).toEqual([["presence.activity"]]);
});

test("coming back to the page loads the user, at most every 15 seconds", async () => {
  const { account, session } = await start();
  window.dispatchEvent(new Event("focus"));
  document.dispatchEvent(new Event("visibilitychange"));
  expect(account.getMe).toHaveBeenCalledTimes(1);
  await settled();
  // Exactly 15 seconds after the first load the next is due. Focus and visibility share one limit,
  // so the pair of events above loaded once.
  vi.setSystemTime(1_015_000);
  document.dispatchEvent(new Event("visibilitychange"));
  expect(account.getMe).toHaveBeenCalledTimes(2);
  session.getState().endVisit();
  vi.setSystemTime(1_030_000);
  window.dispatchEvent(new Event("focus"));
  expect(account.getMe).toHaveBeenCalledTimes(2);
});

test("each connection reads what the user did elsewhere while there was none", async () => {
  const { account, value, connect } = await start();
  account.getMe.mockResolvedValue(aUser({ status: "dnd", walletBalance: 900 }));
  connect();
  await vi.waitFor(() => expect(value().user).toMatchObject({ status: "dnd", walletBalance: 900 }));
});

describe("games", () => {
  const chess = { name: "Шахматы", application: "chess.exe", details: "", startedAt: "2031" };

  // One second after the start the activity limit still holds, so `sent` shows game reports alone.
  test("are reported when they change, and again after each reconnection", async () => {
    const { sent, connect, disconnect } = await start();
    detect({ activity: null });
    vi.setSystemTime(1_001_000);
    connect();
    detect({ activity: chess });
    // An equal copy is no change: games are compared by content, not by identity.
    detect({ activity: { ...chess } });
    disconnect();
    detect({ activity: null });
    connect();
    expect(sent).toEqual([
      ["presence.activity.set", { activity: chess }],
      ["presence.activity.set", { activity: null }],
    ]);
  });

  test("that end while nobody is signed in are over for the next user", async () => {
    const { sent, connect, disconnect, session } = await start();
    connect();
    detect({ activity: chess });
    session.getState().endVisit();
    disconnect();
    detect({ activity: null });
    // The work begins anew for this user, but the report outlives the sign-out and has to replace
    // the chess it sent last.
    session.setState({ user: aUser() });
    connect();
    expect(sent.at(-1)).toEqual(["presence.activity.set", { activity: null }]);
  });

  test("are looked for by the defaults at first, then by the service's list too", async () => {
    await start();
    const first: GameActivityConfig = {
      enabled: true,
      allowlist: "",
      auto: true,
      blocklist: DEFAULT_GAME_ACTIVITY_BLOCKLIST,
      recognized: "",
      recognizedOnly: true,
    };
    expect(config).toHaveBeenNthCalledWith(1, first);
    await vi.waitFor(() => expect(config).toHaveBeenCalledTimes(2));
    expect(config).toHaveBeenLastCalledWith({ ...first, recognized: "solitaire.exe|Пасьянс" });

    // File names match regardless of case.
    expect(resolveActivitySteamUrl({ ...chess, application: "Solitaire.exe" })).toBe(
      GAMES[0]!.steamUrl,
    );
    expect(resolveActivitySteamUrl({ ...chess, application: "old.exe" })).toBeNull();
    expect(resolveActivitySteamUrl(null)).toBeNull();
  });

  test("stay off for a user who has switched everything off", async () => {
    const off = {
      gameActivityEnabled: "0",
      gameActivityAuto: "0",
      gameActivityRecognizedOnly: "0",
    };
    // Stored before the start, because the very first configuration must already respect it.
    Object.entries(off).forEach(([key, text]) => localStorage.setItem(key, text));
    await start();
    expect(config.mock.calls[0]?.[0]).toMatchObject({ enabled: false, auto: false, blocklist: "" });
    expect(localStorage.getItem("gameActivityBootstrapV2")).toBe("1");
  });
});
