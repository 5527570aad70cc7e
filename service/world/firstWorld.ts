import type { Id, Time } from "../../src/core/records";
import { acceptFriendship, askForFriendship } from "../accounts/friends";
import type { User } from "../accounts/users";
import { recognizedGames } from "../admin/games";
import { openDialog } from "../dialogs/dialogs";
import { sendDm } from "../dialogs/dms";
import { createGroup } from "../dialogs/groups";
import { dialogRoom, type DialogRow } from "../dialogs/rows";
import { memberIds, roomOf } from "../guilds/announce";
import { createCategory } from "../guilds/categories";
import { channelsOf, createChannel } from "../guilds/channels";
import { createGuild } from "../guilds/founding";
import { createInvite, inviteUser } from "../guilds/invites";
import { addMember } from "../guilds/members";
import { messages, postMessage } from "../guilds/messages";
import { everyoneOf } from "../guilds/permissions";
import { createRole, giveRole } from "../guilds/roles";
import type { ChannelRow, GuildRow } from "../guilds/rows";
import type { Service } from "../kernel/service";
import { DAY_MS, HOUR_MS, isoTime } from "../kernel/time";
import { storePicture } from "../kernel/uploads";
import { attach, type AttachmentRow } from "../messages/attachments";
import type { Reaction } from "../messages/reactions";
import { markRead } from "../messages/reads";
import { addPack, addSticker } from "../stickers/packs";
import { CONVERSATIONS, type Room } from "./conversations";
import { linesOf, type Line } from "./lines";
import { settlePeople, type People } from "./people";
import { draw, type Drawing } from "./pictures";

const PHOTOS: Record<string, Drawing["colours"]> = {
  sea: ["#f08a6b", "#4b6cb7"],
  hills: ["#6aa5c9", "#f0c27b"],
  drops: ["#4b6cb7", "#e58fb1"],
};

/** People, guilds and conversations to look around in, made by the functions that users' requests run. */
export async function buildFirstWorld(present: Service): Promise<void> {
  const service = atTime(present, present.now() - 7 * DAY_MS);
  const people = await settlePeople(service);
  befriend(service, people);
  await addStickers(service);
  recognizedGames(service).insert({
    name: "Северный предел",
    exe: "northern-reach.exe",
    active: true,
  });

  const night = await foundNight(service, people);
  const tea = await foundTea(service, people);
  for (const guild of [night, tea]) readNotices(service, guild);
  const groups = ["Анна", "Борис", "Вера", "Глеб"].map((name) => people(name).id);
  const hike = createGroup(atTime(present, present.now() - 4 * DAY_MS), groups, {
    name: "Поход в субботу",
    allowInvitesByParticipants: true,
  });

  for (const room of Object.keys(CONVERSATIONS) as Room[]) {
    const [place = "", name] = room.split(" / ");
    const lines = linesOf(room, present.now());
    if (name) {
      const guild = place === night.name ? night : tea;
      const channel = channelsOf(service, guild).find((one) => one.name === name)!;
      await talk(present, people, roomOf(channel.id), lines, inChannel(channel));
    } else {
      const [one, other] = place.split(" + ");
      const pair = other && openDialog(service, people(one!).id, people(other).id);
      const dialog = pair || hike;
      await talk(present, people, dialogRoom(dialog.id), lines, inDialog(dialog));
    }
  }
  askForFriendship(atTime(present, present.now() - HOUR_MS), people("Дина").id, people("Анна").id);
  inviteUser(atTime(present, present.now() - HOUR_MS), tea, people("Вера").id, people("Борис").id);
}

/** The same service at another time: whatever its functions make is as old as that. */
function atTime(service: Service, time: number): Service {
  return { ...service, now: () => time };
}

function befriend(service: Service, people: People): void {
  const pairs = ["Анна Борис", "Анна Вера", "Анна Глеб", "Борис Вера", "Вера Дина"];
  for (const pair of pairs) {
    const [one, other] = pair.split(" ").map((name) => people(name).id);
    acceptFriendship(service, askForFriendship(service, one!, other!));
  }
}

async function addStickers(service: Service): Promise<void> {
  const pack = addPack(service, { userId: null, guildId: null }, "Ночные");
  const stickers: [Drawing["shape"], string, string, Drawing["colours"]][] = [
    ["moon", "Спокойной ночи", "🌙", ["#3b3a8f", "#8f7be0"]],
    ["cup", "Перерыв", "☕", ["#b5714b", "#efc48d"]],
    ["hills", "В путь", "⛰️", ["#3f8f7a", "#cfe08a"]],
  ];
  for (const [shape, name, emoji, colours] of stickers) {
    const path = await storePicture(service, draw({ shape, colours }));
    addSticker(service, pack, { path, name, emoji });
  }
}

