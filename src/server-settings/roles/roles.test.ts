/*
 * Drives the role list and the role editor through their stores, with no rendering, against a fake
 * service whose answers are keyed by method and path. The tests call actions such as `move`,
 * `change` and `save`, then compare the state with the bodies that were sent. Late answers hold a
 * request open so that a test can act while it is on its way. Orders and saves read the roles anew
 * before they write, so replacing the GET answer midway plays the part of another manager. The
 * tables at the end check how colours are read and permissions are searched.
 */
import { describe, expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import type { Role } from "../../core/records";
import {
  aLateAnswer,
  aMember,
  aRole,
  everyone,
  someServerSettings,
} from "../aServerSettings.testing";
import { selectedRoleOf } from "./roleEditor";
import { findPermissions, normalizeHex } from "./workingCopy";

/**
 * The same key sets the fake answer and looks up what was sent, so the two can't drift apart.
 */
const ORDER = "PATCH /roles/5/reorder";

/**
 * `answers` is spread after the default list, so a test may replace the reading of the roles as
 * well. `isReloaded` starts with the names that an earlier window left behind.
 */
async function withRoles(roles: Role[], answers: Record<string, unknown> = {}, isReloaded = false) {
  const settings = await someServerSettings({
    answers: { "GET /roles/5": roles, ...answers },
    isReloaded,
  });
  // `list` and `editor` are the stores' own `getState`: call them anew for each look, since
  // zustand replaces the state object on a change and an older one keeps its old values.
  return {
    ...settings,
    list: settings.roles.getState,
    editor: settings.roleEditor.getState,
    ids: () => settings.roles.getState().roles.map(({ id }) => id),
    edits: () => settings.roleEditor.getState().edits,
    // Looked up at the time of the call, so after a move the record carries its new position. An
    // id that isn't listed gives undefined in spite of the assertion.
    role: (id: number) => settings.roles.getState().roles.find((role) => role.id === id)!,
  };
}

describe("the order of roles", () => {
  // The positions fall from 3 to 0 in the order written here, so the list shows them as they
  // stand. Each call builds new records for its test.
  const four = (): Role[] => [aRole(4, 3), aRole(3, 2), aRole(2, 1), everyone()];

  test("every press counts, orders go out in turn, and a refusal leads back to the last one taken", async () => {
    const late = aLateAnswer<unknown>();
    const settings = await withRoles(four(), { [ORDER]: late.answer });
    const { list, ids, role } = settings;
    void list().move(role(2), "up");
    void list().move(role(2), "up");
    void list().move(role(3), "up");
    expect(ids()).toEqual([2, 3, 4, 1]);
    // `arrange` awaits a reading before it sends, so the order isn't out yet at this point. The
    // first one holds only the first press: roles 2 and 3 share out positions 2 and 1 anew, and
    // role 4 stays at 3.
    await settings.pass(0);
    expect(settings.sent(ORDER)).toHaveLength(1);
    expect(settings.sent(ORDER)[0]).toEqual({
      roles: [
        { id: 4, position: 3 },
        { id: 3, position: 1 },
        { id: 2, position: 2 },
        { id: 1, position: 0 },
      ],
    });

    await late.give(undefined);
    expect(settings.sent(ORDER)).toHaveLength(2);
    // A refusal makes the list read again. This reading never ends, so the order expected below
    // can only come from what the list kept when the first order was taken.
    settings.service.answers["GET /roles/5"] = () => new Promise(() => {});
    await late.give(refused(403, "Недостаточно прав."));
    expect(ids()).toEqual([4, 2, 3, 1]);
    expect(settings.error()).toBe("Недостаточно прав.");
  });

  test("a move leaves alone what another manager has arranged meanwhile", async () => {
    const settings = await withRoles([aRole(5, 4), ...four()]);
    const { list, role } = settings;
    // Roles 4 and 5 have changed places at the service, while the list here still shows 5 above 4.
    // The order names only 2 and 3, and `arrange` lays it over the fresh reading, so the sent
    // positions leave 4 at 4 and 5 at 3.
    settings.service.answers["GET /roles/5"] = [aRole(4, 4), aRole(5, 3), ...four().slice(1)];
    await list().move(role(2), "up");
    expect(settings.sent(ORDER)).toEqual([
      {
        roles: [
          { id: 4, position: 4 },
          { id: 5, position: 3 },
          { id: 3, position: 1 },
          { id: 2, position: 2 },
          { id: 1, position: 0 },
        ],
      },
    ]);
  });

  test("right after a role was made, only the two change places that are moved past each other", async () => {
    const late = aLateAnswer<Role[]>();
    const settings = await withRoles(four(), { "POST /roles/5": aRole(9, 1) });
    settings.roles.setState({ creatingName: "Гости" });
    // The others have made room for it, and nobody has heard of that yet.
    settings.service.answers["GET /roles/5"] = late.answer;
    // Role 9 arrives at position 1, which role 2 holds, so `withNewRole` lifts 2, 3 and 4 by one
    // without waiting for the service. Had they stayed, 2 and 9 would both stand at 1 when the
    // next move is worked out.
    await settings.list().create();
    void settings.list().move(settings.role(3), "down");
    expect(settings.ids()).toEqual([4, 2, 3, 9, 1]);
    // The service's list now agrees with the places guessed here. Roles 3 and 2 swap positions 3
    // and 2, and role 9 keeps 1.
    const newest = [aRole(4, 4), aRole(3, 3), aRole(2, 2), aRole(9, 1), everyone()];
    for (let reading = 1; reading <= 3; reading += 1) await late.give(newest);
    expect(settings.ids()).toEqual([4, 2, 3, 9, 1]);
    expect(settings.sent(ORDER)).toEqual([
      {
        roles: [
          { id: 4, position: 4 },
          { id: 3, position: 2 },
          { id: 2, position: 3 },
          { id: 9, position: 1 },
          { id: 1, position: 0 },
        ],
      },
    ]);
  });

  test("nothing moves past the role that everybody has, or past the user's own rank", async () => {
    const roles = four();
    // The guild belongs to somebody else and the member holds role 3, so the right to manage roles
    // reaches only below that rank.
    const settings = await someServerSettings({
      answers: { "GET /roles/5": roles },
      guild: { id: 5, name: "Чужой", owner: { id: 8 } },
      guildPermissions: new Set(["role.manage"]),
      members: [aMember(7, [roles[1]!])],
    });
    const { move } = settings.roles.getState();
    await move(roles[2]!, "down");
    await move(roles[3]!, "up");
    expect(settings.error()).toBeNull();
    await move(roles[2]!, "up");
    expect(settings.error()).toBe("Недостаточно прав для изменения порядка ролей.");
    expect(settings.sent(ORDER)).toEqual([]);
  });
});

describe("the role that is being changed", () => {
  // Without a selection by the test, role 3 is the one being edited, as the first of the list.
  const two = (): Role[] => [aRole(3, 2, { permissions: ["guild.invite"] }), aRole(2, 1)];

  test("keeps what was typed while it was saved, and of another role no choices", async () => {
    const late = aLateAnswer<Role>();
    const settings = await withRoles(two(), { "PATCH /roles/3": late.answer });
    const { editor, list } = settings;
    editor().change({ name: "Ведущие" });
    editor().togglePermission("channel.view");
    void editor().save();
    // Both saves run under the step `role 3`, and only one request goes out.
    void editor().save();
    await settings.pass(0);
    expect(settings.sent("PATCH /roles/3")).toEqual([
      {
        name: "Ведущие",
        color: "#112233",
        hoist: false,
        mentionable: false,
        permissions: ["guild.invite", "channel.view"],
      },
    ]);
    // With a save on its way, `change` keeps the edits without comparing them to the role. The
    // answer then takes away only what was sent: the permission goes, the longer name stays as an
    // edit.
    editor().change({ name: "Ведущие вечера" });
    await late.give({
      ...two()[0]!,
      name: "Ведущие",
      permissions: ["guild.invite", "channel.view"],
    });
    expect(selectedRoleOf(list())!.name).toBe("Ведущие");
    expect(settings.edits()).toEqual({ name: "Ведущие вечера" });

    void editor().save();
    await settings.pass(0);
    // Leaving a role keeps its typed name and nothing else, so this choice is gone when role 3 is
    // selected again.
    editor().togglePermission("guild.manage");
    list().select(2);
    editor().change({ name: "Гости" });
    // Role 3 is no longer open, but its name was put into `kept` on leaving. `letGo` finds the
    // same text there as was sent and drops it, so only the name for role 2 still waits.
    await late.give({ ...two()[0]!, name: "Ведущие вечера" });
    list().select(3);
    expect([settings.edits(), editor().kept]).toEqual([
      {},
      { 2: { text: "Гости", over: "роль 2" } },
    ]);
    list().select(2);
    expect(settings.edits()).toEqual({ name: "Гости" });
  });

  test("is the first one of each opening, and has only its typed name back after a closing or a reload", async () => {
    const settings = await withRoles(two());
    settings.list().select(2);
    settings.editor().change({ name: "Гости", mentionable: true });
    settings.editor().togglePermission("guild.manage");
    settings.close();
    const late = aLateAnswer<Role[]>();
    settings.service.answers["GET /roles/5"] = late.answer;
    settings.open();
    await settings.pass(0);
    // Opening clears the selection although the old roles are still listed; the first one is
    // chosen when the new reading arrives.
    expect(settings.list().selectedId).toBeNull();
    await late.give(two());
    expect(settings.list().selectedId).toBe(3);
    settings.list().select(2);
    expect(settings.edits()).toEqual({ name: "Гости" });

    // The waiting name was typed over "роль 2", and the role is now called "Друзья". It therefore
    // stays out of the edits until `putBack` asks for it.
    const renamed = [two()[0]!, aRole(2, 1, { name: "Друзья" })];
    const reloaded = await withRoles(renamed, {}, true);
    reloaded.list().select(2);
    expect(reloaded.edits()).toEqual({});
    reloaded.editor().putBack();
    expect(reloaded.edits()).toEqual({ name: "Гости" });
  });

  test("goes out in no part that was reset before, and is settled by the list when an answer gets lost", async () => {
    const settings = await withRoles(two());
    const late = aLateAnswer<Role[]>();
    settings.editor().change({ name: "Ведущие" });
    settings.service.answers["GET /roles/5"] = late.answer;
    const saving = settings.editor().save();
    await settings.pass(0);
    // The save is still at its reading. `reset` notes the role's id, `isWanted` then answers
    // false, and `save` gives null without sending the PATCH.
    settings.editor().reset();
    await late.give(two());
    await saving;
    expect(settings.sent("PATCH /roles/3")).toEqual([]);

    settings.service.answers["GET /roles/5"] = two();
    settings.service.answers["PATCH /roles/3"] = () => Promise.reject(new Error("cut"));
    settings.editor().change({ name: " Ведущие " });
    await settings.editor().save();
    expect(settings.error()).not.toBeNull();
    // The failed save left its edits in `lastSent`. When the list brings the role with that name,
    // spaces aside, `settle` counts it as taken, empties the edits and clears the error.
    settings.service.answers["GET /roles/5"] = [{ ...two()[0]!, name: "Ведущие" }, two()[1]];
    await settings.list().load();
    expect([settings.edits(), settings.error()]).toEqual([{}, null]);
  });

  test("is saved although another one is reset before it has gone out", async () => {
    const settings = await withRoles(two(), { "PATCH /roles/3": two()[0] });
    const late = aLateAnswer<Role[]>();
    settings.editor().togglePermission("guild.manage");
    settings.service.answers["GET /roles/5"] = late.answer;
    const saving = settings.editor().save();
    await settings.pass(0);
    settings.list().select(2);
    settings.editor().change({ name: "Гости" });
    // Resets are noted by role id. This one concerns role 2, so the save of role 3 is still wanted
    // when its reading ends.
    settings.editor().reset();
    await late.give(two());
    await saving;
    expect(settings.sent("PATCH /roles/3")).toHaveLength(1);
  });

  test("leaves no name to put back when it was saved after the closing", async () => {
    const late = aLateAnswer<Role>();
    const settings = await withRoles(two(), { "PATCH /roles/3": late.answer });
    settings.editor().change({ name: "Ведущие " });
    void settings.editor().save();
    await settings.pass(0);
    settings.close();
    // Closing put "Ведущие " among the kept names. `letGo` compares that with the text as it was
    // sent, trailing space included; against the name in the answer it would not match and would
    // go on waiting.
    await late.give({ ...two()[0]!, name: "Ведущие" });
    expect(settings.editor().kept).toEqual({});
  });

  test("keeps what another manager has saved, though nobody has heard of it yet", async () => {
    const settings = await withRoles(two());
    settings.editor().togglePermission("guild.invite");
    settings.editor().togglePermission("member.ban");
    // The second press brings the permission back to what the role has, and `changesOf` drops it
    // from the edits. Had it stayed there as false, the save would take back the `member.ban` that
    // another manager has just granted.
    settings.editor().togglePermission("member.ban");
    const others = { name: "Старшие", permissions: ["guild.invite", "member.ban"] as const };
    settings.service.answers["GET /roles/5"] = [{ ...two()[0]!, ...others }, two()[1]];
    settings.service.answers["PATCH /roles/3"] = two()[0];
    await settings.editor().save();
    expect(settings.sent("PATCH /roles/3")).toMatchObject([
      { name: "Старшие", permissions: ["member.ban"] },
    ]);
  });
});

test("whoever has lost the right to the roles is not told to try again", async () => {
  const settings = await someServerSettings({
    answers: { "GET /roles/5": refused(403, "Недостаточно прав.") },
    guild: { id: 5, name: "Чужой", owner: { id: 8 } },
    guildPermissions: new Set(["role.manage"]),
  });
  expect(settings.roles.getState().error).toBe("Недостаточно прав.");
  // Losing the right ends the reading through `dropReading`, which clears the error at once.
  settings.guild.setState({ guildPermissions: new Set() });
  expect(settings.roles.getState().error).toBeNull();
});

test("a new role is selected, and the roles that made room for it are read again", async () => {
  const settings = await withRoles([aRole(2, 1), everyone()]);
  settings.roles.setState({ creatingName: "  Гости " });
  settings.service.answers["POST /roles/5"] = aRole(9, 1, { name: "Гости" });
  settings.service.answers["GET /roles/5"] = [aRole(2, 2), aRole(9, 1), everyone()];
  // Two presses at the same time share the step "new role", so one role is made. The name goes out
  // trimmed, while the field is emptied by comparing it with the untrimmed text.
  await Promise.all([settings.list().create(), settings.list().create()]);
  await settings.pass(0);
  expect(settings.sent("POST /roles/5")).toEqual([{ name: "Гости", color: "#9ca3af" }]);
  expect([settings.ids(), settings.list().selectedId]).toEqual([[2, 9, 1], 9]);
  expect(settings.list().creatingName).toBe("");
});

test("names of what is still to be made outlast a reload", async () => {
  const before = await someServerSettings();
  before.roles.setState({ creatingName: "Гости" });
  before.categories.setState({ newName: "Клуб" });
  before.stickers.form.setState({ newPack: "Реакции", pack: "Ночь" });
  const { roles, categories, stickers } = await someServerSettings({ isReloaded: true });
  expect(roles.getState().creatingName).toBe("Гости");
  expect(categories.getState().newName).toBe("Клуб");
  // A name for a new pack comes back, but the chosen `pack` starts empty again.
  expect(stickers.form.getState()).toMatchObject({ newPack: "Реакции", pack: "" });
});

test("a new role that comes late doesn't lead away from the one that is being changed", async () => {
  const late = aLateAnswer<Role>();
  const settings = await withRoles([aRole(2, 1), everyone()], { "POST /roles/5": late.answer });
  settings.roles.setState({ creatingName: "Гости" });
  void settings.list().create();
  await settings.pass(0);
  // `change` selects the role it edits, which raises `choices`. `create` sees that the number has
  // moved since it began and leaves the selection alone; otherwise the second toggle would land on
  // role 9 and the first would be lost.
  settings.editor().togglePermission("channel.view");
  const made = aRole(9, 1, { name: "Гости" });
  settings.service.answers["GET /roles/5"] = [aRole(2, 2), made, everyone()];
  await late.give(made);
  settings.editor().togglePermission("member.ban");
  expect(settings.edits()).toEqual({ "channel.view": true, "member.ban": true });
});

test("a deleted role gives its place to no other, whoever has deleted it", async () => {
  const settings = await withRoles([aRole(4, 3), aRole(3, 2), aRole(2, 1), everyone()]);
  const { list, editor, edits } = settings;
  list().select(3);
  settings.service.answers["GET /roles/5"] = [aRole(4, 2), aRole(2, 1), everyone()];
  // `selectedId` stays at 3 though no role has that id any more, so the toggle below finds no role
  // and does nothing.
  await list().load();
  editor().togglePermission("member.ban");
  expect([selectedRoleOf(list()), edits()]).toEqual([undefined, {}]);
  list().select(2);
  // A fresh record will do, since the list takes the role out by its id.
  await list().remove(aRole(2, 1));
  expect(selectedRoleOf(list())).toBeUndefined();
});

// Eight digits are cut to six and put in capitals. Text without a usable character gives an empty
// string, not a lone "#".
test.each([
  [" 12#ab zz9", "#12#AB9"],
  ["a1b2c3d4", "#A1B2C3"],
  ["  ", ""],
  ["хм", ""],
])("the colour %j is read as %j", (typed, color) => {
  expect(normalizeHex(typed)).toBe(color);
});

// The query is matched without regard to case or outer spaces, and a permission's key is not
// searched. The filter narrows further: a granted permission never shows under "disabled".
test.each([
  ["  ОТПРАВКА ", "all", ["message.send"]],
  ["guild.manage", "all", []],
  ["", "enabled", ["guild.invite"]],
  ["инвайты", "disabled", []],
] as const)("the search for %j among %s finds %j", (query, filter, keys) => {
  const groups = findPermissions(new Set(["guild.invite"]), query, filter);
  expect(groups.flatMap(({ items }) => items.map(({ key }) => key))).toEqual(keys);
  // The counts are about whole groups.
  expect(groups.every(({ items, totalCount }) => totalCount > items.length)).toBe(true);
});
