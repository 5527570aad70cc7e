/*
 * Checks how channelRights reaches its answer from roles, category overrides, channel overrides,
 * mutes and ownership. Each test builds its own guild through place, with overrides written in a
 * short form, and then asks what a member may do in the channel. Most of the answers are read off
 * one key, message.send, which the member has from the start through the role for everyone.
 */
import { describe, expect, test } from "vitest";
import type { PermissionKey } from "../../src/core/records";
import { users } from "../accounts/users";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { createCategory } from "./categories";
import { createChannel } from "./channels";
import { createGuild } from "./founding";
import { addMember } from "./members";
import { channelRights, everyoneOf } from "./permissions";
import { createRole } from "./roles";
import { channels } from "./rows";

const running = sharedTestService();

/**
 * A sign and a key in one string: "+message.send" allows and "-message.send" denies.
 */
type Rows = Partial<Record<"everyone" | "guard" | "guest", `${"+" | "-"}${PermissionKey}`[]>>;

/** A member with the roles "guard" and "guest", neither of which grants a key by itself. */
async function place(given: { category?: Rows; channel?: Rows }) {
  const { service } = running;
  const owner = users(service).get((await running.person("Анна")).id)!;
  const guild = createGuild(service, owner, { name: "Сад" });
  const roles = {
    everyone: everyoneOf(service, guild),
    guard: createRole(service, guild, { name: "Страж" }),
    guest: createRole(service, guild, { name: "Гость" }),
  };
  const rows = (wanted: Rows = {}) =>
    Object.entries(wanted).map(([name, keys]) => {
      // For "-" the list ["+message.send", "-channel.view"] gives ["channel.view"]: the sign picks
      // the key and is then cut off.
      const keysOf = (sign: string) =>
        keys.filter((key) => key[0] === sign).map((key) => key.slice(1) as PermissionKey);
      return {
        roleId: roles[name as keyof typeof roles].id,
        allow: keysOf("+"),
        deny: keysOf("-"),
      };
    });
  const category = createCategory(service, guild, "Беседка");
  category.overrides = rows(given.category);
  const channel = createChannel(service, guild, {
    name: "сплетни",
    type: "text",
    categoryId: category.id,
  });
  channel.overrides = rows(given.channel);
  const member = addMember(service, guild, (await running.person("Борис")).id);
  // The role for everyone is left out on purpose: the rights code finds it by its name and applies
  // its rows to each member but the owner.
  member.roleIds = [roles.guard.id, roles.guest.id];
  return { service, guild, channel, member, owner };
}

describe("rights in a channel", () => {
  // Overrides apply in four steps: the category's row for everyone, its other roles, then the same
  // two for the channel. So a denial for "guard" in the category is undone by the channel's
  // "+message.send" for everyone. Within one step all allowances go in before the denials come
  // out, which is why the denying role wins.
  const cases: { name: string; category?: Rows; channel?: Rows; may: boolean }[] = [
    { name: "the roles decide when nothing is overridden", may: true },
    { name: "a category denies", category: { everyone: ["-message.send"] }, may: false },
    {
      name: "the channel has the last word over its category",
      category: { guard: ["-message.send"] },
      channel: { everyone: ["+message.send"] },
      may: true,
    },
    {
      name: "a role is asked after everyone",
      channel: { everyone: ["-message.send"], guard: ["+message.send"] },
      may: true,
    },
    {
      name: "of two roles the denying one wins",
      channel: { guard: ["+message.send"], guest: ["-message.send"] },
      may: false,
    },
    {
      name: "a key both allowed and denied in one row is denied",
      channel: { guard: ["+message.send", "-message.send"] },
      may: false,
    },
    { name: "who can't see can't write", channel: { everyone: ["-channel.view"] }, may: false },
  ];
  test.each(cases)("$name", async ({ category, channel, may }) => {
    const { service, channel: row, member } = await place({ category, channel });
    expect(channelRights(service, row)(member).has("message.send")).toBe(may);
  });

  // The mute has to be applied twice for this to hold: the guild rights lose both keys, the
  // override for "guard" adds them again, and channelRights takes them out once more at the end.
  test("a muted member neither speaks nor writes, whatever an override allows", async () => {
    const { service, channel, member } = await place({
      channel: { guard: ["+message.send", "+voice.speak"] },
    });
    member.mutedUntil = new Date(service.now() + 60_000).toISOString();
    const muted = channelRights(service, channel)(member);
    expect([...muted]).toContain("channel.view");
    expect([...muted]).not.toContain("message.send");
    expect([...muted]).not.toContain("voice.speak");
    // One millisecond in the past is enough. The field is still set, so the rights come back by
    // comparing times, without anybody clearing it.
    member.mutedUntil = new Date(service.now() - 1).toISOString();
    expect(channelRights(service, channel)(member).has("message.send")).toBe(true);
  });

  test("the owner is above all overrides, yet nobody writes in the system channel", async () => {
    // This would leave any other member with no rights at all, since without channel.view the
    // whole set comes back empty.
    const { service, guild, channel, owner } = await place({
      channel: { everyone: ["-channel.view"] },
    });
    // For the owner only userId counts; roleIds and the overrides are not looked at.
    const own = { ...addMember(service, guild, owner.id) };
    expect(channelRights(service, channel)(own).has("message.send")).toBe(true);
    // The writing keys are taken out after the owner's exemption, so here it doesn't help.
    const system = channels(service).get(guild.systemChannelId!)!;
    expect(channelRights(service, system)(own).has("message.send")).toBe(false);
  });
});
