/*
 * Answers an owner's request for the PRO reminder and notes in a table of its own when each user
 * was last reminded. The expired guilds are listed on every request, while showReminder is true at
 * most once in 24 hours.
 */
import type { Id, ProExpiryReminder, Time } from "../../src/core/records";
import type { Api } from "../kernel/api";
import type { Service } from "../kernel/service";
import { DAY_MS, isoNow, isoTime } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { isProGuild, RENEWAL_PRICE } from "./pro";
import { guilds } from "./rows";

interface Reminded {
  id: Id;
  userId: Id;
  at: Time;
}
const reminded = defineTable<Reminded>("proReminders");

export function proReminderEndpoints({ signedIn }: Api): void {
  signedIn.get("/guilds/pro-expiry/reminder", ({ service, user }) => remind(service, user.id));
}

/** Owners hear of PRO that has run out once a day. */
function remind(service: Service, userId: Id): ProExpiryReminder {
  const { world } = service;
  const expiredGuilds = guilds(world)
    .filter(
      (guild) => guild.ownerId === userId && guild.pro !== null && !isProGuild(service, guild),
    )
    .map(({ name }) => ({ name }));
  const dayAgo = isoTime(service.now() - DAY_MS);
  // Both times are ISO text, so comparing them as strings compares the moments.
  const isFresh = reminded(world).find((row) => row.userId === userId && row.at > dayAgo);
  const showReminder = expiredGuilds.length > 0 && !isFresh;
  if (showReminder) {
    // The old row goes before the new one comes, which keeps one row per user.
    reminded(world).deleteWhere((row) => row.userId === userId);
    reminded(world).insert({ userId, at: isoNow(service) });
    service.changed();
  }
  return { showReminder, expiredGuilds, renewalCostCoins: RENEWAL_PRICE };
}
