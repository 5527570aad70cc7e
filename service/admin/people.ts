/*
 * Gives staff a view of accounts and the means to change them: subscriptions, coins, achievements
 * and blocks. Each change finds the user by the id in the path, alters that user and answers with
 * the fields concerned. Blocking does more than store a value: it tells the user's clients and
 * then cuts them off. Whether somebody counts as blocked is asked of blockRefusal, both when a
 * block is set and when it is shown.
 */
import { z } from "zod";
import type { AdminUser } from "../../src/core/records";
import { changeCoins } from "../accounts/balances";
import { friendIds } from "../accounts/friends";
import { awardAchievement, progressionOf } from "../accounts/progression";
import { blockRefusal } from "../accounts/sessions";
import { isStaff, summaryById, summaryOf, users, type User } from "../accounts/users";
import { guildsOf } from "../guilds/rows";
import type { Api, Call } from "../kernel/api";
import { anAmountOfCoins, aText } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { inMinutes } from "../kernel/time";
import { pick } from "../kernel/world";
import { MOST_FOUND, searched } from "./search";

/**
 * A tier that is left out of the request stays as it was.
 */
const tiers = {
  subscriptionPremium: z.boolean().optional(),
  subscriptionPro: z.boolean().optional(),
  isPartner: z.boolean().optional(),
};
/**
 * Adding is the one mode accepted; another value fails the check instead of being taken for an
 * addition.
 */
const gift = { amount: anAmountOfCoins, mode: z.literal("add") };
const verdict = {
  blocked: z.boolean(),
  permanent: z.boolean().optional(),
  durationHours: z
    .int("Укажите срок целым числом часов.")
    .positive("Срок должен быть больше нуля.")
    .max(1_000_000, "Срок слишком длинный.")
    .optional(),
  reason: aText(500).nullish(),
};

/** What staff know of accounts, and what they do to them. */
export const accountAdministration = {
  endpoints({ signedIn, staff }: Api): void {
    // Open to anyone signed in, so that a client can ask without being refused and simply hear
    // false.
    signedIn.get("/admin/status", ({ user }) => ({ isAdmin: isStaff(user) }));
    staff.get("/admin/stats", ({ service }) => ({
      totalUsers: users(service).all().length,
      onlineUsers: service.gateway.connectedUserIds().size,
    }));
    staff.get("/admin/users", (call) =>
      users(call.service)
        .filter(({ username, email }) => [username, email].some(searched(call)))
        .slice(0, MOST_FOUND)
        .map((user) => adminRecord(call.service, user)),
    );

    staff.patch("/admin/users/:id/subscription", tiers, (call) => {
      const user = userOf(call);
      Object.assign(user, call.body);
      // A tier set by hand, on or off, loses its end date. Sending just subscriptionPro clears the
      // date of pro and leaves that of premium alone.
      if (call.body.subscriptionPremium !== undefined) user.subscriptionPremiumUntil = null;
      if (call.body.subscriptionPro !== undefined) user.subscriptionProUntil = null;
      // Taken after the change, so the answer shows the tiers as the user's summary now gives
      // them.
      const tiersNow = summaryOf(call.service, user);
      return pick(tiersNow, "subscriptionPremium", "subscriptionPro", "isPartner");
    });
    staff.patch("/admin/users/:id/coins", gift, (call) => {
      const user = userOf(call);
      changeCoins(call.service, user, call.body.amount, "admin");
      return pick(user, "coinsBalance", "experiencePoints");
    });
    staff.patch("/admin/users/:id/achievements/:key", (call) => {
      const user = userOf(call);
      awardAchievement(call.service, user, call.text("key"));
      return { progression: progressionOf(user) };
    });
    staff.patch("/admin/users/:id/block", verdict, (call) => {
      const user = userOf(call);
      // Compares the objects and not their ids, which relies on call.user being the very row that
      // the table returns.
      if (user === call.user) throw refuse.input("Нельзя заблокировать самого себя.");
      changeBlock(call.service, user, call.body);
      return blockFields(call.service, user);
    });
  },
};

function userOf({ service, id }: Call<unknown>): User {
  return found(users(service).get(id("id")));
}

/**
 * Sets or lifts a block. Without a duration a block has no end, and so it is with permanent, even
 * if a duration is given too.
 */
function changeBlock(
  service: Service,
  user: User,
  { blocked, permanent, durationHours, reason }: z.infer<z.ZodObject<typeof verdict>>,
): void {
  // Lifting just clears the block: no event is sent and no connection is closed.
  if (!blocked) {
    user.block = null;
    return;
  }
  // Null stands for no end. A duration of 24 hours becomes 24 * 60 = 1440 minutes from now.
  const until = permanent || !durationHours ? null : inMinutes(service, durationHours * 60);
  // Two of the staff may block somebody at once: the longer block holds until somebody lifts it.
  const running = blockRefusal(service, user) && user.block;
  // The running block stays if it has no end, or if it ends after the new one. With three days
  // left, a new block of one day changes nothing, while one of seven days or without end replaces
  // it, reason included. Equal ends also let the new one in.
  const isLonger = running && (!running.until || (until && running.until > until));
  if (!isLonger) user.block = { reason: reason || null, until };
  // Has to precede the disconnect, or no connection would be left to carry it. It sends the block
  // now in force, which may be the earlier and longer one.
  service.gateway.toUser(user.id, "user.blocked", user.block);
  service.gateway.disconnect(user.id);
}

/**
 * Holds private details such as email and IP address, so it belongs in staff answers alone. The
 * sign-in fields are undefined for a user without a recorded sign-in.
 */
function adminRecord(service: Service, user: User): AdminUser {
  return {
    ...summaryOf(service, user),
    ...pick(user, "email", "coinsBalance", "experiencePoints"),
    ipAddress: user.lastSignIn?.ipAddress,
    lastLoginUserAgent: user.lastSignIn?.userAgent,
    achievementKeys: user.achievements.map(({ key }) => key),
    guilds: guildsOf(service, user.id).map(({ name }) => ({ name })),
    friends: friendIds(service, user.id).map((id) => summaryById(service, id)),
    ...blockFields(service, user),
  };
}

/**
 * Asks blockRefusal first instead of trusting the stored block by itself. The strict comparison
 * needs null when there is no block: undefined would count as blocked.
 */
function blockFields(
  service: Service,
  user: User,
): Pick<AdminUser, "isBlocked" | "blockedUntil" | "blockedReason"> {
  const block = blockRefusal(service, user) && user.block;
  return {
    isBlocked: block !== null,
    blockedUntil: block?.until ?? null,
    blockedReason: block?.reason ?? null,
  };
}
