/*
 * Checks the wording of a last visit against a clock that stands still. The table covers exact
 * times and the limits of the vague ones; the other tests cover whether a label is shown at all.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { describeLastSeen, formatLastSeenLabel, getUserLastSeenLabel } from "./lastSeen";

/**
 * Months count from 0, so 2 is March.
 */
const now = new Date(2024, 2, 5, 14, 7, 9);
const hoursAgo = (hours: number) => new Date(now.getTime() - hours * 3_600_000).toISOString();

beforeEach(() => {
  // With a moving clock, 7 * 24 - 1 hours could not be told exactly from the limit of 7 days.
  vi.useFakeTimers({ now });
});
afterEach(() => {
  vi.useRealTimers();
});

it.each([
  [0, "datetime", "05.03.2024, 14:07:09"],
  [0, "", "05.03.2024, 14:07:09"],
  [0, "date", "05.03.2024"],
  [-5, "hidden", "Недавно"],
  [7 * 24 - 1, "hidden", "Недавно"],
  [7 * 24, "hidden", "Не заходил более 7 дней"],
  [30 * 24 - 1, "friends", "Не заходил более 7 дней"],
  [30 * 24, "hidden", "Не заходил более месяца"],
  [365 * 24 - 1, "hidden", "Не заходил более месяца"],
  [365 * 24, "hidden", "Не заходил более года"],
])("%d hours ago, shown as %j, reads %j", (hours, visibility, label) => {
  // A time in the future, as with -5 hours, gives negative days and so reads as recent.
  expect(formatLastSeenLabel(hoursAgo(hours), visibility)).toBe(label);
});

it("only those who are away have a label; without a time it is vague", () => {
  expect(getUserLastSeenLabel({ status: "online", lastSeenAt: hoursAgo(0) })).toBeNull();
  // The effective status wins over the user's own "online".
  expect(getUserLastSeenLabel({ status: "online" }, "offline")).toBe("Недавно");
  expect(getUserLastSeenLabel({ lastSeenAt: "yesterday", lastSeenVisibility: "date" })).toBe(
    "Недавно",
  );
  expect(getUserLastSeenLabel(null)).toBeNull();
});

it("a card tells of who was never here, and not of who hides it", () => {
  expect(describeLastSeen({ lastSeenAt: null })).toBe("Неизвестно");
  // A hidden time is known to exist, so the card stays vague instead of saying that it knows
  // nothing.
  expect(describeLastSeen({ lastSeenVisibility: "hidden" })).toBe("Недавно");
  expect(describeLastSeen({ lastSeenAt: hoursAgo(0) })).toBe("05.03.2024, 14:07:09");
});
