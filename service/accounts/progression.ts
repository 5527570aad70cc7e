/*
 * Shows users their levels, achievements and the store for profile effects, and lets them buy and
 * wear these. What is on offer stands in constants here; the user's row holds just the points,
 * coins, owned effects and awards. Both store endpoints answer with a new snapshot computed from
 * that row, so no progress is stored twice. Other code hands out achievements through
 * awardAchievement.
 */
import { z } from "zod";
import type { ProfileEffect, ProgressionSnapshot } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { pick } from "../kernel/world";
import { addExperience, changeCoins } from "./balances";
import { experienceOf, POINTS_PER_LEVEL, rewardOfLevel, TOP_LEVEL, TOP_POINTS } from "./experience";
import type { User } from "./users";

/**
 * Buying goes by itemKey, while owning and wearing go by effectKey, which is what the user's row
 * stores.
 */
interface ProfileSet {
  itemKey: string;
  effectKey: ProfileEffect;
  name: string;
  description: string;
  priceCoins: number;
}
/**
 * The entries are sent to clients whole, so a field added here becomes visible to them.
 */
const SETS: ProfileSet[] = [
  {
    itemKey: "effect.midnightOrbit",
    effectKey: "midnightOrbit",
    name: "Полуночная орбита",
    description: "Тёплое сияние вокруг аватара, карточки профиля и имени.",
    priceCoins: 500,
  },
];

/**
 * Users' rows refer to these by key. An award whose key is removed here stays in the row but is no
 * longer shown.
 */
const ACHIEVEMENTS = [
  {
    key: "betaTester",
    title: "Бета-тестер",
    description: "Помогал проверять Velmora до выхода.",
    xpReward: 1000,
    accent: "linear-gradient(135deg, #7c5cff, #3ec6ff)",
  },
];

export const progression = {
  endpoints({ signedIn }: Api): void {
    signedIn.get("/users/me/progression", ({ user }) => progressionOf(user));
    signedIn.post("/users/me/store/purchase", { itemKey: z.string() }, (call) => {
      const { service, user, body } = call;
      const set = found(SETS.find((one) => one.itemKey === body.itemKey));
      if (user.ownedEffects.includes(set.effectKey)) throw refuse.conflict("Набор уже куплен.");
      // Paying comes before handing over: if this throws, the effect isn't added. Nothing is
      // awaited since the check above, so two purchases at once can't both pass it.
      changeCoins(service, user, -set.priceCoins, "profile-store");
      user.ownedEffects.push(set.effectKey);
      return { progression: progressionOf(user) };
    });
    const choice = { effectKey: z.string().nullable() };
    signedIn.patch("/users/me/store/effect", choice, ({ user, body }) => {
      // Searched among the owned effects, so one that exists but wasn't bought is refused just
      // like an unknown one. Null takes the effect off.
      const wanted = user.ownedEffects.find((effect) => effect === body.effectKey);
      user.activeProfileEffect = body.effectKey === null ? null : found(wanted);
      return { progression: progressionOf(user) };
    });
  },
};

/** Does nothing for who holds it already. */
export function awardAchievement(service: Service, user: User, key: string): void {
  // An unknown key throws before anything is recorded.
  const { title, xpReward } = found(ACHIEVEMENTS.find((one) => one.key === key));
  if (user.achievements.some((one) => one.key === key)) return;
  user.achievements.push({ key, awardedAt: isoNow(service) });
  service.gateway.toUser(user.id, "user.achievement.awarded", {
    userId: user.id,
    scope: "app",
    achievement: { key, title, icon: "🏆" },
  });
  // Reached once for each user and key, since the award recorded above makes later calls return
  // early.
  addExperience(service, user, xpReward);
}

/**
 * Reads the row and changes nothing. The track progress is the share of TOP_POINTS, so half of
 * these points give 0.5.
 */
export function progressionOf(user: User): ProgressionSnapshot {
  const { experiencePoints, coinsBalance, ownedEffects, activeProfileEffect } = user;
  const experience = experienceOf(experiencePoints);
  return {
    summary: {
      ...pick(experience, "experiencePoints", "experienceLevel"),
      ...pick(experience, "experienceRequiredForNextLevel", "experienceToNextLevel"),
      experienceTrackProgress: experiencePoints / TOP_POINTS,
      coinsBalance,
    },
    levels: Array.from({ length: TOP_LEVEL }, (_, index) => index + 1).map((level) => {
      // Level 1 starts at 0 points and level 3 at twice POINTS_PER_LEVEL; reaching the threshold
      // exactly unlocks the level.
      const thresholdXp = (level - 1) * POINTS_PER_LEVEL;
      // A level without coins is labelled as the start of the track.
      const coins = rewardOfLevel(level);
      return {
        level,
        thresholdXp,
        unlocked: experiencePoints >= thresholdXp,
        current: level === experience.experienceLevel,
        rewardLabel: coins ? `+${coins} Coins` : "Старт",
        rewardDescription: coins ? `${coins} Coins на счёт аккаунта` : "Начало пути",
      };
    }),
    store: {
      items: SETS.map((set) => ({
        ...set,
        owned: ownedEffects.includes(set.effectKey),
        active: activeProfileEffect === set.effectKey,
      })),
    },
    achievements: ACHIEVEMENTS.map((achievement) => {
      // Without an award awardedAt is undefined, and JSON leaves it out.
      const award = user.achievements.find((one) => one.key === achievement.key);
      return { ...achievement, unlocked: award !== undefined, awardedAt: award?.awardedAt };
    }),
  };
}
