/*
 * Tests how people enter and leave a guild and what moderators can do to them, through the same
 * endpoints and live events that clients use. Most tests start from aRankedGuild, which sets up an
 * owner, a moderator and an ordinary member with roles in a known order. Refusals are checked by
 * status: 404 where the guild is hidden from the user, 403 where he may not act, 400 for a bad
 * choice. Only the last test reaches into the stored rows, to bring the end of a mute near.
 */
import { describe, expect, test } from "vitest";
import type { Guild, GuildMember, GuildMessage, Role } from "../../src/core/records";
import { memberIdOf, type Client, type Connection } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { watchPenalties } from "./penalties";
import { members } from "./rows";

const running = sharedTestService();

/** A public guild of Anna's; Boris holds the role of a guard, above Vera's. */
async function aRankedGuild() {
  const anna = await running.person("Анна");
  const guild = await anna.post<Guild>("/guilds", { name: "Сад" });
  const { mainChannelId, systemChannelId } = guild;
  // The guild has to be public before the others come, since the join request refuses private
  // guilds with 404.
  await anna.patch(`/guilds/${guild.id}`, {
    name: "Сад",
    isPublic: true,
    publicCategory: "community",
    mainChannelId,
    systemChannelId,
  });
  const join = async (name: string): Promise<Client> => {
    const client = await running.person(name);
    await client.post(`/guilds/${guild.id}/join`);
    return client;
  };
  const boris = await join("Борис");
  const vera = await join("Вера");
  // Looked up anew at each call, because a member's id belongs to his membership: whoever leaves
  // and returns gets another one.
  const memberId = (client: Client) => memberIdOf(anna, guild, client);
  // The role is created first, gets its permissions by a separate change and is then assigned by
  // the member's id, not the user's.
  const give = async (client: Client, name: string, permissions: string[]): Promise<Role> => {
    const role = await anna.post<Role>(`/roles/${guild.id}`, { name, color: "" });
    const changes = { name, color: "", hoist: false, mentionable: false, permissions };
    await anna.patch(`/roles/${role.id}`, changes);
    await anna.post(`/roles/${role.id}/assign/${await memberId(client)}`);
    return role;
  };
  // Vera's role grants nothing, so whatever she can do comes from being a member.
  const guest = await give(vera, "Гость", []);
  const guard = await give(boris, "Страж", ["member.kick", "member.ban", "member.mute"]);
  // A new role stands below the others.
  await anna.patch(`/roles/${guild.id}/reorder`, {
    roles: [
      { id: guard.id, position: 2 },
      { id: guest.id, position: 1 },
    ],
  });
  return { anna, boris, vera, guild, memberId, path: `/guilds/${guild.id}/members` };
}

