import { randomBytes } from "node:crypto";
import type {
  AuthUser,
  Id,
  LastSeenVisibility,
  Path,
  PresenceActivity,
  ProfileEffect,
  Time,
  TwoFactorMode,
  UserMood,
  UserStatus,
  UserSummary,
} from "../../src/core/records";
import type { Service } from "../kernel/service";
import { DAY_MS, HOUR_MS, isoNow, isoTime, MOSCOW_MS } from "../kernel/time";
import { defineTable, pick } from "../kernel/world";
import { experienceOf } from "./experience";
import { hasPremium, hasPro } from "./tiers";

/** An account; what others may see of it is made by `summaryOf`. */
export interface User {
  id: Id;
  username: string;
  email: string;
  emailVerifiedAt: Time | null;
  passwordHash: string;
  createdAt: Time;
  staff: boolean;
  avatar: Path | null;
  cover: Path | null;
  status: UserStatus;
  lastSeenAt: Time | null;
  lastSeenVisibility: LastSeenVisibility;
  mood: UserMood | null;
  activeProfileEffect: ProfileEffect | null;
  ownedEffects: ProfileEffect[];
  showProTag: boolean;
  preferredTag: string | null;
  preferredTagColor: string | null;
  isPartner: boolean;
  subscriptionPremium: boolean;
  subscriptionPremiumUntil: Time | null;
  subscriptionPro: boolean;
  subscriptionProUntil: Time | null;
  walletBalance: number;
  coinsBalance: number;
  experiencePoints: number;
  achievements: { key: string; awardedAt: Time }[];
  twoFactorMode: TwoFactorMode;
  /** Null while two-factor sign-in is off. */
  twoFactorSecret: string | null;
  /** Offered, not yet confirmed by a code. */
  twoFactorPending: string | null;
  /** The time of the last code that was taken: it and all before it are spent. */
  twoFactorStep?: number;
  referralCode: string;
  referredBy: Id | null;
  block: { reason: string | null; until: Time | null } | null;
  activity: PresenceActivity | null;
  /** Where the account was signed in from; elsewhere the mode "ip_change" asks for a code. */
  knownAddresses: string[];
  lastSignIn: { ipAddress: string; userAgent: string } | null;
  /** When the user was last told that PRO of his guilds has run out. */
  remindedOfPro?: number;
}

export const users = defineTable<User>("users");

/** Opens an account; what is not given starts as for everybody. */
export function addUser(
  service: Service,
  given: Pick<User, "username" | "email" | "passwordHash"> & Partial<User>,
): User {
  return users(service).insert({
    emailVerifiedAt: null,
    createdAt: isoNow(service),
    staff: false,
    avatar: null,
    cover: null,
    status: "online",
    lastSeenAt: null,
    lastSeenVisibility: "datetime",
    mood: null,
    activeProfileEffect: null,
    ownedEffects: [],
    showProTag: true,
    preferredTag: null,
    preferredTagColor: null,
    isPartner: false,
    subscriptionPremium: false,
    subscriptionPremiumUntil: null,
    subscriptionPro: false,
    subscriptionProUntil: null,
    walletBalance: 0,
    coinsBalance: 0,
    experiencePoints: 0,
    achievements: [],
    twoFactorMode: "always",
    twoFactorSecret: null,
    twoFactorPending: null,
    referralCode: randomBytes(4).toString("hex").toUpperCase(),
    referredBy: null,
    block: null,
    activity: null,
    knownAddresses: [],
    lastSignIn: null,
    ...given,
  });
}

/** Before this was looked at, several could bear what reads as one name: then the one written exactly so is meant. */
export function userByName(service: Service, username: string): User | undefined {
  const bearers = usersNamed(service, username);
  return bearers.find((user) => user.username === username.trim()) ?? bearers[0];
}

export function usersNamed(service: Service, username: string): User[] {
  const name = readName(username);
  return users(service).filter((user) => readName(user.username) === name);
}

/**
 * A name as people read it. Signs that nobody sees, ways to write one letter, blanks of any width and the case of
 * letters don't make it another one; another alphabet does.
 */
export function readName(name: string): string {
  return name
    .normalize("NFC")
    .replace(/[\p{Default_Ignorable_Code_Point}\u2800]/gu, "")
    .replace(/\s+/gu, " ")
    .replace(/\p{Cc}/gu, "")
    .trim()
    .toLowerCase();
}

export function userByEmail(service: Service, email: string): User | undefined {
  // Once for all: it may have a million letters.
  const address = email.trim().toLowerCase();
  return users(service).find((user) => user.email === address);
}

export function isStaff(user: User): boolean {
  return user.staff;
}

export function staffIds(service: Service): Id[] {
  return users(service)
    .filter(isStaff)
    .map((user) => user.id);
}

/** For records that outlive their author's account. */
export function summaryById(service: Service, id: Id): UserSummary {
  const user = users(service).get(id);
  if (user) return summaryOf(service, user);
  return { id, username: "Удалённый пользователь", status: "offline" };
}

/** Written out, because a large guild asks for thousands of them at once. */
export function summaryOf(service: Service, user: User): UserSummary {
  const { lastSeenAt, lastSeenVisibility } = user;
  return {
    id: user.id,
    username: user.username,
    avatar: user.avatar,
    cover: user.cover,
    status: user.status,
    mood: user.mood,
    isPartner: user.isPartner,
    activeProfileEffect: user.activeProfileEffect,
    showProTag: user.showProTag,
    preferredTag: user.preferredTag,
    preferredTagColor: user.preferredTagColor,
    subscriptionPremium: hasPremium(service, user),
    subscriptionPremiumUntil: user.subscriptionPremiumUntil,
    subscriptionPro: hasPro(service, user),
    subscriptionProUntil: user.subscriptionProUntil,
    lastSeenVisibility,
    lastSeenAt: lastSeenAt && shownTime[lastSeenVisibility](service, lastSeenAt),
  };
}

/** What the user alone may see. */
export function authUserOf(service: Service, user: User): AuthUser {
  return {
    ...summaryOf(service, user),
    ...experienceOf(user.experiencePoints),
    ...pick(user, "email", "emailVerifiedAt", "walletBalance", "coinsBalance", "twoFactorMode"),
    twoFactorEnabled: user.twoFactorSecret !== null,
  };
}

/** Days; clients tell these spans apart in words, and learn no more of a visit than its span. */
const SPANS = [
  { within: 7, told: 3 },
  { within: 30, told: 14 },
  { within: 365, told: 100 },
  { within: Infinity, told: 500 },
];

/** Nobody learns more of a visit than the user shows, whatever program he reads it with. */
const shownTime: Record<LastSeenVisibility, (service: Service, lastSeenAt: Time) => Time> = {
  datetime: (_, lastSeenAt) => lastSeenAt,
  date: (_, lastSeenAt) => isoTime(noonOfDay(Date.parse(lastSeenAt))),
  hidden: roughly,
};

function roughly(service: Service, lastSeenAt: Time): Time {
  const days = (service.now() - Date.parse(lastSeenAt)) / DAY_MS;
  const { told } = SPANS.find(({ within }) => days < within)!;
  return isoTime(startOfDay(service.now()) - told * DAY_MS);
}

/** In Moscow: there is hardly a place where clients take it for another day. */
function noonOfDay(time: number): number {
  return startOfDay(time + MOSCOW_MS) - MOSCOW_MS + 12 * HOUR_MS;
}

function startOfDay(time: number): number {
  return Math.floor(time / DAY_MS) * DAY_MS;
}
