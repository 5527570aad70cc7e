/*
 * Turns the service's reminder into the texts and price of a notice, filling in for missing
 * fields.
 */
import type { ProExpiryReminder } from "../core/records";

export interface ProExpiryNotice {
  title: string;
  text: string;
  renewalCostCoins: number;
}

const DEFAULT_RENEWAL_COST_COINS = 4500;
const NAMED_GUILDS = 3;

/** What to tell the user about guilds whose PRO has ended; null when the service sees no need. */
export function toProExpiryNotice(
  reminder: Partial<ProExpiryReminder> | null | undefined,
): ProExpiryNotice | null {
  // Only a literal `true` counts, not 1 or "true".
  if (reminder?.showReminder !== true) {
    return null;
  }
  const guilds = Array.isArray(reminder.expiredGuilds) ? reminder.expiredGuilds : [];
  // Blank names go before the cut to three: " ", "A", "B", "C", "D" give " (A, B, C)".
  const names = guilds
    .map((guild) => String(guild?.name ?? "").trim())
    .filter(Boolean)
    .slice(0, NAMED_GUILDS);
  const which = names.length > 0 ? ` (${names.join(", ")})` : "";
  return {
    title: "Истек срок PRO сервера",
    text: `Срок действия PRO сервера истек${which}. Продлите PRO через подписку аккаунта или пополните Coins.`,
    renewalCostCoins: Number(reminder.renewalCostCoins ?? DEFAULT_RENEWAL_COST_COINS),
  };
}
