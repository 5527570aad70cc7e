import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { formatCoins } from "../../core/amounts";
import { getMe } from "../../core/api/account";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { donateCoinsToGuild } from "../../core/api/guildPurchases";
import { sendOnce } from "../../core/api/sendOnce";
import type { AuthUser } from "../../core/records";
import { whileOpen } from "../page/channelChanges";
import type { GuildState } from "../page/guildState";

/**
 * The user's Coins on their way to the open guild. It outlives its dialog, so that nobody pays twice who
 * closes and opens it while the service is slow.
 */
export interface Donation extends AttemptState {
  /** Digits, as typed. */
  readonly amount: string;
  readonly notice: string | null;
  readonly donate: () => Promise<void>;
  /** The dialog opens anew. */
  readonly begin: () => void;
}

export interface DonationDependencies {
  guild: StoreApi<GuildState>;
  session: { getState(): { user: AuthUser | null; refreshUser: () => Promise<void> } };
}

export function createDonation({ guild, session }: DonationDependencies): StoreApi<Donation> {
  return createStore<Donation>((set, get) => ({
    busy: false,
    error: null,
    amount: "",
    notice: null,
    begin: () => get().busy || set({ amount: "", error: null, notice: null }),
    async donate() {
      const amount = Number(get().amount);
      const { guildId } = guild.getState();
      if (get().busy || guildId === null) return;
      if (!(amount > 0)) {
        set({ notice: null, error: "Введите корректное количество Coins." });
        return;
      }
      set({ notice: null });
      const isOpen = whileOpen(guild);
      const { coinsBalance = 0 } = session.getState().user ?? {};
      const isDone = async (): Promise<boolean> => (await getMe()).coinsBalance < coinsBalance;
      const send = () => donateCoinsToGuild(guildId, amount);
      await attempt(() => sendOnce({ send, isDone }), {
        show: set,
        failure: "Не удалось поддержать сервер.",
        take(reply) {
          if (reply?.guild && isOpen()) guild.getState().updateGuild(reply.guild);
          const donated = formatCoins(reply?.donated ?? amount);
          set({ amount: "", notice: `Сервер получил ${donated}.` });
          // The donation is done, whether or not the account can be read now.
          void session.getState().refreshUser();
        },
      });
    },
  }));
}
