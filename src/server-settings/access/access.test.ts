/*
 * Drives the access editor and its sheets through the fake service and checks the bodies that go
 * out. A decision is made on a sheet, time is let go by, and the saved overrides are compared
 * whole, since a save carries the overrides of the other roles along with the change. Late answers
 * place a change, a read or a leave in the middle of a request. The last group gives the user a
 * role instead of the guild, to see when hiding a channel asks him first.
 */
import { describe, expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import type { PermissionOverride } from "../../core/records";
import {
  aLateAnswer,
  aMember,
  aRole,
  everyone,
  someServerSettings,
} from "../aServerSettings.testing";
import { openRoleOf } from "./accessEditor";
import { accessItemsOf } from "./accessItem";

/**
 * Four entries give three items: channel 23 names category 9, which isn't in the list. The order
 * is the category, its channel, then the channel without a category, and the names taken apart
 * below rest on it.
 */
const ITEMS = accessItemsOf(
  [{ id: 3, name: "Общее", position: 1 }],
  [
    {
      id: 21,
      name: "новости",
      type: "text",
      position: 1,
      category: { id: 3, name: "", position: 1 },
    },
    { id: 22, name: "речь", type: "voice", position: 2 },
    {
      id: 23,
      name: "чужой",
      type: "text",
      position: 3,
      category: { id: 9, name: "", position: 1 },
    },
  ],
);
const [CATEGORY, CHANNEL, VOICE] = ITEMS;
const SAVE = "PATCH /channels/21/permissions";

async function openAccess(answers: Record<string, unknown> = {}) {
  const settings = await someServerSettings({
    answers: { "GET /roles/5": [aRole(2, 1), everyone()], ...answers },
  });
  const editor = settings.access.getState;
  return {
    ...settings,
    editor,
    // What is returned belongs to the sheet that is open now and goes on reading it after another
    // one is opened.
    async open(item = CHANNEL!) {
      editor().select(item);
      await editor().sheet!.getState().load();
      return editor().sheet!.getState;
    },
    saved: (line = SAVE) =>
      settings.sent(line).map((body) => (body as { overrides: PermissionOverride[] }).overrides),
  };
}

test("channels stand under their category; those of an unknown one are left out", () => {
  expect(ITEMS.map(({ name, note }) => `${name}: ${note}`)).toEqual([
    "Общее: 1 канал",
    "# новости: Текстовый канал",
    "# речь: Голосовой канал",
  ]);
});

test("a channel or a role that is deleted gives its place to no other: the next press would be about that", async () => {
  const { access, editor, roles } = await openAccess();
  const open = () => [
    ITEMS.find(({ key }) => key === editor().itemKey)?.name,
    openRoleOf(roles.getState().roles, editor().roleId)?.name,
  ];
  // With nothing chosen yet, the first item offered is opened. The later offer lacks channel 21
  // and still leaves it chosen; open() finds its name because it looks in all ITEMS.
  editor().offer(ITEMS);
  expect(open()).toEqual(["Общее", "@everyone"]);
  editor().select(CHANNEL!);
  access.setState({ roleId: 2 });
  editor().offer([CATEGORY!, VOICE!]);
  roles.setState({ roles: [everyone()] });
  expect(open()).toEqual(["# новости", undefined]);
});

describe("what roles may do in a channel", () => {
  test("goes out once when the hand rests; a key in both lists is denied, and a role without any is left out", async () => {
    const access = await openAccess({
      "GET /channels/21/permissions": [
        { role: { id: 1 }, allow: ["channel.view", "message.send"], deny: ["message.send"] },
      ],
    });
    const sheet = await access.open();
    sheet().decide({ roleId: 2, key: "voice.speak", state: true });
    // The second decision starts the wait anew: 1200 ms after the first one nothing has gone out,
    // and 700 ms after the second the save does.
    await access.pass(600);
    sheet().decide({ roleId: 2, key: "voice.speak", state: null });
    await access.pass(600);
    expect([access.saved(), sheet().status]).toEqual([[], "saving"]);
    await access.pass(100);
    // Role 2 is back to inheriting and has no override left, so just role 1 is sent, with
    // message.send taken out of allow.
    expect(access.saved()).toEqual([
      [{ roleId: 1, allow: ["channel.view"], deny: ["message.send"] }],
    ]);
    expect(sheet()).toMatchObject({ status: "saved", isDirty: false });
  });

  test("is saved for its own channel, at once and whole, when another one is opened", async () => {
    const late = aLateAnswer<unknown>();
    const access = await openAccess({ [SAVE]: late.answer });
    const former = await access.open();
    former().decide({ roleId: 2, key: "channel.view", state: false });
    const next = await access.open(VOICE);
    // No time passes, so the save is due to the opening of the other channel and not to the wait.
    await access.pass(0);
    expect(access.saved()).toEqual([[{ roleId: 2, allow: [], deny: ["channel.view"] }]]);
    next().decide({ roleId: 1, key: "voice.speak", state: false });
    // The refusal comes while the second sheet waits for its own save. It must neither stop that
    // save nor mix role 2's override into it.
    await late.give(refused(403));
    await access.pass(700);
    expect(access.saved("PATCH /channels/22/permissions")).toEqual([
      [{ roleId: 1, allow: [], deny: ["voice.speak"] }],
    ]);
    // Whoever comes back finds what could not be saved.
    const again = await access.open();
    expect(again().states?.get(2)?.get("channel.view")).toBe(false);
    expect(again().status).toBe("error");
  });

  test("is saved also for whoever opens another server at once", async () => {
    const access = await openAccess();
    const sheet = await access.open();
    sheet().decide({ roleId: 2, key: "message.send", state: false });
    // The settings close once the page has turned to the other one.
    access.guild.setState({ guildId: 6, guild: null, roles: [] });
    // By now the store holds another guild and no roles, yet the body has to go to channel 21 and
    // name role 2.
    access.editor().leave();
    await access.pass(0);
    expect(access.saved()).toEqual([[{ roleId: 2, allow: [], deny: ["message.send"] }]]);
  });

  test("is saved again when it was changed during a save, also by somebody who leaves", async () => {
    const late = aLateAnswer<unknown>();
    const access = await openAccess({ [SAVE]: late.answer });
    const sheet = await access.open();
    sheet().decide({ roleId: 2, key: "channel.view", state: false });
    await access.pass(700);
    sheet().decide({ roleId: 2, key: "message.send", state: false });
    access.editor().leave();
    // The first save is still under way, so the change waits for its end instead of going out
    // beside it.
    expect(access.saved()).toHaveLength(1);
    // A read between the two saves finds what the first one wrote.
    access.service.answers["GET /channels/21/permissions"] = access.saved()[0];
    await late.give(undefined);
    expect(access.saved()[1]).toEqual([
      { roleId: 2, allow: [], deny: ["channel.view", "message.send"] },
    ]);
    expect(sheet().status).toBe("saving");
    await late.give(undefined);
    expect(sheet()).toMatchObject({ status: "saved", isDirty: false });
  });

  test("keeps what another manager has decided, though nobody has heard of it yet", async () => {
    const READ = "GET /channels/21/permissions";
    const access = await openAccess({ [READ]: [] });
    const sheet = await access.open();
    sheet().decide({ roleId: 2, key: "voice.speak", state: true });
    // Changed behind the sheet's back: the save has to read again and lay its own decision over
    // this. Role 2 thus ends with both voice.speak allowed and message.send denied.
    access.service.answers[READ] = [
      { roleId: 2, allow: [], deny: ["message.send"] },
      { roleId: 1, allow: [], deny: ["channel.view"] },
    ];
    await access.pass(700);
    expect(access.saved()).toEqual([
      [
        { roleId: 2, allow: ["voice.speak"], deny: ["message.send"] },
        { roleId: 1, allow: [], deny: ["channel.view"] },
      ],
    ]);
    expect(sheet().states?.get(1)?.get("channel.view")).toBe(false);
  });

  test("goes out without another look when the page ends", async () => {
    const access = await openAccess({ "GET /channels/21/permissions": [] });
    const sheet = await access.open();
    sheet().decide({ roleId: 2, key: "voice.speak", state: true });
    // A read that doesn't end would hold up a save that waits for it; saveLast goes out all the
    // same.
    access.service.answers["GET /channels/21/permissions"] = () => new Promise(() => {});
    sheet().saveLast();
    await access.pass(0);
    expect(access.saved()).toEqual([[{ roleId: 2, allow: ["voice.speak"], deny: [] }]]);
  });

  test("is read once more for all the changes that come while it is read or saved", async () => {
    const READ = "GET /channels/21/permissions";
    const save = aLateAnswer<unknown>();
    const reading = aLateAnswer<unknown>();
    const access = await openAccess({ [READ]: [], [SAVE]: save.answer });
    const sheet = await access.open();
    access.service.answers[READ] = reading.answer;
    for (let change = 0; change < 9; change += 1) void sheet().load();
    sheet().decide({ roleId: 2, key: "voice.speak", state: true });
    await access.pass(700);
    // From before the save: it knows nothing of it.
    await reading.give([]);
    for (let change = 0; change < 9; change += 1) void sheet().load();
    await save.give(undefined);
    // Three reads in all: the one at the opening, the one the test has answered with an empty
    // list, and a single one for what came meanwhile.
    expect(access.sent(READ)).toHaveLength(3);
    expect(sheet().states?.get(2)?.get("voice.speak")).toBe(true);
    await reading.give([{ roleId: 1, allow: [], deny: ["channel.view"] }]);
    expect(sheet().states?.get(1)?.get("channel.view")).toBe(false);
    expect(access.sent(READ)).toHaveLength(3);
  });

  test("can't be changed before it is known", async () => {
    const access = await openAccess({ "GET /channels/21/permissions": () => refused(500, "") });
    const sheet = await access.open();
    expect(sheet().error).toBe("Не удалось загрузить права доступа.");
    // Without known states the decision is dropped, and no save follows even after the wait.
    sheet().decide({ roleId: 2, key: "channel.view", state: false });
    await access.pass(700);
    expect(access.saved()).toEqual([]);
  });

  test("names a new role: the roles are read again, once, and one that is gone is dropped", async () => {
    const access = await openAccess({
      "GET /channel-categories/3/permissions": [
        { roleId: 4, allow: ["channel.view"], deny: [] },
        { roleId: 5, allow: ["channel.view"], deny: [] },
      ],
    });
    // Roles 4 and 5 are both unknown when the category is opened. One more read brings role 4;
    // role 5 is missing there too, so its override is left out of the next save.
    access.service.answers["GET /roles/5"] = [aRole(4, 2), aRole(2, 1), everyone()];
    const before = access.sent("GET /roles/5").length;
    const sheet = await access.open(CATEGORY);
    expect(access.sent("GET /roles/5")).toHaveLength(before + 1);
    sheet().decide({ roleId: 2, key: "channel.view", state: false });
    await access.pass(700);
    expect(access.saved("PATCH /channel-categories/3/permissions")).toEqual([
      [
        { roleId: 4, allow: ["channel.view"], deny: [] },
        { roleId: 2, allow: [], deny: ["channel.view"] },
      ],
    ]);
  });

  describe("that would hide it from the manager himself", () => {
    const see = (roleId: number, state: boolean | null) =>
      ({ roleId, key: "channel.view", state }) as const;
    const [moderator, guest] = [aRole(2, 1), aRole(4, 2)];

    /** Not the owner's: user 7 is a moderator here. */
    async function asModerator(answers: Record<string, unknown> = {}) {
      const roles = [guest, moderator, everyone("channel.view")];
      const access = await openAccess({ "GET /roles/5": roles, ...answers });
      access.guild.setState({
        guild: { id: 5, name: "Чужой", owner: { id: 1 } },
        channels: [
          {
            id: 21,
            name: "",
            type: "text",
            position: 1,
            category: { id: 3, name: "", position: 1 },
          },
        ],
        members: [aMember(7, [moderator])],
        guildPermissions: new Set(["channel.manage", "role.manage", "channel.view"]),
      });
      return access;
    }

    test("is asked about, and sent only at his word", async () => {
      const access = await asModerator();
      const sheet = await access.open();
      sheet().decide(see(1, false));
      await access.pass(700);
      // The question holds the decision itself, and nothing is sent while it stands. Closing it
      // gives the decision up; with isSure the same decision goes out.
      expect([access.saved(), sheet().question]).toEqual([[], see(1, false)]);
      sheet().closeQuestion();
      expect(sheet()).toMatchObject({ question: null, isDirty: false });
      sheet().decide(see(1, false), { isSure: true });
      await access.pass(700);
      expect(access.saved()).toHaveLength(1);
    });

    test.each<[what: string, decisions: ReturnType<typeof see>[], above: unknown, asks: boolean]>([
      ["everybody else loses it", [see(2, true), see(1, false)], [], false],
      ["another role loses it", [see(4, false)], [], false],
      ["one of his own roles loses it", [see(2, false)], [], true],
      ["the category goes on showing it", [see(2, true), see(2, null)], [], false],
      [
        "the category hides what his role showed",
        [see(2, true), see(2, null)],
        [{ roleId: 1, allow: [], deny: ["channel.view"] }],
        true,
      ],
    ])("where %s: asks him or not", async (_what, decisions, above, asks) => {
      const access = await asModerator({ "GET /channel-categories/3/permissions": above });
      const sheet = await access.open();
      for (const decision of decisions) sheet().decide(decision);
      expect(sheet().question !== null).toBe(asks);
    });

    test("is asked about for a whole category too, if he sees any channel in it", async () => {
      const access = await asModerator();
      const sheet = await access.open(CATEGORY);
      sheet().decide(see(1, false));
      expect(sheet().question).not.toBeNull();
      sheet().closeQuestion();
      // With no channel left in the guild, hiding the category takes nothing from his sight, so
      // the decision is made without a question.
      access.guild.setState({ channels: [] });
      sheet().decide(see(1, false));
      expect(sheet().question).toBeNull();
    });
  });
});
