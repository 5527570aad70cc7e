/*
 * Tests how a guild is built up: first channels, roles and their ranks, rights on channels and
 * categories, invites, and the messages for wrong input. Most tests start from a guild that Anna
 * owns and Boris has joined, then act as one or the other to see what is allowed. Refusals are
 * told apart by status: 403 for too low a rank, 404 for what can't be found from where the asker
 * stands, 409 for what the present state forbids.
 */
import { describe, expect, test } from "vitest";
import type { Channel, ChannelCategory, Guild, PermissionKey, Role } from "../../src/core/records";
import { aGuild, type Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { inherited } from "./overrides";

const running = sharedTestService();

/**
 * Each call makes new people and a new guild, so a test can call it twice to get two guilds that
 * have nothing to do with each other.
 */
async function twoInAGuild() {
  const [anna, boris] = await running.people("Анна", "Борис");
  return { anna, boris, guild: await aGuild(anna, boris) };
}

test("a new guild has its first channels", async () => {
  const anna = await running.person("Анна");
  const guild = await anna.post<Guild>("/guilds", { name: "Сад" });
  const channels = await anna.get<Channel[]>(`/channels/${guild.id}`);
  expect(channels.map((channel) => [channel.name, channel.type, channel.category?.name])).toEqual([
    ["общий", "text", "Общее"],
    ["события", "text", "Общее"],
    ["Голосовой", "voice", "Общее"],
  ]);
  // The first text channel becomes the main one and the second the system one.
  expect(guild).toMatchObject({
    owner: { id: anna.id },
    mainChannelId: channels[0]!.id,
    systemChannelId: channels[1]!.id,
    memberCount: 1,
  });
  expect(await anna.get("/guilds")).toMatchObject([{ onlineCount: 1 }]);
});

test("the place of a deleted main channel is taken by one to write in", async () => {
  const anna = await running.person("Анна");
  const { id, mainChannelId } = await anna.post<Guild>("/guilds", { name: "Сад" });
  const next = await anna.post<Channel>(`/channels/${id}/create`, { name: "двор", type: "text" });
  // The system channel and the voice channel are still there, yet the new text channel is to take
  // the place.
  await anna.delete(`/channels/${mainChannelId}`);
  expect(await anna.get(`/guilds/${id}`)).toMatchObject({ mainChannelId: next.id });
});

describe("roles", () => {
  // Uses the public list, which needs no right to manage roles and gives the highest role first.
  const names = async (client: Client, guild: Guild): Promise<string[]> =>
    (await client.get<Role[]>(`/roles/${guild.id}/public`)).map((role) => role.name);

  test("a new role stands just above everyone, and the order can be changed", async () => {
    const { anna, boris, guild } = await twoInAGuild();
    const live = await boris.connect();
    const add = (name: string) => anna.post<Role>(`/roles/${guild.id}`, { name, color: "#aabbcc" });
    // Made one after the other, since each new role goes to position 1: the second pushes the
    // first up to 2.
    const [first, second] = [await add("Первая"), await add("Вторая")];
    // The first role is told of as it was when made, at position 1, before the second moved it.
    expect(await live.next("guild.role.created")).toEqual({ guildId: guild.id, role: first });
    expect(await names(boris, guild)).toEqual(["Первая", "Вторая", "@everyone"]);
    const everyone = (await anna.get<Role[]>(`/roles/${guild.id}`)).at(-1)!;
    await anna.patch(`/roles/${guild.id}/reorder`, {
      roles: [
        { id: second.id, position: 2 },
        { id: everyone.id, position: 1 },
        { id: first.id, position: 0 },
      ],
    });
    expect(await names(boris, guild)).toEqual(["Вторая", "Первая", "@everyone"]);
    await expect(anna.delete(`/roles/${everyone.id}`)).rejects.toMatchObject({ status: 409 });
  });

  test("who manages roles can't touch the own one or those above", async () => {
    const { anna, boris, guild } = await twoInAGuild();
    const add = (name: string) => anna.post<Role>(`/roles/${guild.id}`, { name, color: "" });
    // Each new role goes beneath the earlier ones, so these end at 3, 2 and 1.
    const [high, own, low] = [await add("Высшая"), await add("Своя"), await add("Низшая")];
    // Sends the role whole, because a patch replaces the flags and the permissions together with
    // the name.
    const change = (by: Client, role: Role, permissions: PermissionKey[]) =>
      by.patch(`/roles/${role.id}`, { ...role, color: "", permissions });
    await change(anna, own, ["role.manage"]);
    const [owner, member] = await anna.get<{ id: number }[]>(`/guilds/${guild.id}/members`);
    // Assigning takes the id of the membership, not that of the user.
    await anna.post(`/roles/${own.id}/assign/${member!.id}`);

    // Boris ranks at 2. The role at 3 is above him and his own is level with him; both are
    // refused, since the rank must be higher than the role.
    for (const role of [high, own]) {
      await expect(change(boris, role, [])).rejects.toMatchObject({ status: 403 });
      await expect(boris.delete(`/roles/${role.id}`)).rejects.toMatchObject({ status: 403 });
    }
    // The role he moves is beneath him, but at 9 it would pass the two others and shift them down,
    // which takes a rank above 3.
    await expect(
      boris.patch(`/roles/${guild.id}/reorder`, { roles: [{ id: low.id, position: 9 }] }),
    ).rejects.toMatchObject({ status: 403 });
    // The role is low enough to give, but the owner ranks above Boris.
    await expect(boris.post(`/roles/${low.id}/assign/${owner!.id}`)).rejects.toMatchObject({
      status: 403,
    });
    // The role beneath his own he may change.
    await change(boris, low, ["member.mute"]);

    // Rights on channels and categories take channel.manage as well.
    await change(anna, own, ["role.manage", "channel.manage"]);
    const category = await anna.post<ChannelCategory>(`/channel-categories/${guild.id}`, {
      name: "Чай",
    });
    for (const place of [
      `/channels/${guild.mainChannelId}`,
      `/channel-categories/${category.id}`,
    ]) {
      const override = ({ id: roleId }: Role) =>
        boris.patch(`${place}/permissions`, {
          overrides: [{ roleId, allow: ["message.manage"], deny: [] }],
        });
      await override(low);
      // Ranks count here too: managing channels doesn't let him set rights for his own role.
      await expect(override(own)).rejects.toMatchObject({ status: 403 });
    }
    // Both places still have a row for this role, so deleting it has to clear those too.
    await boris.delete(`/roles/${low.id}`);
    expect(await names(boris, guild)).toEqual(["Высшая", "Своя", "@everyone"]);

    const everyone = (await anna.get<Role[]>(`/roles/${guild.id}`)).at(-1)!;
    // Now everybody may manage roles, and Boris loses the one role that gave him a rank. He keeps
    // the right but stands at 0, so he can't create a role.
    await change(anna, everyone, ["role.manage"]);
    await anna.delete(`/roles/${own.id}/unassign/${member!.id}`);
    const another = { name: "Ещё", color: "" };
    await expect(boris.post(`/roles/${guild.id}`, another)).rejects.toMatchObject({ status: 403 });
  });
});

describe("channels and categories", () => {
  test("the system channel stays until another takes its place", async () => {
    const { anna, guild } = await twoInAGuild();
    const remove = () => anna.delete(`/channels/${guild.systemChannelId}`);
    // The guild must always have a system channel, so deleting is refused until another is named.
    await expect(remove()).rejects.toMatchObject({
      status: 409,
      message: "Системный канал нельзя удалить без замены.",
    });
    const { id: systemChannelId } = await anna.post<Channel>(`/channels/${guild.id}/create`, {
      name: "новый",
      type: "text",
    });
    await anna.patch(`/guilds/${guild.id}`, { systemChannelId });
    // The same request as before now passes, since the channel is no longer the system one.
    await remove();
  });

  test("a deleted category leaves its channels as private as they were", async () => {
    const { anna, boris, guild } = await twoInAGuild();
    const category = await anna.post<ChannelCategory>(`/channel-categories/${guild.id}`, {
      name: "Для своих",
    });
    const everyone = (await anna.get<Role[]>(`/roles/${guild.id}`)).at(-1)!;
    // The denial stands on the category alone; the channel made below gets no rows of its own and
    // inherits it.
    await anna.patch(`/channel-categories/${category.id}/permissions`, {
      overrides: [{ roleId: everyone.id, allow: [], deny: ["channel.view"] }],
    });
    const channel = await anna.post<Channel>(`/channels/${guild.id}/create`, {
      name: "секреты",
      type: "text",
      categoryId: category.id,
    });
    const seen = async () =>
      (await boris.get<Channel[]>(`/channels/${guild.id}`)).some(({ id }) => id === channel.id);
    expect(await seen()).toBe(false);
    await anna.delete(`/channel-categories/${category.id}`);
    // The denial has to outlive the category. If the channel merely lost its category, Boris would
    // see it from now on.
    expect(await seen()).toBe(false);
    const mine = await anna.get<Channel[]>(`/channels/${guild.id}`);
    // Anna, as the owner, still sees the channel, now outside of any category.
    expect(mine.find(({ id }) => id === channel.id)?.category).toBeFalsy();
  });

  test("a place has no more rows of rights than its guild has roles", async () => {
    const { anna, guild } = await twoInAGuild();
    const [everyone] = await anna.get<Role[]>(`/roles/${guild.id}`);
    const row = { roleId: everyone!.id, allow: [], deny: [] };
    const set = (overrides: object[]) =>
      anna.patch(`/channels/${guild.mainChannelId}/permissions`, { overrides });
    await set([row]);
    // Two rows for the same role are more than there are roles, and the whole request is refused.
    await expect(set([row, row])).rejects.toMatchObject({ status: 404 });
  });

  test("a channel's own rows decide over those it inherits", () => {
    const view: PermissionKey[] = ["channel.view"];
    const above = [
      { roleId: 1, allow: view, deny: [] },
      { roleId: 2, allow: ["message.send" as const, ...view], deny: [] },
    ];
    const own = [{ roleId: 1, allow: [], deny: view }];
    // The own row for role 1 replaces the inherited one. Its denial also takes channel.view from
    // what role 2 inherits, while message.send stays, as the own row says nothing of it.
    expect(inherited(own, above, 1)).toEqual([
      { roleId: 1, allow: [], deny: view },
      { roleId: 2, allow: ["message.send"], deny: [] },
    ]);
  });

  test("records of another guild can't be reached through the own one", async () => {
    const { anna, guild } = await twoInAGuild();
    const other = await twoInAGuild();
    // A channel that exists, but in a guild where this Anna is not a member.
    const foreign = other.guild.mainChannelId!;
    // The id is refused, not passed over, though she may order the channels of her own guild.
    await expect(
      anna.patch(`/channels/${guild.id}/reorder`, { items: [{ id: foreign, position: 1 }] }),
    ).rejects.toMatchObject({ status: 404 });
    await expect(
      anna.patch(`/guilds/${guild.id}`, { mainChannelId: foreign }),
    ).rejects.toMatchObject({ status: 404 });
    // Here the id is the whole address, so the guild has to be found from the channel; the answer
    // is the same 404.
    await expect(anna.delete(`/channels/${foreign}`)).rejects.toMatchObject({ status: 404 });
  });
});

describe("invites", () => {
  test("a link ends with its uses, though members may open it again", async () => {
    const { anna, guild } = await twoInAGuild();
    // One use, which Vera takes; Gleb then comes too late.
    const { code } = await anna.post<{ code: string }>(`/invites/${guild.id}/create`, {
      maxUses: 1,
    });
    const [vera, gleb] = [await running.person("Вера"), await running.person("Глеб")];
    expect(await gleb.get(`/invites/info/${code}`)).toEqual({ guild: { name: "Сад" } });
    expect(await vera.post(`/invites/join/${code}`)).toEqual({ guildId: guild.id });
    // The link is used up, but Vera is a member by now and can still open it. Joining again
    // succeeds without counting as a use.
    expect(await vera.get(`/invites/info/${code}`)).toEqual({ guild: { name: "Сад" } });
    expect(await vera.post(`/invites/join/${code}`)).toEqual({ guildId: guild.id });
    const refusal = { status: 404, message: "Приглашение недействительно." };
    // Gleb could read the same link before Vera joined; after its last use it is as good as
    // unknown to him.
    await expect(gleb.get(`/invites/info/${code}`)).rejects.toMatchObject(refusal);
    await expect(gleb.post(`/invites/join/${code}`)).rejects.toMatchObject(refusal);
    // The second row is the link from above: Vera joined through it twice, and it counts 1.
    expect(await anna.get(`/invites/${guild.id}/list`)).toMatchObject([
      { usedCount: 1, maxUses: 0 },
      { usedCount: 1, maxUses: 1 },
    ]);
  });

  test("a friend is asked in and decides alone", async () => {
    const { anna, guild } = await twoInAGuild();
    const vera = await running.person("Вероника");
    const live = await vera.connect();
    const invite = () => anna.post(`/invites/${guild.id}/invite-friend`, { friendId: vera.id });
    // Anna and Vera aren't friends yet, so there is nobody to invite.
    await expect(invite()).rejects.toMatchObject({ status: 404 });
    const { id } = await anna.post<{ id: number }>("/friends/request", { username: "Вероника" });
    await vera.post(`/friends/accept/${id}`);
    expect(await invite()).toEqual({ alreadyMember: false });
    const { inviteId } = await live.next<{ inviteId: number }>("guild.invite");
    // The one who invites can't accept in the other's place.
    await expect(anna.post(`/invites/${inviteId}/accept`)).rejects.toMatchObject({ status: 404 });
    await vera.post(`/invites/${inviteId}/accept`);
    // Accepting uses the invitation up.
    expect(await vera.get("/invites/pending")).toEqual([]);
    expect(await invite()).toEqual({ alreadyMember: true });
  });
});

// Each row is a path, a wrong body and a part of the message expected. The long names are one
// letter over their limits of 100 and 32, and the minutes come to about 190 years, far beyond the
// 25 allowed.
test.each([
  ["roles/:id", { name: "Гость", color: "#12ab" }, /цвет/],
  ["roles/:id", { name: " ", color: "" }, /Укажите название/],
  ["channels/:id/create", { name: "я".repeat(101), type: "text" }, /длиннее 100/],
  ["channel-categories/:id", {}, /Укажите название/],
  ["invites/:id/create", { expiresInMinutes: 99_999_999 }, /Срок .* 25 лет/],
  ["invites/:id/create", { maxUses: 1.5 }, /сколько раз/],
  ["guilds/:id/store/donate", { amount: 0 }, /Coins/],
  ["guilds", { name: "я".repeat(33) }, /длиннее 32/],
])("%s names what is wrong with %o", async (path, body, message) => {
  // The random ending gives each row a person with a name of her own.
  const anna = await running.person(`Анна ${crypto.randomUUID().slice(0, 8)}`);
  const { id } = await anna.post<Guild>("/guilds", { name: "Сад" });
  // Puts the new guild's id into the path; a path without ":id" stays as it is.
  await expect(anna.post(`/${path.replace(":id", `${id}`)}`, body)).rejects.toThrow(message);
});
