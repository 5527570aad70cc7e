/*
 * Sets up a guild, a group and personal belongings for one owner beside an ordinary member, and
 * lists the requests and gateway events that tell the two apart. Nearly everything is made through
 * the service's own endpoints and a live connection, so the lists carry the ids it gave out. The
 * steps depend on one another: people join before roles are assigned to them, messages settle
 * before their ids are read, and the basic role is cut down only after that. Nothing in the lists
 * is sent here; the caller gets them together with both clients.
 */
import type {
  Channel,
  ChannelCategory,
  CursorPage,
  Dialog,
  DmMessage,
  Guild,
  GuildAchievement,
  GuildInvite,
  GuildMessage,
  Id,
  Path,
  Role,
  Sticker,
  SupportTicket,
} from "../src/core/records";
import { aPicture, memberIdOf, type Client, type TestService } from "./aService.testing";
import { guilds } from "./guilds/rows";

/**
 * The body is left out where the request carries none; it may also be a FormData, which is an
 * object too.
 */
type Request = [method: string, path: string, body?: object];
type Event = [name: string, payload: object];

/** A guild, a group and what else belongs to one person, and all that she may do there and a mere member may not. */
export interface GuardedActions {
  owner: Client;
  /**
   * Belongs to both the guild and the group, so a refusal there turns on rights rather than on
   * being a stranger.
   */
  member: Client;
  /** In an order in which the owner can do them all. */
  requests: Request[];
  events: Event[];
}

