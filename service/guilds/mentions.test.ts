/*
 * Checks whom mentionsIn finds in a text, and that a text of almost nothing but calls stays quick
 * to read. One guild, made before the tests, serves them all: two people, one of whose names
 * begins with the other's, and two roles, of which one is mentionable. The case table lists only
 * what differs from NO_MENTIONS.
 */
import { beforeAll, expect, test } from "vitest";
import type { PermissionKey } from "../../src/core/records";
import { users } from "../accounts/users";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { createGuild } from "./founding";
import { addMember } from "./members";
import { mentionsIn, NO_MENTIONS, type Mentions } from "./mentions";
import { createRole } from "./roles";
import { processorTime } from "../processorTime.testing";
import { fillGuild } from "../world/crowds";
import type { GuildRow } from "./rows";

const running = sharedTestService();
let guild: GuildRow;
/**
 * Filled in beforeAll, when the case table already exists, so the cases hold these keys and the
 * test looks the ids up.
 */
const ids: Record<string, number> = {};

beforeAll(async () => {
  const { service } = running;
  const anna = await running.person("Анна");
  guild = createGuild(service, users(service).get(anna.id)!, { name: "Сад" });
  ids.anna = anna.id;
  ids.annaMaria = addMember(service, guild, (await running.person("Анна Мария")).id).userId;
  ids.guards = createRole(service, guild, { name: "Стража", mentionable: true }).id;
  ids.staff = createRole(service, guild, { name: "Штаб" }).id;
});

const cases: [text: string, Partial<Record<keyof Mentions, string[] | boolean>>, PermissionKey?][] =
  [
    ["почта anna@example.com", {}],
    ["@анна, привет", { mentionUserIds: ["anna"] }],
    ["@Анна Мария!", { mentionUserIds: ["annaMaria"] }],
    ["@Аннабель и @Анна)", {}],
    ["@Анна @Анна", { mentionUserIds: ["anna"] }],
    ["@Стража @Штаб", { mentionRoleIds: ["guards"] }],
    ["@Штаб", { mentionRoleIds: ["staff"] }, "mention.roles"],
    ["@everyone, @HERE", {}],
    ["@everyone, @HERE", { mentionEveryone: true, mentionHere: true }, "mention.everyone"],
  ];

test.each(cases)("%s calls %o with %s", (text, called, right) => {
  const expected = Object.entries(called).map(([key, value]) => [
    key,
    Array.isArray(value) ? value.map((name) => ids[name]) : value,
  ]);
  const rights = new Set(right ? [right] : []);
  expect(mentionsIn(running.service, guild.id, text, rights)).toEqual({
    ...NO_MENTIONS,
    ...Object.fromEntries(expected),
  });
});

test("a text full of calls takes no time in a large guild, whatever people are called there", async () => {
  fillGuild(running.service, guild.id, 3000);
  // These names have 2 to 31 characters and begin with "@", so in a row of "@" each place looked
  // at passes the first-letter check and tries all these lengths.
  for (let length = 1; length <= 30; length += 1) {
    const { id } = await running.person(`Собака ${length}`);
    users(running.service).get(id)!.username = `${"@".repeat(length)}ъ`;
    addMember(running.service, guild, id);
  }
  const start = processorTime();
  for (const part of ["@", "@ ", "@гость 1", "@анна "]) {
    mentionsIn(running.service, guild.id, part.repeat(4_900_000 / part.length), new Set());
  }
  expect(processorTime() - start).toBeLessThan(3000);
});

test("a role is called by its id too, when it may be", () => {
  // The pattern matches all three ids; the filter over callable roles then drops the other two.
  const text = `<@&${ids.guards}> <@&${ids.staff}> <@&999>`;
  expect(mentionsIn(running.service, guild.id, text, new Set()).mentionRoleIds).toEqual([
    ids.guards,
  ]);
});
