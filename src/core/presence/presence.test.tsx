/*
 * Checks presence from gateway events through the store to the hooks that draw it, and the
 * heartbeat in the other direction. Each test gets a new store and a new gateway, joined by
 * `followPresence`, under fake timers. Store reads see an event at once, while subscribers hear of
 * it only after `nextFrame`. The cache of last known statuses belongs to its module, so it
 * outlives a single test.
 */
import { act, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { aGateway } from "../gateway/aGateway.testing";
import {
  OnlineContext,
  useEffectiveStatus,
  useLastSeenAt,
  useOnline,
  useStatusResolver,
} from "./OnlineProvider";
import { STATUS_CACHE_LIMIT, effectiveStatusOf, resolveStatus } from "./effectiveStatus";
import { followPresence, startHeartbeat } from "./followPresence";
import { createPresenceStore } from "./presenceStore";

let presence: ReturnType<typeof createPresenceStore>;
const published = vi.fn<() => void>();
const chess = { name: "Шахматы", application: "chess.exe", details: "", startedAt: "2031" };
let world: ReturnType<typeof aGateway>;
let end: () => void;

beforeEach(() => {
  // Must come before anything that schedules a frame or an interval, or the tests could not step
  // through it.
  vi.useFakeTimers();
  presence = createPresenceStore();
  published.mockReset();
  world = aGateway();
  const endFollowing = followPresence(world.gateway, presence);
  const endListening = presence.subscribe(published);
  end = () => {
    endFollowing();
    endListening();
  };
});

afterEach(() => {
  end();
  vi.useRealTimers();
});

/**
 * A frame may make mounted components draw again, so it runs inside `act` to have React finish
 * before the expectations.
 */
const nextFrame = () => act(() => void vi.advanceTimersToNextFrame());

test("a burst of events is readable at once and published once", () => {
  for (let userId = 1; userId <= 100; userId += 1) {
    world.receive("user.online", { userId });
  }
  // The events carry numbers and the question is text: `isOnline` converts its argument, so both
  // name the same user.
  expect(presence.getState().isOnline("100")).toBe(true);
  // The first event has only scheduled the frame; the other 99 join the same set of changed ids.
  expect(published).not.toHaveBeenCalled();
  nextFrame();
  expect(published).toHaveBeenCalledTimes(1);
});

test("only what changes something is published", () => {
  // "1" becomes 1, while "x" and null name nobody and are dropped.
  world.receive("users.online", { userIds: ["1", 2, "x", null] });
  world.receive("users.status", { statuses: [{ userId: 1, status: "dnd" }, null, {}] });
  world.receive("users.activity", { activities: [{ userId: 2, activity: chess }] });
  nextFrame();
  const { onlineIds, getStatus, getActivity } = presence.getState();
  expect([...onlineIds]).toEqual([1, 2]);
  expect([getStatus(1), getActivity(2), getActivity(1)]).toEqual(["dnd", chess, null]);

  published.mockReset();
  // The same two people in another order: nobody came and nobody left, so no frame is asked for.
  world.receive("users.online", { userIds: [2, 1] });
  world.receive("user.status", { userId: 1, status: "dnd" });
  // A copy, so that equal content and not the same object has to count as no change.
  world.receive("user.activity", { userId: 2, activity: { ...chess } });
  world.receive("users.status", {});
  nextFrame();
  expect(published).not.toHaveBeenCalled();

  world.receive("user.status", { userId: 1, status: null });
  world.receive("user.activity", { userId: 2, activity: null });
  // An event without a list reads as an empty one, which takes everybody offline.
  world.receive("users.online");
  // These functions were taken from an earlier state and no frame has passed since, yet they read
  // the maps as they are now.
  expect([getStatus(1), getActivity(2)]).toEqual([undefined, null]);
  expect(presence.getState().isOnline(1)).toBe(false);
});

// Leaving reaches the store by two ways, `setOnline` and `replaceOnline`, and each has to delete
// the activity itself.
test.each([
  ["leaves", "user.offline", { userId: 2 }],
  ["has left during a cut", "users.online", { userIds: [] }],
])("who %s doesn't come back playing", (_, event, payload) => {
  world.receive("user.online", { userId: 2 });
  world.receive("user.activity", { userId: 2, activity: chess });
  world.receive(event, payload);
  world.receive("user.online", { userId: 2 });
  expect(presence.getState().getActivity(2)).toBeNull();
});

test("a view of one person draws again only when this person changes", () => {
  const draws = { one: 0, all: 0, some: 0 };
  function One() {
    draws.one += 1;
    return <p>{useEffectiveStatus(5, "idle")}</p>;
  }
  function All() {
    draws.all += 1;
    return <p>{useStatusResolver()(6)}</p>;
  }
  function Some() {
    draws.some += 1;
    // The selector builds a new array on each run, so the expected count relies on equal contents
    // not causing a draw.
    return <p>{useOnline(({ isOnline }) => [5, 7].filter(isOnline)).join()}</p>;
  }
  render(
    <OnlineContext value={presence}>
      <One />
      <All />
      <Some />
    </OnlineContext>,
  );
  world.receive("user.online", { userId: 6 });
  nextFrame();
  // User 6 concerns neither the view of 5 nor the list of 5 and 7; only the resolver, which takes
  // the whole state, draws a second time.
  expect(draws).toEqual({ one: 1, all: 2, some: 1 });
  world.receive("user.online", { userId: 5 });
  nextFrame();
  expect(draws).toEqual({ one: 2, all: 3, some: 2 });
  expect(screen.getByText("idle")).toBeDefined();
});

test("who was seen to go was here until then, unless his record knows of a later visit", () => {
  // Set before the events, because the store stamps a departure with the time at which it handles
  // "user.offline".
  vi.setSystemTime("2031-05-01T12:00:00.000Z");
  const shown = (lastSeenAt: string | null) => {
    function Person() {
      return <p>{useLastSeenAt({ id: 5, lastSeenAt })}</p>;
    }
    const { container, unmount } = render(<Person />, {
      wrapper: ({ children }) => <OnlineContext value={presence}>{children}</OnlineContext>,
    });
    const text = container.textContent;
    unmount();
    return text;
  };
  const [before, after] = ["2031-05-01T09:00:00.000Z", "2031-05-01T13:00:00.000Z"];
  world.receive("user.online", { userId: 5 });
  // Absence from a new list removes the user but records no departure, since the moment he left is
  // unknown. The time in his record therefore stands.
  world.receive("users.online", { userIds: [] });
  expect(shown(before), "he has left during a cut").toBe(before);
  world.receive("user.online", { userId: 5 });
  world.receive("user.offline", { userId: 5 });
  // The departure is at 12:00. A missing time counts as 0 and 09:00 is earlier, so both give way
  // to it; 13:00 is later and stays.
  expect([shown(null), shown(before), shown(after)]).toEqual([
    "2031-05-01T12:00:00.000Z",
    "2031-05-01T12:00:00.000Z",
    after,
  ]);
});

describe("the status shown", () => {
  test.each([
    ["offline", true, "offline"],
    ["dnd", false, "offline"],
    [null, true, "online"],
    ["idle", true, "idle"],
  ] as const)("of %s, connected %s, is %s", (declared, online, shown) => {
    expect(resolveStatus({ declared, online })).toBe(shown);
  });

  test("comes from the last record when presence doesn't know it, for the last 2000 people", () => {
    world.receive("user.online", { userId: 7 });
    // This call also stores "idle" as the last known status of user 7, which the next call without
    // a fallback finds.
    expect(effectiveStatusOf(presence.getState(), 7, "idle")).toBe("idle");
    expect(effectiveStatusOf(presence.getState(), 7)).toBe("idle");
    // The ids 10001 to 12000 add 2000 newer entries. With user 7 that is more than the limit, and
    // the oldest go first, so 7 is forgotten and falls back to "online".
    for (let id = 1; id <= STATUS_CACHE_LIMIT; id += 1) {
      effectiveStatusOf(presence.getState(), 10_000 + id, "dnd");
    }
    expect(effectiveStatusOf(presence.getState(), 7)).toBe("online");
  });
});

test("the heart beats while the gateway is up, and never for later", () => {
  const stop = startHeartbeat(world.gateway);
  vi.advanceTimersByTime(25_000);
  // The interval is already running here, but a beat without a connection sends nothing and is not
  // queued.
  expect(world.sent).toHaveLength(0);
  world.connect();
  vi.advanceTimersByTime(25_000);
  window.dispatchEvent(new Event("focus"));
  // One beat on connecting, one from the interval and one on focus.
  expect(world.sent).toEqual(Array(3).fill(["presence.heartbeat"]));
  world.disconnect();
  vi.advanceTimersByTime(60_000);
  stop();
  // The listeners on the window are gone too, so focus adds no fourth beat.
  window.dispatchEvent(new Event("focus"));
  expect(world.sent).toHaveLength(3);
});