describe("joining and leaving", () => {
  test("a private guild is open to nobody without an invitation", async () => {
    const anna = await running.person("Анна");
    const vera = await running.person("Вера");
    const { id } = await anna.post<Guild>("/guilds", { name: "Тайна" });
    // The answer is 404 and not 403, so an outsider doesn't learn that the guild exists.
    for (const path of ["", "/members", "/permissions", "/store", "/stickers"]) {
      await expect(vera.get(`/guilds/${id}${path}`)).rejects.toMatchObject({ status: 404 });
    }
    await expect(vera.post(`/guilds/${id}/join`)).rejects.toMatchObject({ status: 404 });
  });

  test("a newcomer is announced to the members and in the system channel", async () => {
    const { anna, guild } = await aRankedGuild();
    // Connected before Gleb joins, so that the event of his joining reaches this connection.
    const live = await anna.connect();
    // The mark in his name would turn the whole notice around.
    const gleb = await running.person("Гле\u202Eб");
    await gleb.post(`/guilds/${guild.id}/join`);
    expect(await live.next("guild.sync")).toEqual({
      guildId: guild.id,
      reason: "member-added",
      userId: gleb.id,
    });
    const { items } = await anna.get<{ items: GuildMessage[] }>(
      `/messages/history/${guild.systemChannelId}`,
    );
    // The notice stands last in the history and is written in the newcomer's name. The expected
    // text has his name without the mark, as shownName returns it.
    expect(items.at(-1)).toMatchObject({
      system: true,
      author: { id: gleb.id },
      content: "Глеб теперь на сервере.",
    });
  });

  test("an owner goes only after naming a new one", async () => {
    const { anna, boris, vera, guild } = await aRankedGuild();
    const live = await vera.connect();
    // Without newOwnerId no heir is found, and the owner stays where she is.
    await expect(anna.post(`/guilds/${guild.id}/leave`, {})).rejects.toMatchObject({ status: 400 });
    // Naming the heir hands the guild over and then removes Anna, in one request.
    await anna.post(`/guilds/${guild.id}/leave`, { newOwnerId: boris.id });
    // Whoever manages the guild beside him sees on whom nobody may act now.
    await live.next("guild.sync", (sync: { reason: string }) => sync.reason === "guild-updated");
    expect(await boris.get(`/guilds/${guild.id}`)).toMatchObject({ owner: { id: boris.id } });
    expect(await anna.get("/guilds")).toEqual([]);
  });

  test("whoever finds his guilds or invitations changed is told", async () => {
    const { anna, boris, guild } = await aRankedGuild();
    // Friend requests go by username, so this name must differ from the ones other tests give to
    // their people.
    const username = "Единственный Глеб";
    const gleb = await running.person(username);
    const { id } = await boris.post<{ id: number }>("/friends/request", { username });
    // They have to be friends first, as invite-friend refuses anybody else.
    await gleb.post(`/friends/accept/${id}`);
    const [toBoris, toGleb] = [await boris.connect(), await gleb.connect()];
    // Waits for an event with the given reason, because several different ones go to the same
    // person during the test.
    const told = (live: Connection, reason: string) =>
      live.next("guilds.sync", (sync: { reason: string }) => sync.reason === reason);
    const invite = () => boris.post(`/invites/${guild.id}/invite-friend`, { friendId: gleb.id });

    // Makes Boris the owner, which also lets him delete the guild further down.
    await anna.post(`/guilds/${guild.id}/leave`, { newOwnerId: boris.id });
    await told(toBoris, "guild-updated");
    await invite();
    const [invitation] = await gleb.get<{ id: number }[]>("/invites/pending");
    await gleb.post(`/invites/${invitation!.id}/reject`);
    await told(toGleb, "invite-rejected");
    // This works a second time only because the rejection deleted the first invitation; otherwise
    // asking again would change nothing.
    await invite();
    await boris.delete(`/guilds/${guild.id}`);
    // Gleb is not a member, so he hears of the deletion only because of his open invitation, which
    // goes with the guild.
    await told(toGleb, "guild-deleted");
    expect(await gleb.get("/invites/pending")).toEqual([]);
  });

  test("with an owner's account the guild passes to the longest member", async () => {
    const { anna, boris, guild } = await aRankedGuild();
    // aRankedGuild lets Boris join before Vera, so he is the longest member left once Anna is
    // gone.
    await anna.delete("/users/me");
    expect(await boris.get(`/guilds/${guild.id}`)).toMatchObject({ owner: { id: boris.id } });
  });
});

