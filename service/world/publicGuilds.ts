/*
 * Makes public guilds out of a table, with owners, members, pictures and, where the table says so,
 * an invitation or a PRO that has ended. foundPublicGuilds takes out the fields that are
 * instructions for itself and passes the others on to createGuild unchanged. Members and
 * invitations come after that, because they need the finished row. The service it gets must run
 * more than a day behind the present, or the PRO would still be valid.
 */
import { createGuild } from "../guilds/founding";
import { inviteUser } from "../guilds/invites";
import { addMember } from "../guilds/members";
import type { GuildRow } from "../guilds/rows";
import type { Service } from "../kernel/service";
import { DAY_MS, isoTime } from "../kernel/time";
import { storePicture } from "../kernel/uploads";
import type { People } from "./people";
import { draw, type Drawing } from "./pictures";

/**
 * An entry may set any column of a guild, such as coinsBalance or isOfficial, without further
 * code. The name is declared again because Partial would make it optional.
 */
interface PublicGuild extends Partial<GuildRow> {
  name: string;
  /** By first names; the first of them is the owner. */
  people: string;
  /**
   * Drawn as the guild's image; its colours also serve for the banner.
   */
  picture: Drawing;
  hasBanner?: boolean;
  /** Somebody whom the owner has asked in. */
  invited?: string;
  /** PRO has run out since, of which the owner is reminded. */
  hadPro?: boolean;
}

/** What the directory has to offer; Anna and Boris are in none of them. */
const PUBLIC_GUILDS: PublicGuild[] = [
  {
    name: "Скетч за час",
    description: "Одна тема, один час, никаких правок.",
    publicCategory: "creative",
    people: "Глеб Женя Кира Майя Оля Инна",
    picture: { shape: "drops", colours: ["#8f5bd0", "#f08a6b"] },
    hasBanner: true,
    invited: "Анна",
    coinsBalance: 120,
  },
  {
    name: "Виниловый вечер",
    description: "Слушаем пластинки от первой до последней дорожки.",
    publicCategory: "music",
    people: "Дина Глеб Лев Никита",
    picture: { shape: "eclipse", colours: ["#2b2350", "#d95f8c"] },
    hasBanner: true,
    hadPro: true,
    coinsBalance: 40,
  },
  {
    name: "Клуб Velmora",
    description: "Новости приложения и помощь новичкам.",
    publicCategory: "community",
    isOfficial: true,
    people: "Захар Женя Инна Кира Лев Майя Никита Оля Вера",
    picture: { shape: "ring", colours: ["#3b5bdb", "#22b8cf"] },
    hasBanner: true,
    coinsBalance: 900,
  },
  {
    name: "Открытый код",
    description: "Разбираем чужие исправления и учимся на своих ошибках.",
    publicCategory: "tech",
    people: "Захар Вера Лев Никита Инна",
    picture: { shape: "cup", colours: ["#1f3b4d", "#3fb58f"] },
  },
  {
    name: "Немецкий без слёз",
    publicCategory: "education",
    people: "Инна Оля Кира",
    picture: { shape: "hills", colours: ["#b5714b", "#f0c27b"] },
    coinsBalance: 15,
  },
  {
    name: "Настолки по средам",
    description: "Кубики, карты и очень серьёзные переговоры.",
    publicCategory: "games",
    people: "Никита Лев Женя Оля",
    picture: { shape: "moon", colours: ["#3f8f7a", "#cfe08a"] },
    coinsBalance: 60,
  },
  {
    name: "Титры до конца",
    description: "Кино по пятницам, споры до понедельника.",
    publicCategory: "entertainment",
    people: "Майя Женя",
    picture: { shape: "sea", colours: ["#333a73", "#a64b8f"] },
  },
];

export async function foundPublicGuilds(service: Service, people: People): Promise<void> {
  // Whatever is not named here ends up in `given` and so in the guild row. A new field that is
  // only an instruction has to be taken out in this line too.
  for (const { people: names, picture, hasBanner, invited, hadPro, ...given } of PUBLIC_GUILDS) {
    // "Майя Женя" makes Майя the owner and leaves Женя as the only other member. The lookup throws
    // for a name that is not settled.
    const [owner, ...others] = names.split(" ").map(people);
    // The shape stands after the spread so that it replaces that of the picture: banners are seas
    // in the guild's own colours.
    const banner = hasBanner && draw({ ...picture, shape: "sea", width: 720, height: 240 });
    // With the clock seven days back, one more day puts the end of PRO six days before the
    // present. isPublic and pro follow `given`, so an entry of the table cannot override them.
    const guild = createGuild(service, owner!, {
      ...given,
      isPublic: true,
      pro: hadPro ? { until: isoTime(service.now() + DAY_MS) } : null,
      image: await storePicture(service, draw(picture)),
      banner: banner ? await storePicture(service, banner) : null,
    });
    // The owner is not among these, having been passed to createGuild.
    for (const { id } of others) addMember(service, guild, id);
    // The invitation comes from the owner and nobody answers it: Глеб asks Анна, who finds it
    // pending.
    if (invited) inviteUser(service, guild, owner!.id, people(invited).id);
  }
}