export async function guardedActions(running: TestService): Promise<GuardedActions> {
  // The lists include store purchases, hence a balance to start with.
  const owner = await running.person("Хозяйка", { subscriptionPro: true, coinsBalance: 10_000 });
  const [member, gleb, dina, zoya] = await running.people("Гостья", "Глеб", "Дина", "Зоя");
  // Builds a new form on each call, with the named fields ahead of the file.
  const form = (fields: Record<string, string> = {}): FormData => {
    const filled = new FormData();
    for (const [name, value] of Object.entries(fields)) filled.append(name, value);
    filled.append("file", aPicture());
    return filled;
  };

  const guild = await owner.post<Guild>("/guilds", { name: "Сад", isPro: true });
  const of = `/guilds/${guild.id}`;
  // Written straight into the row. The limit has to leave room: prize makes one achievement and
  // the listed request makes a second, both within 5.
  Object.assign(guilds(running.service).get(guild.id)!, { achievementLimit: 5 });
  const { id: inviteId, code } = await owner.post<GuildInvite>(`/invites/${guild.id}/create`, {});
  // One invitation serves all three; zoya stays outside, so that she can still be invited.
  for (const one of [member, gleb, dina]) await one.post(`/invites/join/${code}`);
  // Role and moderation paths name a member by the id of the membership, while awards and
  // unbanning take the user's own id.
  const [glebs, dinas] = [
    await memberIdOf(owner, guild, gleb),
    await memberIdOf(owner, guild, dina),
  ];

  const aChannel = { name: "чай", type: "text" };
  const channel = await owner.post<Channel>(`/channels/${guild.id}/create`, aChannel);
  const talks = await owner.post<Channel>(`/channels/${guild.id}/create`, {
    name: "сад",
    type: "voice",
  });
  const category = await owner.post<ChannelCategory>(`/channel-categories/${guild.id}`, {
    name: "Чай",
  });
  // The oldest role is the most senior one: rank without a right is none.
  const honour = await owner.post<Role>(`/roles/${guild.id}`, { name: "Почёт", color: "" });
  const members = await memberIdOf(owner, guild, member);
  // Gives the member the senior role, so that she is turned away for want of a right and not of
  // rank.
  await owner.post(`/roles/${honour.id}/assign/${members}`);
  // Made after honour and so junior to it, which keeps rank from being what stops the member from
  // editing or assigning it.
  const role = await owner.post<Role>(`/roles/${guild.id}`, { name: "Садовник", color: "" });
  const aRole = { name: "Садовник", color: "", hoist: false, mentionable: false, permissions: [] };
  const prize = await owner.post<GuildAchievement>(`${of}/achievements`, { title: "Урожай" });
  await owner.post(`${of}/stickers/packs`, { name: "Коты" });
  await owner.upload(`${of}/stickers`, aPicture(), { packName: "Коты", emoji: "🐈" });
  const [sticker] = (await owner.get<Sticker[]>(`${of}/stickers`)) as [Sticker];
  await owner.post("/stickers/packs", { name: "Псы" });
  await owner.upload("/stickers", aPicture(), { packName: "Псы", emoji: "🐕" });
  const own = (await owner.get<Sticker[]>("/stickers")).find(({ packName }) => packName === "Псы")!;
  await owner.post("/support/tickets", { subject: "", message: "Ау" });
  const [ticket] = (await owner.get<SupportTicket[]>("/support/tickets")) as [SupportTicket];
  // Both become friends with zoya, so friendship does not tell the owner from the member when she
  // is invited.
  for (const friend of [owner, member]) {
    const { id } = await friend.post<{ id: Id }>("/friends/request", { username: "Зоя" });
    await zoya.post(`/friends/accept/${id}`);
  }
  const participantIds = [member.id, gleb.id];
  // Without forceNew the second call could return the first group, as the participants are the
  // same.
  const aGroup = () => owner.post<Dialog>("/dm/group-dialog", { participantIds, forceNew: true });
  // The second group is there to be deleted, so the first stays usable for the other actions.
  const [group, ended] = [await aGroup(), await aGroup()];

  const posts = await owner.post<Channel>(`/channels/${guild.id}/create`, {
    name: "вести",
    type: "post",
  });
  const picture = await owner.upload<{ fileUrl: Path }>(
    `/messages/attachments/${posts.id}`,
    aPicture(),
  );
  const aPost = { channelId: posts.id, title: "Урожай", content: "Собран" };

  const live = await owner.connect();
  live.emit("message.send", { ...aPost, ...picture });
  live.emit("message.send", { channelId: channel.id, content: "Полейте розы" });
  live.emit("dm.send", { dialogId: group.id, content: "Кто идёт?", attachmentIds: [] });
  // The messages go out without waiting for an answer, so the histories are read only once the
  // connection has settled.
  await live.settled();
  // Takes the last item of the page, so there must be at least one: an empty page would throw.
  const newest = async <Message extends { id: Id }>(path: string): Promise<Id> =>
    (await owner.get<CursorPage<Message>>(path)).items.at(-1)!.id;
  const messageId = await newest<GuildMessage>(`/messages/history/${channel.id}`);
  const postId = await newest<GuildMessage>(`/messages/history/${posts.id}`);
  const dmId = await newest<DmMessage>(`/dm/${group.id}`);

  // What everybody may do at first is a right too.
  const everyone = (await owner.get<Role[]>(`/roles/${guild.id}`)).find(
    ({ position }) => !position,
  )!;
  // Left with channel.view alone, a member still sees the ordinary channels, so what fails there
  // fails at the right in question.
  await owner.patch(`/roles/${everyone.id}`, {
    ...everyone,
    color: "",
    permissions: ["channel.view"],
  });

  const hidden = await owner.post<Channel>(`/channels/${guild.id}/create`, {
    ...aChannel,
    name: "тайна",
  });
  // Denying channel.view to the basic role closes this one channel, since enterChannel refuses
  // whoever lacks that key.
  const overrides = [{ roleId: everyone.id, allow: [], deny: ["channel.view"] }];
  await owner.patch(`/channels/${hidden.id}/permissions`, { overrides });

  const inChannel = `/channels/${channel.id}`;
  const inCategory = `/channel-categories/${category.id}`;
  const inGroup = `/dm/dialog/${group.id}`;
  const award = `${of}/achievements/${prize.id}`;
  // Order counts in the requests: gleb is awarded and given the role before he is kicked, dina is
  // banned before she is unbanned, and things are deleted after their last use. Deleting the guild
  // ends the guild requests; what follows needs only the group, the owner's sticker and the
  // ticket.
  return {
    owner,
    member,
    requests: [
      ["PATCH", of, { name: "Двор" }],
      ["POST", `${of}/background`, form()],
      ["POST", `${of}/pro`],
      ["POST", `${of}/store/purchase`, { item: "tags.unlock" }],
      ["POST", `${of}/store/frame`, { frameKey: null }],
      ["POST", `${of}/stickers/packs`, { name: "Птицы" }],
      ["POST", `${of}/stickers`, form({ packName: "Коты", emoji: "🐈" })],
      ["DELETE", `${of}/stickers/${sticker.id}`],
      ["POST", `${of}/achievements`, { title: "Роза" }],
      ["POST", `${award}/award`, { userId: gleb.id }],
      ["DELETE", `${award}/award/${gleb.id}`],
      ["DELETE", award],

      ["GET", `/roles/${guild.id}`],
      ["POST", `/roles/${guild.id}`, { name: "Сторож", color: "" }],
      ["PATCH", `/roles/${guild.id}/reorder`, { roles: [{ id: role.id, position: 1 }] }],
      ["PATCH", `/roles/${role.id}`, aRole],
      ["POST", `/roles/${role.id}/assign/${glebs}`],
      ["DELETE", `/roles/${role.id}/unassign/${glebs}`],
      ["DELETE", `/roles/${role.id}`],

      ["POST", `/invites/${guild.id}/create`, {}],
      ["GET", `/invites/${guild.id}/list`],
      ["POST", `/invites/${guild.id}/invite-friend`, { friendId: zoya.id }],
      ["DELETE", `/invites/${guild.id}/${inviteId}`],

      ["GET", `/messages/history/${hidden.id}`],
      ["POST", `/messages/attachments/${channel.id}`, form()],
      ["DELETE", `/messages/history/${channel.id}`],
      ["POST", `/channels/${guild.id}/create`, { name: "лес", type: "text" }],
      ["PATCH", `/channels/${guild.id}/reorder`, { items: [{ id: channel.id, position: 1 }] }],
      ["PATCH", `${inChannel}/move`, { categoryId: category.id }],
      ["GET", `${inChannel}/permissions`],
      ["PATCH", `${inChannel}/permissions`, { overrides: [] }],
      ["POST", `/channel-categories/${guild.id}`, { name: "Лес" }],
      [
        "PATCH",
        `/channel-categories/${guild.id}/reorder`,
        { categories: [{ id: category.id, position: 1 }] },
      ],
      ["PATCH", inCategory, { name: "Кофе" }],
      ["GET", `${inCategory}/permissions`],
      ["PATCH", `${inCategory}/permissions`, { overrides: [] }],
      ["DELETE", inCategory],
      ["DELETE", inChannel],

      ["POST", `${of}/members/${glebs}/mute`, { durationMinutes: 5 }],
      ["POST", `${of}/members/${glebs}/unmute`],
      ["POST", `${of}/members/${glebs}/deafen`, { durationMinutes: 5 }],
      ["POST", `${of}/members/${glebs}/undeafen`],
      ["POST", `${of}/members/${glebs}/kick`, {}],
      ["POST", `${of}/members/${dinas}/ban`, {}],
      ["GET", `${of}/members/bans`],
      ["POST", `${of}/members/bans/${dina.id}/unban`],
      ["DELETE", of],

      ["PATCH", inGroup, { name: "Поход" }],
      ["POST", `${inGroup}/participants`, { participantIds: [zoya.id] }],
      ["DELETE", `${inGroup}/participants/${gleb.id}`],
      ["PATCH", `/stickers/${own.id}`, { name: "Пёс" }],
      ["DELETE", `/stickers/${own.id}`],
      ["GET", `/support/tickets/${ticket.id}`],
      ["POST", `/support/tickets/${ticket.id}/messages`, { message: "Это я" }],
      ["PATCH", `/support/tickets/${ticket.id}`, { status: "closed" }],
    ],
    events: [
      ["channel.join", { channelId: hidden.id }],
      ["message.send", { channelId: channel.id, content: "И я" }],
      ["message.send", aPost],
      ["message.send", { channelId: posts.id, content: "Ура", replyToId: postId }],
      ["message.edit", { messageId, content: "Не поливайте" }],
      ["message.pin", { messageId, pinned: true }],
      ["message.delete", { messageId }],
      ["voice.moveMember", { userId: gleb.id, fromChannelId: talks.id, toChannelId: talks.id }],
      ["dm.edit", { messageId: dmId, content: "Никто" }],
      ["dm.delete", { messageId: dmId, scope: "all" }],
      ["dm.clear", { dialogId: group.id, scope: "all" }],
      ["dm.dialog.delete", { dialogId: ended.id }],
    ],
  };
}
