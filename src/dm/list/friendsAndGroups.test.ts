/*
 * Checks how friends and groups become lines of the list, and in which order.
 */
import { expect, test } from "vitest";
import type { Dialog, UserSummary } from "../../core/records";
import { aDialog } from "./aDialog.testing";
import { friendEntries, groupEntries } from "./friendsAndGroups";

const pinned = (day: number): Partial<Dialog> => ({
  preference: { pinnedAt: `2026-05-0${day}T00:00:00.000Z`, muted: false },
});
const friendOf = (dialogId: number): UserSummary => ({
  id: 100 + dialogId,
  username: `Друг ${dialogId}`,
});

// Pins lead, the later day first: 4, then 2. By latest message 1 (50) precedes 3 (40). Friends 5
// and 6 have no dialog, count as time 0 and keep the order they were given in. Dialog 9 is the
// latest, but its person is no friend.
test("friends stand by pin, latest message and name, with their dialogs or without", () => {
  const dialogs = [
    aDialog(1, 50),
    aDialog(2, 10, pinned(1)),
    aDialog(3, 40),
    aDialog(4, 20, pinned(2)),
    aDialog(9, 59),
  ];
  const friends = [5, 1, 2, 3, 4, 6].map(friendOf);
  expect(
    friendEntries(friends, dialogs, 7).map(({ label, dialog }) => [label, dialog?.id ?? null]),
    "whoever is no friend has no line",
  ).toEqual([
    ["Друг 4", 4],
    ["Друг 2", 2],
    ["Друг 1", 1],
    ["Друг 3", 3],
    ["Друг 5", null],
    ["Друг 6", null],
  ]);
});

// Dialog 2 has the flag, and 3 has two other people, who also make its title.
test("groups are told by their flag or their people", () => {
  const strangers = [friendOf(1), friendOf(2)];
  const dialogs = [
    aDialog(1, 50),
    aDialog(2, 10, { name: "Поход", isGroup: true }),
    aDialog(3, 40, { participants: strangers }),
  ];
  expect(groupEntries(dialogs, 7).map(({ label }) => label)).toEqual(["Друг 1, Друг 2", "Поход"]);
});
