/*
 * Works out whether a guild has PRO, extends it, and reminds owners when it has run out.
 * Everything rests on the guild's pro field: null before the first PRO, an end of null for PRO
 * without limit, else the time it ends. Nothing is written when PRO ends, so its state is worked
 * out against the clock on each request.
 */
import type { Guild, ProExpiryReminder } from "../../src/core/records";
import { changeCoins } from "../accounts/balances";
import { hasPro } from "../accounts/tiers";
import type { User } from "../accounts/users";
import type { Api } from "../kernel/api";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { DAY_MS, isoTime, isOver } from "../kernel/time";
import { guilds, type GuildRow } from "./rows";

const DURATION_MS = 30 * DAY_MS;
const FIRST_PRICE = 5000;
const RENEWAL_PRICE = 4500;

export function isProGuild(service: Service, { pro }: GuildRow): boolean {
  return pro !== null && !isOver(service, pro.until);
}

export function proFields(service: Service, guild: GuildRow): Partial<Guild> {
  const until = guild.pro?.until ?? null;
  const left = until === null ? 0 : Date.parse(until) - service.now();
  // Rounded up, so PRO just bought shows 30 days and the last hours show 1. Null stands both for
  // no PRO yet and for PRO without end; isPro and proHasHistory tell them apart.
  return {
    isPro: isProGuild(service, guild),
    proHasHistory: guild.pro !== null,
    proExpiresAt: until,
    proRemainingDays: until === null ? null : Math.max(0, Math.ceil(left / DAY_MS)),
  };
}

/** Free while the owner's account has PRO, for as long as that runs; else for Coins, by the month. */
export function extendPro(
  service: Service,
  guild: GuildRow,
  owner: User,
): { proActionMode: "account" | "coins"; proActionCost: number } {
  const now = service.now();
  if (guild.pro?.until === null) throw refuse.conflict("PRO сервера не ограничен по времени.");
  if (hasPro(service, owner)) {
    const { subscriptionProUntil: until } = owner;
    // ISO times sort as text, so the later end wins and a longer guild PRO isn't cut short. A null
    // end of the account passes on as null.
    guild.pro = { until: until && [until, guild.pro?.until ?? ""].toSorted().at(-1)! };
    return { proActionMode: "account", proActionCost: 0 };
  }
  const price = guild.pro ? RENEWAL_PRICE : FIRST_PRICE;
  // Comes before the new end is set: a refusal for want of Coins leaves PRO as it was.
  changeCoins(service, owner, -price, "guild-pro");
  // Time still left is kept: a second month bought at once gives 60 days. With no PRO yet, the
  // parse gives NaN, which becomes 0, so now counts.
  const from = Math.max(now, Date.parse(guild.pro?.until ?? "") || 0);
  guild.pro = { until: isoTime(from + DURATION_MS) };
  return { proActionMode: "coins", proActionCost: price };
}

export function proReminderEndpoints({ signedIn }: Api): void {
  signedIn.get("/guilds/pro-expiry/reminder", ({ service, user }) => remind(service, user));
}

/** Owners hear of PRO that has run out once a day. */
function remind(service: Service, user: User): ProExpiryReminder {
  const expiredGuilds = guilds(service)
    .filter(
      (guild) => guild.ownerId === user.id && guild.pro !== null && !isProGuild(service, guild),
    )
    .map(({ name }) => ({ name }));
  const showReminder =
    expiredGuilds.length > 0 && (user.remindedOfPro ?? 0) <= service.now() - DAY_MS;
  if (showReminder) {
    user.remindedOfPro = service.now();
    service.changed();
  }
  return { showReminder, expiredGuilds, renewalCostCoins: RENEWAL_PRICE };
}
