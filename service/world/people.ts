/*
 * Adds the people of the demo world as users and returns a lookup from first name to user, which
 * the other builders share. Those in PEOPLE get drawn pictures and are registered as demo
 * accounts; the neighbours get little more than a name, an address and a time when they were last
 * seen. The lookup throws for an unknown name, so a misspelt one stops the building instead of
 * leaving a gap in the world.
 */
import { newSecret } from "../accounts/oneTimeCodes";
import { addUser, type User } from "../accounts/users";
import type { Service } from "../kernel/service";
import { HOUR_MS, isoNow, isoTime } from "../kernel/time";
import { storePicture } from "../kernel/uploads";
import { addDemoAccount } from "./demoAccounts";
import { draw, type Drawing } from "./pictures";

/**
 * Any field of a user may be given, but name, address and picture must be. `cover` is left out of
 * User and declared anew because here it holds two colours, while the user gets the path of a
 * stored picture.
 */
interface Person extends Omit<Partial<User>, "cover"> {
  username: string;
  email: string;
  picture: Drawing;
  cover?: Drawing["colours"];
}

/** By the first name, as the conversations call them. */
const PEOPLE: Record<string, Person> = {
  Анна: {
    username: "Анна Соколова",
    email: "anna@velmora.test",
    staff: true,
    picture: { shape: "moon", colours: ["#5b4bdb", "#e07ac2"] },
    cover: ["#2b2350", "#c2587a"],
    subscriptionPro: true,
    coinsBalance: 1200,
    walletBalance: 2500,
    experiencePoints: 14_350,
    mood: { id: "win", emoji: "🏆", label: "Настроен побеждать" },
  },
  Борис: {
    username: "Борис Климов",
    email: "boris@velmora.test",
    picture: { shape: "hills", colours: ["#2f6f8f", "#f2a65a"] },
    subscriptionPremium: true,
    coinsBalance: 640,
    walletBalance: 1500,
    experiencePoints: 6_820,
  },
  Вера: {
    username: "Вера Лисицына",
    email: "vera@velmora.test",
    picture: { shape: "cup", colours: ["#8a5a44", "#e0b07a"] },
    coinsBalance: 310,
    experiencePoints: 9_100,
    lastSeenVisibility: "date",
  },
  Глеб: {
    username: "Глеб Орлов",
    email: "gleb@velmora.test",
    picture: { shape: "ring", colours: ["#1f9e8a", "#2b4a8b"] },
    coinsBalance: 95,
    experiencePoints: 3_400,
    twoFactorSecret: newSecret(),
  },
  Дина: {
    username: "Дина Ахметова",
    email: "dina@velmora.test",
    picture: { shape: "drops", colours: ["#d95f8c", "#f4b266"] },
    coinsBalance: 40,
    experiencePoints: 700,
    lastSeenVisibility: "hidden",
  },
  Егор: {
    username: "Егор Шубин",
    email: "egor@velmora.test",
    picture: { shape: "eclipse", colours: ["#333a73", "#a64b8f"] },
    block: { reason: "Рассылка рекламы.", until: null },
  },
};

/** They fill the public guilds; nobody signs in as them. */
const NEIGHBOURS: Record<string, string> = {
  Женя: "Женя Романова",
  Захар: "Захар Белов",
  Инна: "Инна Костина",
  Кира: "Кира Мороз",
  Лев: "Лев Панин",
  Майя: "Майя Ветрова",
  Никита: "Никита Дроздов",
  Оля: "Оля Снегова",
  Призы: "Призы каждому",
};

export type People = (name: string) => User;

export async function settlePeople(service: Service): Promise<People> {
  const settled = new Map<string, User>();
  // picture and cover are taken out because `...person` is spread last below and would otherwise
  // put the colours in place of the stored cover.
  for (const [name, { picture, cover, ...person }] of Object.entries(PEOPLE)) {
    const banner = cover && draw({ shape: "sea", colours: cover, width: 720, height: 240 });
    // Last seen is reckoned from the real clock, as the service given here runs a week behind. The
    // map grows with each person, so Анна was seen 1 hour ago, Борис 2 and Егор 6.
    const user = addUser(service, {
      passwordHash: "",
      emailVerifiedAt: isoNow(service),
      lastSeenAt: isoTime(Date.now() - (settled.size + 1) * HOUR_MS),
      avatar: await storePicture(service, draw(picture)),
      cover: banner ? await storePicture(service, banner) : null,
      ...person,
    });
    // Accounts are added in the order of PEOPLE, and the test expects a staff member first, so
    // Анна has to stay at the top.
    addDemoAccount(service, user.id);
    settled.set(name, user);
  }
  // The outer entries() adds a place counted from 0. Женя becomes neighbour-1, seen 5 hours ago,
  // and Призы neighbour-9, seen 45 hours ago; a name inserted in between shifts the addresses of
  // those after it.
  for (const [place, [name, username]] of Object.entries(NEIGHBOURS).entries()) {
    const email = `neighbour-${place + 1}@velmora.test`;
    const lastSeenAt = isoTime(Date.now() - (place + 1) * 5 * HOUR_MS);
    settled.set(name, addUser(service, { username, email, passwordHash: "", lastSeenAt }));
  }
  // The closure keeps the map, so the same name gives the same object each time. talk relies on
  // this when it collects speakers in a set.
  return (name) => {
    const user = settled.get(name);
    if (!user) throw new Error(`Nobody is called ${name}`);
    return user;
  };
}