describe("moderation", () => {
  test("nobody acts on the owner or on equals, and only with the right", async () => {
    const { anna, boris, vera, memberId, path } = await aRankedGuild();
    const kick = async (by: Client, whom: Client) =>
      by.post(`${path}/${await memberId(whom)}/kick`, {});
    // Four refusals for different reasons: Vera lacks the right, Boris has it but Anna is the
    // owner, Boris is his own equal, and even the owner can't kick herself.
    await expect(kick(vera, boris)).rejects.toMatchObject({ status: 403 });
    await expect(kick(boris, anna)).rejects.toMatchObject({ status: 403 });
    await expect(kick(boris, boris)).rejects.toMatchObject({ status: 403 });
    await expect(kick(anna, anna)).rejects.toMatchObject({ status: 403 });
    // Allowed, because the guard's role stands at position 2 and Vera's at 1.
    await kick(boris, vera);
    expect(await vera.get("/guilds")).toEqual([]);
  });

  test("a banned user can't come back by any way until the ban is lifted", async () => {
    const { anna, boris, vera, guild, memberId, path } = await aRankedGuild();
    // The link is made before the ban, to show that one handed out earlier doesn't help either. An
    // empty body sets no limit of uses.
    const { code } = await anna.post<{ code: string }>(`/invites/${guild.id}/create`, {});
    await boris.post(`${path}/${await memberId(vera)}/ban`, { reason: "шум" });
    // Here the status is 403: the guild is public and its existence no secret, and it is the ban
    // that stops her. Both ways in meet the same check in addMember.
    await expect(vera.post(`/guilds/${guild.id}/join`)).rejects.toMatchObject({ status: 403 });
    await expect(vera.post(`/invites/join/${code}`)).rejects.toMatchObject({ status: 403 });
    expect(await boris.get(`${path}/bans`)).toMatchObject([
      { user: { id: vera.id }, reason: "шум", expiresAt: null },
    ]);
    // A ban is lifted by the user's id, while it was given by the member's.
    await boris.post(`${path}/bans/${vera.id}/unban`);
    // The same link works again, since the refused attempt didn't spoil it.
    await vera.post(`/invites/join/${code}`);
  });

  test("who inherits the guild is muted and deafened no longer, since nobody could lift it", async () => {
    const { anna, boris, guild, memberId, path } = await aRankedGuild();
    const id = await memberId(boris);
    for (const penalty of ["mute", "deafen"]) {
      // The term is 25 years (525,600 minutes each), so the penalties can't have ended by
      // themselves before the check.
      await anna.post(`${path}/${id}/${penalty}`, { durationMinutes: 13_140_000 });
    }
    await anna.post(`/guilds/${guild.id}/leave`, { newOwnerId: boris.id });
    // Checked by the right as well as by the record below, because a mute takes away message.send.
    expect(await boris.get(`/guilds/${guild.id}/permissions`)).toContain("message.send");
    const people = await boris.get<GuildMember[]>(path);
    expect(people.find((member) => member.id === id)).toMatchObject({
      mutedUntil: null,
      deafenedUntil: null,
    });
  });

  test("a mute outlasts leaving and coming back", async () => {
    const { boris, vera, guild, memberId, path } = await aRankedGuild();
    await boris.post(`${path}/${await memberId(vera)}/mute`, { durationMinutes: 10 });
    // Leaving deletes Vera's membership, so the mute survives only through the row kept for
    // leavers, from which joining restores it.
    await vera.post(`/guilds/${guild.id}/leave`, {});
    await vera.post(`/guilds/${guild.id}/join`);
    const rights = () => vera.get(`/guilds/${guild.id}/permissions`);
    expect(await rights()).not.toContain("message.send");
    // memberId must be asked again here: the id used for the mute belonged to the membership that
    // ended.
    await boris.post(`${path}/${await memberId(vera)}/unmute`);
    expect(await rights()).toContain("message.send");
  });

  test("a mute ends by itself, and everybody is told", async () => {
    const { anna, boris, vera, guild, memberId, path } = await aRankedGuild();
    const live = await anna.connect();
    const id = await memberId(vera);
    await boris.post(`${path}/${id}/mute`, { durationMinutes: 10 });
    const updated = { guildId: guild.id, reason: "member-updated", userId: vera.id };
    // This event has to be taken off first. The one awaited below looks exactly the same, and the
    // mute's own announcement would pass for its end.
    expect(await live.next("guild.sync")).toEqual(updated);
    const rights = () => vera.get(`/guilds/${guild.id}/permissions`);
    expect(await rights()).not.toContain("message.send");

    // The endpoint counts in minutes, so the end is written straight into the row, 50 milliseconds
    // from now.
    members(running.service).get(id)!.mutedUntil = new Date(Date.now() + 50).toISOString();
    // The row was changed past the endpoints, so the watch has to be started again to notice the
    // new end.
    watchPenalties(running.service);
    expect(await live.next("guild.sync")).toEqual(updated);
    expect(await rights()).toContain("message.send");
  });
});
