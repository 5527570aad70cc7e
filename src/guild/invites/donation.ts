import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { formatCoins } from "../../core/amounts";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { donateCoinsToGuild } from "../../core/api/guildPurchases";
import { sendInDoubt } from "../../core/api/sendInDoubt";
import { storedDraft } from "../../core/drafts";
import { toId } from "../../core/recordFields";
import type { AuthUser } from "../../core/records";
import type { StoredPreference } from "../../core/storedPreference";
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
  /** Whether to pay again, though the last Coins may have arrived. */
  readonly isAsked: boolean;
  /** After Coins in doubt it asks first. */
  readonly donate: () => Promise<void>;
  readonly donateAgain: () => Promise<void>;
  readonly closeQuestion: () => void;
  /** The dialog opens anew. */
  readonly begin: () => void;
}

export interface DonationDependencies {
  guild: StoreApi<GuildState>;
  session: { getState(): { user: AuthUser | null; refreshUser: () => Promise<void> } };
}

export function createDonation({ guild, session }: DonationDependencies): StoreApi<Donation> {
  /** Whether the last Coins for the open guild had no answer: they may have arrived, and nothing tells. */
  function doubt(): StoredPreference<boolean> {
    const userId = toId(session.getState().user?.id);
    const name = `donation:${guild.getState().guildId}`;
    return storedDraft({ userId, name }, (stored) => stored === true);
  }

  return createStore<Donation>((set, get) => {
    async function send(amount: number): Promise<void> {
      const { guildId } = guild.getState();
      if (get().busy || guildId === null) return;
      set({ notice: null, isAsked: false });
      const isOpen = whileOpen(guild);
      await attempt(() => sendInDoubt(() => donateCoinsToGuild(guildId, amount), doubt()), {
        // In another guild's dialog it would be taken for that one's.
        show: ({ busy, error }) => set({ busy, error: isOpen() ? error : null }),
        failure: "Не удалось поддержать сервер.",
        take(reply) {
          set({ amount: "" });
          if (!isOpen()) return;
          if (reply?.guild) guild.getState().updateGuild(reply.guild);
          set({ notice: `Сервер получил ${formatCoins(reply?.donated ?? amount)}.` });
        },
      });
      // The balance shows what has become of it, and whoever is in doubt looks there.
      void session.getState().refreshUser();
    }

    return {
      busy: false,
      error: null,
      amount: "",
      notice: null,
      isAsked: false,
      begin() {
        if (!get().busy) set({ amount: "", error: null, notice: null, isAsked: false });
      },
      async donate() {
        const amount = Number(get().amount);
        if (get().busy) return;
        if (!(amount > 0)) set({ notice: null, error: "Введите корректное количество Coins." });
        else if (doubt().read()) set({ isAsked: true });
        else await send(amount);
      },
      donateAgain: () => send(Number(get().amount)),
      closeQuestion: () => set({ isAsked: false }),
    };
  });
}
