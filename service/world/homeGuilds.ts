/*
 * Founds the two guilds whose channels the conversations take place in. Each function creates the
 * guild for its owner, adds channels and members, and returns the row, in which buildFirstWorld
 * later looks for channels by name. The names of guilds and channels must therefore agree with the
 * keys of CONVERSATIONS. Everybody mentioned has to be settled beforehand, because the lookup
 * throws for a name it does not know.
 */
import { createAchievement, award } from "../guilds/achievements";
import { createCategory } from "../guilds/categories";
import { createChannel } from "../guilds/channels";
import { createGuild } from "../guilds/founding";
import { createInvite } from "../guilds/invites";
import { addMember } from "../guilds/members";
import { everyoneOf } from "../guilds/permissions";
import { createRole, giveRole } from "../guilds/roles";
import { bans, type GuildRow } from "../guilds/rows";
import type { Service } from "../kernel/service";
import { storePicture } from "../kernel/uploads";
import { addPack, addSticker, ofGuild } from "../stickers/packs";
import type { People } from "./people";
import { draw } from "./pictures";

/** Anna's guild, with something of everything that a guild can have. */
export async function foundNight(service: Service, people: People): Promise<GuildRow> {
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
  // Kept in a variable because its overrides can be set only when the moderator role exists.
  // Unlike the channels above, it belongs to no category.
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
  // The positions are set on the rows once both roles exist, so they do not depend on which role
  // was created first: the moderator gets 2, the pioneer 1.
  moderator.position = 2;
  pioneer.position = 1;
  // The first entry takes the view from everyone, the second gives it back to moderators. Of the
  // people who join below, only Вера gets that role. Both entries need the ids of existing roles.
  hidden.overrides = [
    { roleId: everyoneOf(service, guild).id, allow: [], deny: ["channel.view"] },
    { roleId: moderator.id, allow: ["channel.view"], deny: [] },
  ];

  // Returns what addMember returns, so that joining and giving a role fit in one expression. Анна
  // is missing from the calls because she is the owner passed to createGuild.
  const join = (name: string) => addMember(service, guild, people(name).id);
  giveRole(service, join("Вера"), moderator);
  for (const name of ["Борис", "Глеб"]) giveRole(service, join(name), pioneer);
  for (const name of ["Дина", "Егор"]) join(name);
  for (const name of ["Анна", "Борис"]) {
    // Changes the user objects that the lookup hands out. Tag and colour are copied as they are
    // now, so a later change to the guild's tag would not reach these two.
    Object.assign(people(name), { preferredTag: guild.tag, preferredTagColor: guild.tagColor });
  }
  createInvite(service, guild, { code: "polunochniki" });

  const raid = createAchievement(service, guild, {
    title: "Первый рейд",
    description: "Дойти до башни и вернуться.",
    icon: "🏆",
    color: "#f2a65a",
  });
  // Runs after the joining, so both receivers are already members of the guild.
  for (const name of ["Борис", "Вера"]) award(service, guild, raid, people(name).id);
  const pack = addPack(service, ofGuild(guild.id), "Клубные");
  const path = await storePicture(
    service,
    draw({ shape: "ring", colours: ["#d95f8c", "#f4b266"] }),
  );
  addSticker(service, pack, { path, name: "По местам", emoji: "🎯" });
  const reason = "Реклама в личных сообщениях.";
  // The ban is inserted as a plain row. Призы never joins this guild, so there is no membership to
  // end first, and `until: null` sets no end date.
  bans(service).insert({ guildId: guild.id, userId: people("Призы").id, reason, until: null });
  return guild;
}

/** Vera's guild, as plain as most. */
export async function foundTea(service: Service, people: People): Promise<GuildRow> {
  // Leaves out isPublic, tags, PRO and the rest, so that one of the two guilds shows what
  // createGuild makes of a name, a description and a picture.
  const guild = createGuild(service, people("Вера"), {
    name: "Чай и код",
    description: "Маленькая команда и большой чайник.",
    image: await storePicture(service, draw({ shape: "cup", colours: ["#2f5d50", "#a9c48a"] })),
  });
  // Renamed while unpacking, so that the channels below can take `categoryId` in shorthand.
  const { id: categoryId } = createCategory(service, guild, "Мастерская");
  for (const name of ["ревью", "идеи"]) {
    createChannel(service, guild, { name, type: "text", categoryId });
  }
  createChannel(service, guild, { name: "Созвон", type: "voice", categoryId });
  // Борис is left out because buildFirstWorld invites him here afterwards, and that invitation has
  // to stay open.
  for (const name of ["Анна", "Глеб"]) addMember(service, guild, people(name).id);
  return guild;
}
