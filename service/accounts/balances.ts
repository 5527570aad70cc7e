/*
 * Changes the Coins, roubles and experience of a user and tells that user's clients the new state.
 * Each change is made on the record first, so the event carries the balance after it. Experience
 * leads back into Coins, since levels reached are paid through changeCoins.
 */
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { experienceOf, levelOf, rewardOfLevel, TOP_POINTS } from "./experience";
import type { User } from "./users";

/** Gives Coins, or takes them when `amount` is below 0; refuses when there are too few. */
export function changeCoins(service: Service, user: User, amount: number, reason: string): void {
  // Refuses before anything is changed or sent; a balance of exactly 0 is allowed.
  if (user.coinsBalance + amount < 0) throw refuse.conflict("Недостаточно Coins.");
  user.coinsBalance += amount;
  service.gateway.toUser(user.id, "coins.updated", {
    userId: user.id,
    balance: user.coinsBalance,
    amount,
    reason,
  });
}

/** The same in roubles. */
export function changeWallet(service: Service, user: User, amount: number): void {
  if (user.walletBalance + amount < 0) throw refuse.conflict("Недостаточно средств на балансе.");
  user.walletBalance += amount;
  service.gateway.toUser(user.id, "wallet.updated", {
    userId: user.id,
    balance: user.walletBalance,
    amount,
  });
}

/** Every level that the points open brings its Coins. */
export function addExperience(service: Service, user: User, points: number): void {
  const before = levelOf(user.experiencePoints);
  user.experiencePoints = Math.min(TOP_POINTS, user.experiencePoints + points);
  const reached = levelOf(user.experiencePoints);
  service.gateway.toUser(user.id, "user.xp.updated", {
    userId: user.id,
    ...experienceOf(user.experiencePoints),
  });
  let coins = 0;
  // From 8500 to 10200 points is level 9 to 11, so levels 10 and 11 pay 100 + 10 = 110.
  for (let level = before + 1; level <= reached; level++) coins += rewardOfLevel(level);
  if (coins > 0) changeCoins(service, user, coins, "progression-reward");
}
