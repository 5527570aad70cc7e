/*
 * Checks who may act on which roles and members, with one small guild as the common ground. The
 * helper powerOf derives the rights and the hierarchy from the same facts and lists the ids that
 * pass each check, so a test changes one fact and compares the lists.
 */
import { expect, test } from "vitest";
import { aMember, aRole } from "./aServerSettings.testing";
import {
  hierarchyOf,
  mayCreateRole,
  mayManageMember,
  mayManageRole,
  maySendAway,
  rightsIn,
} from "./rights";

/**
 * The first number is the id and the second the position: HIGH is role 4 at position 3.
 */
const [HIGH, MIDDLE, LOW] = [aRole(4, 3), aRole(3, 2), aRole(2, 1)];
const roles = [HIGH, MIDDLE, LOW];
const guild = { id: 5, name: "Полуночники", owner: { id: 8 } };
const members = [aMember(7, [MIDDLE]), aMember(8), aMember(9, [HIGH]), aMember(10, [LOW])];
const facts = { guild, roles, members, guildPermissions: new Set(["role.manage"] as const) };

/** Which roles, and which members, the user may manage; and whom he may send away. */
function powerOf(userId: number, changes: Partial<typeof facts> = {}) {
  const known = { ...facts, ...changes };
  const rights = rightsIn(known, userId);
  const hierarchy = hierarchyOf(known);
  return {
    roles: roles.filter((role) => mayManageRole(rights, role)).map(({ id }) => id),
    members: members
      .filter((member) => mayManageMember(rights, member, hierarchy))
      .map(({ user }) => user.id),
    sendsAway: members
      .filter((member) => maySendAway(rights, member, hierarchy, userId))
      .map(({ user }) => user.id),
    creates: mayCreateRole(rights),
  };
}

test("a manager acts on what stands below him, the owner on all but himself", () => {
  // User 7 has rank 2 from MIDDLE. Role 2 at position 1 is below that; his own role, at exactly 2,
  // is not, and so he cannot manage himself either.
  expect(powerOf(7)).toEqual({ roles: [2], members: [10], sendsAway: [10], creates: true });
  expect(powerOf(8)).toEqual({
    roles: [4, 3, 2],
    members: [7, 8, 9, 10],
    sendsAway: [7, 9, 10],
    creates: true,
  });
  // Without his member record his rank is 0, and the permission alone is not enough to create a
  // role.
  expect(powerOf(7, { members: [] }).creates).toBe(false);
  expect(powerOf(7, { guildPermissions: new Set() }).roles).toEqual([]);
});

test("the guild's own record of a role tells its rank, not the copy inside a member", () => {
  const promoted = [{ ...MIDDLE, position: 9 }, HIGH, LOW];
  // His rank is now 9, though his member record still says 2. The list being filtered is the
  // unchanged one above, where role 3 stands at 2, so his own role passes too.
  expect(powerOf(7, { roles: promoted }).roles).toEqual([4, 3, 2]);
});
