/*
 * Buys PRO for the guild and keeps the state of the question and of the attempt. A confirmed
 * purchase is sent through sendOnce, which can fall back on the guild's own record when no answer
 * comes. A success updates the guild, leaves a notice and refreshes the user; a failure leaves its
 * error in the store. Either way the question closes.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { formatCoins } from "../../core/amounts";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { upgradeGuildToPro } from "../../core/api/guildPurchases";
import type { UpgradedGuild } from "../../core/api/guildPurchases";
import { getGuildById } from "../../core/api/guilds";
import { sendOnce } from "../../core/api/sendOnce";
import { isLongerTerm } from "../../core/paidTerm";
import type { Guild } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";

/** PRO for the guild, or more of it, paid by its owner. */
export interface ProUpgrade extends AttemptState {
  readonly isAsked: boolean;
  readonly ask: () => void;
  readonly close: () => void;
  readonly confirm: () => Promise<void>;
}

export function createProUpgrade(dependencies: SettingsDependencies): StoreApi<ProUpgrade> {
  const { guildId, guild, session, rights, steps, clock, updateGuild } = dependencies;

  /** Without an answer the guild's own record tells whether it was done. */
  async function upgrade(): Promise<UpgradedGuild> {
    // Taken before anything is sent: isDone compares against it, and a later reading could already
    // hold the new term and hide the change.
    const before = guild.getState().guild;
    let now: Guild | null = null;
    async function isDone(): Promise<boolean | null> {
      // Kept outside the function as well, because this record may have to serve as the result.
      now = await getGuildById(guildId);
      return isLongerTerm(proOf(now), proOf(before));
    }
    const send = () => upgradeGuildToPro(guildId, before, session.getState().user);
    const reply = await sendOnce({ send, isDone }, clock);
    // With no reply, the record that isDone read stands in for it. The assertion rests on isDone
    // having run by then.
    return reply ?? now!;
  }

  return createStore<ProUpgrade>((set, get) => ({
    isAsked: false,
    busy: false,
    error: null,
    ask: () => set({ isAsked: true }),
    close: () => set({ isAsked: false }),
    async confirm() {
      // A second press while one is under way, or a press by someone who is not the owner, ends
      // here without a request or an error.
      if (get().busy || !rights.getState().isOwner) return;
      await attempt(upgrade, {
        show: set,
        failure: "Не удалось сделать сервер PRO.",
        // The two action fields describe the purchase and not the guild, so they are split off
        // before the rest is merged into its record.
        take({ proActionMode, proActionCost, ...record }) {
          updateGuild(record);
          steps.setState({ notice: describeUpgrade({ proActionMode, proActionCost }) });
          // Not awaited, so the question closes without waiting for the user's record.
          void session.getState().refreshUser();
        },
      });
      // Why it was refused stands on the card below.
      set({ isAsked: false });
    },
  }));
}

const proOf = (guild: Guild | null) => ({ isActive: guild?.isPro, until: guild?.proExpiresAt });

function describeUpgrade({
  proActionMode,
  proActionCost,
}: Pick<UpgradedGuild, "proActionMode" | "proActionCost">): string {
  // Checked before the price, so a reply in this mode never names a sum, even if it carries one.
  if (proActionMode?.toLowerCase() === "account") {
    return "PRO сервера продлен от активной PRO-подписки аккаунта.";
  }
  // A missing cost becomes NaN, which is not above 0, so it gets the plain wording just as a cost
  // of 0 does.
  return Number(proActionCost) > 0
    ? `PRO сервера обновлен за ${formatCoins(proActionCost)}.`
    : "Статус PRO сервера обновлен.";
}
