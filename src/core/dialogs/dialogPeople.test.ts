/*
 * Checks how the participants, the `isGroup` mark and the viewing user together decide a dialog's
 * kind, its other person, its title and the user's rights. The records come from `aDialog` and are
 * mostly seen by user 1, so leaving 1 out of a pair is enough to turn it into a group.
 */
import { describe, expect, test } from "vitest";
import type { Dialog } from "../records";
import {
  buildDialogTitle,
  buildDirectDialogMap,
  buildGroupDialogTitle,
  getDirectDialogPeer,
  splitDialogsByKind,
} from "./dialogPeople";
import {
  canClearDialogForEveryone,
  canInviteGroupParticipants,
  canRenameGroupDialog,
  isGroupDialogOwner,
} from "./dialogRights";

const ME = 1;
/**
 * `fields` is spread last, so a case can replace the id 50 or `isGroup: false`.
 */
function aDialog(userIds: number[], fields: Partial<Dialog> = {}): Dialog {
  const participants = userIds.map((id) => ({ id, username: `u${id}` }));
  return { id: 50, isGroup: false, participants, ...fields };
}

// Kind, peer and title must agree for one record. In [2, 3] nobody is user 1, so the pair is a
// group without a peer. In [1, 1] nobody is left once the user is filtered out, so the title has
// no name.
test.each<
  [what: string, dialog: Dialog, isGroup: boolean, peerId: number | undefined, title: string]
>([
  ["two, the user among them", aDialog([1, 2]), false, 2, "u2"],
  ["two others", aDialog([2, 3]), true, undefined, "u2, u3"],
  ["three without the mark", aDialog([1, 2, 3]), true, undefined, "u1, u2, u3"],
  [
    "a marked one of two",
    aDialog([1, 2], { isGroup: true, name: " Поход " }),
    true,
    undefined,
    "Поход",
  ],
  ["the user alone", aDialog([1]), false, undefined, "Диалог"],
  ["the user twice", aDialog([1, 1]), false, undefined, "Диалог"],
  [
    "a group of nobody",
    aDialog([], { isGroup: true, name: " " }),
    true,
    undefined,
    "Групповой чат",
  ],
])("%s", (_what, dialog, isGroup, peerId, title) => {
  const { direct, group } = splitDialogsByKind([dialog], ME);
  expect([direct.length, group.length]).toEqual(isGroup ? [0, 1] : [1, 0]);
  expect(getDirectDialogPeer(dialog, ME)?.id).toBe(peerId);
  expect(buildDialogTitle(dialog, ME)).toBe(title);
});

// A null user can't be missed among the two, so they are no group, and the filter takes nobody
// out.
test("without a user, two people are a dialog of two with both names", () => {
  expect(buildDialogTitle(aDialog([2, 3]), null)).toBe("Диалог: u2, u3");
  expect(buildDialogTitle(null, ME)).toBe("Диалог");
  expect(buildGroupDialogTitle(null)).toBe("Групповой чат");
});

// 51 and 53 both lead to person 2, and the later `set` overwrites the earlier; 52 has three people
// and so no peer.
test("of two dialogs with one person the later counts", () => {
  const dialogs = [
    aDialog([1, 2], { id: 51 }),
    aDialog([1, 2, 3], { id: 52 }),
    aDialog([2, 1], { id: 53 }),
  ];
  expect([...buildDirectDialogMap(dialogs, ME)]).toEqual([[2, 53]]);
});

describe("rights", () => {
  const everything = {
    allowRenameByParticipants: true,
    allowInvitesByParticipants: true,
    allowClearForAll: true,
  };
  // The rights stand in the order of `tests` below: owner, rename, invite, clear. In a dialog of
  // two the first three need a group, whatever is allowed.
  test.each<[what: string, dialog: Dialog | null, rights: boolean[]]>([
    ["of the owner", aDialog([1, 2, 3], { owner: { id: 1 } }), [true, true, true, true]],
    ["of a member", aDialog([1, 2, 3], { owner: { id: 2 } }), [false, false, false, false]],
    [
      "of a member who may",
      aDialog([1, 2, 3], { ownerId: 2, ...everything }),
      [false, true, true, true],
    ],
    ["without an owner", aDialog([1, 2, 3]), [true, true, true, true]],
    ["in a dialog of two", aDialog([1, 2], everything), [false, false, false, true]],
    ["without a dialog", null, [false, false, false, true]],
  ])("%s", (_what, dialog, rights) => {
    const tests = [
      isGroupDialogOwner,
      canRenameGroupDialog,
      canInviteGroupParticipants,
      canClearDialogForEveryone,
    ];
    expect(tests.map((isAllowed) => isAllowed(dialog, ME))).toEqual(rights);
  });
});
