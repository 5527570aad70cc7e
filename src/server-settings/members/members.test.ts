/*
 * Checks the member entries, the search and the offered roles on fixed data, then the busy state
 * of members while their roles are being changed. Both tests share the roles and members below.
 * The second holds back the refresh of the members to look at the steps while they are still
 * running.
 */
import { expect, test } from "vitest";
import {
  aLateAnswer,
  aMember,
  aRole,
  everyone,
  someServerSettings,
} from "../aServerSettings.testing";
import { hierarchyOf } from "../rights";
import { findMembers, memberEntriesOf, rolesToGive } from "./memberEntries";

/**
 * An admin by name alone; the next role is one by permission alone, so each half of the admin
 * check is tested.
 */
const ADMINS = aRole(4, 3, { name: "SuperAdmin" });
const LEADERS = aRole(3, 2, { name: "Ведущие", permissions: ["guild.manage"] });
const GUESTS = aRole(2, 1, { name: "Гости" });
const roles = [ADMINS, LEADERS, GUESTS, everyone()];
/**
 * The first number is the user's id. The member record gets another one, 100 higher, as the keys
 * in the second test show: user 10 is member 110.
 */
const members = [
  aMember(7, [ADMINS, everyone()], "Alice"),
  aMember(8, [LEADERS], "Борис"),
  aMember(9, [GUESTS], "Вера"),
  aMember(10, [everyone()], "Глеб"),
];

test("members are found by name and by what they are; roles are offered by rank", async () => {
  const { rights, guild } = await someServerSettings({
    roles,
    members,
    guild: { id: 5, name: "Чужой", owner: { id: 99 } },
    guildPermissions: new Set(["role.manage"]),
  });
  const entries = memberEntriesOf(members, hierarchyOf(guild.getState()), rights.getState());
  // Only user 9, Вера, counts as online.
  const names = (query: string, filter: Parameters<typeof findMembers>[2]) =>
    findMembers(entries, query, filter, ({ user }) => user.id === 9).map(
      ({ member }) => member.user.username,
    );
  // Spaces around the query and the case of its letters make no difference.
  expect(names(" ALI ", "all")).toEqual(["Alice"]);
  expect(names("", "admins")).toEqual(["Alice", "Борис"]);
  expect(names("", "online")).toEqual(["Вера"]);
  // Глеб holds just the common role, which does not count as having one.
  expect(names("", "no_roles")).toEqual(["Глеб"]);

  const offered = entries.map((entry) =>
    rolesToGive(entry, roles, rights.getState()).map(({ name }) => name),
  );
  // Alice gets no offer although others are offered "Гости", so it is canEdit that stops it. Борис
  // and Вера are not offered what they hold, and "SuperAdmin" is offered to nobody.
  expect(offered).toEqual([[], ["Гости"], ["Ведущие"], ["Ведущие", "Гости"]]);
});

test("a member is busy until his roles show, and others are not", async () => {
  const late = aLateAnswer<void>();
  const settings = await someServerSettings({ roles, members, refreshMembers: late.answer });
  const { giveRole, takeRole } = settings.members.getState();
  const [, , vera, gleb] = members;
  // Глеб is pressed twice and Вера once, with no waiting in between. The second press for Глеб has
  // to be lost because his key is already running.
  void giveRole(gleb!, GUESTS);
  void giveRole(gleb!, LEADERS);
  void takeRole(vera!, GUESTS);
  await settings.pass(0);
  expect(settings.service.asked.filter((line) => line.includes("assign"))).toEqual([
    "POST /roles/2/assign/110",
    "DELETE /roles/2/unassign/109",
  ]);
  expect([...settings.steps.getState().running]).toEqual(["member 110", "member 109"]);
  // Lets one held refresh finish, the one for Глеб, so his key leaves while that of Вера stays.
  await late.give();
  expect([...settings.steps.getState().running]).toEqual(["member 109"]);
});
