import type {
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
import { defineTable } from "../kernel/world";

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
  referralCode: string;
  referredBy: Id | null;
  block: { reason: string | null; until: Time | null } | null;
  activity: PresenceActivity | null;
}

export const users = defineTable<User>("users");

export function isStaff(user: User): boolean {
  return user.staff;
}

export function summaryOf(user: User): UserSummary {
  const {
    id,
    username,
    avatar,
    cover,
    status,
    lastSeenAt,
    lastSeenVisibility,
    mood,
    activeProfileEffect,
    showProTag,
    preferredTag,
    preferredTagColor,
    isPartner,
    subscriptionPremium,
    subscriptionPremiumUntil,
    subscriptionPro,
    subscriptionProUntil,
  } = user;
  return {
    id,
    username,
    avatar,
    cover,
    status,
    lastSeenAt: lastSeenVisibility === "hidden" ? null : lastSeenAt,
    lastSeenVisibility,
    mood,
    activeProfileEffect,
    showProTag,
    preferredTag,
    preferredTagColor,
    isPartner,
    subscriptionPremium,
    subscriptionPremiumUntil,
    subscriptionPro,
    subscriptionProUntil,
  };
}
