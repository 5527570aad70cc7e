/*
 * Builds a member list from people maps and a presence store on a test clock, and reads it back as
 * plain lines of names and headings. A change of presence moves rows only once time has passed, so
 * a test calls `passFrames` between the change and the check. One test is about the order, the
 * other about who moves.
 */
import { expect, test } from "vitest";
import { aClock } from "../../core/aClock.testing";
import { createPresenceStore } from "../../core/presence/presenceStore";
import type { GuildMember, Id, Role } from "../../core/records";
import { createStore } from "zustand";
import { peopleMaps } from "../page/guildMaps";
import type { GuildMaps } from "../page/guildMaps";
import { createMemberList } from "./memberListStore";

/**
 * The position equals the id unless changed, so role 9 ranks above role 5.
 */
const aRole = (id: Id, changes: Partial<Role> = {}): Role => ({
  id,
  name: `роль ${id}`,
  position: id,
  hoist: true,
  mentionable: false,
  permissions: [],
  ...changes,
});
const everyone = aRole(1, { name: "@everyone", position: 0 });

/**
 * The record's id differs from the user's, so that mixing them up shows: user 2 has row 102.
 */
const aMember = (id: Id, username: string, ...roles: Role[]): GuildMember => ({
  id: id + 100,
  user: { id, username, status: "online" },
  roles: [everyone, ...roles],
});

function aList(members: readonly GuildMember[], onlineIds: readonly Id[]) {
  const given = { members, roles: [] };
  const maps = createStore<GuildMaps>(() => ({
    ...peopleMaps(given),
    voiceChannelByUserId: new Map(),
  }));
  const { clock, pass, drawFrames } = aClock();
  const presence = createPresenceStore(clock);
  presence.getState().replaceOnline(onlineIds);
  const list = createMemberList({ maps, presence, clock });
  list.getState().follow();
  return {
    presence: presence.getState(),
    // The 500 ms match the period in which the list gathers its moves.
    passFrames: () => {
      drawFrames();
      pass(500);
    },
    lines: () =>
      list
        .getState()
        .rows.map((row) => (row.type === "member" ? row.member.user.username : row.label)),
    rowOf: (id: Id) => list.getState().rows.find((row) => row.id === id + 100),
  };
}

test("members stand under their highest hoisted role, ordered by their highest one and by name", () => {
  const captain = aRole(9, { name: "Капитан" });
  const secret = aRole(8, { hoist: false });
  const crew = aRole(5, { name: "Команда" });
  // Яков's highest role isn't hoisted, so he stands under "Команда", yet its rank of 8 puts him
  // before Анна and Борис, who tie at 5 and go by name. In the same way Ада comes before яна among
  // the others.
  const members = [
    aMember(1, "яна"),
    aMember(2, "Борис", crew),
    aMember(3, "Анна", crew),
    aMember(4, "Яков", secret, crew),
    aMember(5, "Вера", captain),
    aMember(6, "Глеб", crew),
    aMember(7, "Ада", secret),
  ];
  const { lines } = aList(members, [1, 2, 3, 4, 5, 7]);
  expect(lines().join(", ")).toBe(
    "Онлайн: 6, Капитан, Вера, Команда, Яков, Анна, Борис, Другие, Ада, яна, " +
      "Оффлайн: 1, Команда, Глеб",
  );
  expect(aList([], []).lines()).toEqual([]);
});

test("who comes or goes moves as the same row, and a mere change of status moves nobody", () => {
  const { presence, passFrames, lines, rowOf } = aList(
    [aMember(1, "Анна"), aMember(2, "Борис")],
    [1],
  );
  // Kept to compare by identity: the row has to move as the same object, not as an equal copy.
  const row = rowOf(2);
  presence.setOnline(2, true);
  passFrames();
  expect(lines()).toEqual(["Онлайн: 2", "Другие", "Анна", "Борис"]);
  expect(rowOf(2)).toBe(row);
  // "idle" still counts as here, so Анна stays. "offline" moves Борис although he is still among
  // those online.
  presence.setStatus(1, "idle");
  presence.setStatus(2, "offline");
  passFrames();
  expect(lines()).toEqual(["Онлайн: 1", "Другие", "Анна", "Оффлайн: 1", "Другие", "Борис"]);
});