async function foundNight(service: Service, people: People): Promise<GuildRow> {
  const guild = createGuild(service, people("Анна"), {
    name: "Полуночники",
    description: "Кооператив по вечерам, походы по выходным.",
    image: await storePicture(service, draw({ shape: "moon", colours: ["#1d2151", "#6a5ae0"] })),
    banner: await storePicture(
      service,
      draw({ shape: "sea", colours: ["#171a3d", "#7a5ad0"], width: 720, height: 240 }),
    ),
    tag: "НОЧЬ",
    tagColor: "#8f7be0",
    tagsEnabled: true,
    isPublic: true,
    publicCategory: "games",
    pro: { until: null },
    coinsBalance: 350,
    achievementLimit: 5,
  });
  const games = createCategory(service, guild, "Игры");
  const club = createCategory(service, guild, "Клуб");
  createChannel(service, guild, { name: "кооператив", type: "text", categoryId: games.id });
  createChannel(service, guild, { name: "Рейд", type: "voice", categoryId: games.id });
  createChannel(service, guild, { name: "новости", type: "post", categoryId: club.id });
  createChannel(service, guild, { name: "фото", type: "text", categoryId: club.id });
  const hidden = createChannel(service, guild, { name: "модераторы", type: "text" });

  const pioneer = createRole(service, guild, {
    name: "Первопроходец",
    color: "#3fb58f",
    hoist: true,
    mentionable: true,
  });
  const moderator = createRole(service, guild, {
    name: "Модератор",
    color: "#e07ac2",
    hoist: true,
    permissions: ["message.manage", "member.kick", "member.mute", "post.publish"],
  });
  moderator.position = 2;
  pioneer.position = 1;
  hidden.overrides = [
    { roleId: everyoneOf(service, guild).id, allow: [], deny: ["channel.view"] },
    { roleId: moderator.id, allow: ["channel.view"], deny: [] },
  ];

  const join = (name: string) => addMember(service, guild, people(name).id);
  giveRole(service, join("Вера"), moderator);
  for (const name of ["Борис", "Глеб"]) giveRole(service, join(name), pioneer);
  for (const name of ["Дина", "Егор"]) join(name);
  for (const name of ["Анна", "Борис"]) {
    Object.assign(people(name), { preferredTag: guild.tag, preferredTagColor: guild.tagColor });
  }
  createInvite(service, guild, { code: "polunochniki" });
  return guild;
}

async function foundTea(service: Service, people: People): Promise<GuildRow> {
  const guild = createGuild(service, people("Вера"), {
    name: "Чай и код",
    description: "Маленькая команда и большой чайник.",
    image: await storePicture(service, draw({ shape: "cup", colours: ["#2f5d50", "#a9c48a"] })),
  });
  const { id: categoryId } = createCategory(service, guild, "Мастерская");
  for (const name of ["ревью", "идеи"]) {
    createChannel(service, guild, { name, type: "text", categoryId });
  }
  createChannel(service, guild, { name: "Созвон", type: "voice", categoryId });
  for (const name of ["Анна", "Глеб"]) addMember(service, guild, people(name).id);
  return guild;
}

function readNotices(service: Service, guild: GuildRow): void {
  const notices = messages(service).filter((one) => one.channelId === guild.systemChannelId);
  for (const userId of memberIds(service, guild.id)) {
    markRead(service, roomOf(guild.systemChannelId!), userId, notices.at(-1)!.id);
  }
}

/** What a line becomes in a channel and in a dialog alike. */
interface Said {
  content: string;
  replyToId: Id | null;
  pinnedAt: Time | null;
  reactions: Reaction[];
}
type Say = (
  then: Service,
  author: User,
  said: Said,
  line: Line,
  file?: AttachmentRow,
) => { id: Id };

function inChannel(channel: ChannelRow): Say {
  return (then, author, said, { title }, file) =>
    postMessage(then, channel, author.id, { ...said, title, file });
}

function inDialog(dialog: DialogRow): Say {
  return (then, author, said, _line, file) =>
    sendDm(then, dialog, author.id, { ...said, files: file ? [file] : [] });
}

async function talk(
  service: Service,
  people: People,
  room: string,
  lines: Line[],
  say: Say,
): Promise<void> {
  const ids: Id[] = [];
  const speakers = new Set(lines.map((line) => people(line.author)));
  for (const line of lines) {
    const then = atTime(service, line.at);
    const author = people(line.author);
    const said = {
      content: line.text,
      replyToId: line.replyTo === null ? null : ids[line.replyTo]!,
      pinnedAt: line.pinned ? isoTime(line.at) : null,
      reactions: line.reactions.map(({ emoji, by }) => ({
        emoji,
        userIds: by.map((name) => people(name).id),
      })),
    };
    const file = line.picture ? await photo(then, room, author, line.picture) : undefined;
    const { id } = say(then, author, said, line, file);
    ids.push(id);
    // The latest words are still new to the others.
    const isNew = service.now() - line.at < HOUR_MS;
    for (const reader of isNew ? [author] : speakers) markRead(then, room, reader.id, id);
  }
}

function photo(service: Service, room: string, author: User, name: string): Promise<AttachmentRow> {
  const drawing = { shape: name as Drawing["shape"], colours: PHOTOS[name]! };
  return attach(service, room, author.id, draw({ ...drawing, width: 480, height: 320 }));
}
