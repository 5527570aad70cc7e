import type { Guild } from "../../core/records";

const PRO_GUILD_ACTIVATION_COST_COINS = 5000;
const PRO_GUILD_RENEW_COST_COINS = 4500;
const DAY_MS = 86_400_000;

/** How the guild's PRO stands, and what more of it costs its owner. */
export function guildProOf(guild: Guild | null, now = Date.now()) {
  const isPro = Boolean(guild?.isPro);
  const end = Date.parse(guild?.proExpiresAt ?? "");
  const expiresAt = Number.isNaN(end) ? null : end;
  const hadPro = Boolean(guild?.proHasHistory ?? expiresAt !== null);
  const told = Math.floor(Number(guild?.proRemainingDays));
  const left = isPro && expiresAt !== null ? Math.ceil((expiresAt - now) / DAY_MS) : 0;
  return {
    isPro,
    hadPro,
    expiresAt: guild && expiresAt !== null ? guild.proExpiresAt : null,
    remainingDays: Number.isFinite(told) && told > 0 ? told : Math.max(0, left),
    cost: hadPro ? PRO_GUILD_RENEW_COST_COINS : PRO_GUILD_ACTIVATION_COST_COINS,
    /** What a press on the button does. */
    action: isPro || hadPro ? "Продлить PRO сервера" : "Сделать сервер PRO",
  };
}
