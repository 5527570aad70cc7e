import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { formatCoins } from "../../core/amounts";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { donateCoinsToGuild } from "../../core/api/guildPurchases";
import { sendInDoubt } from "../../core/api/sendInDoubt";
import { storedDraft } from "../../core/drafts";
import { toId } from "../../core/recordFields";
import type { AuthUser, Id } from "../../core/records";
import type { GuildState } from "../page/guildState";

/**
 * The user's Coins on their way to a guild. It outlives its dialog, so that nobody pays twice who
 * closes and opens it while the service is slow.
 */
export interface Donation extends AttemptState {
  /** As typed. */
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
  guildId: Id;
  /** The page, which may show another guild by the time the reply comes. */
  guild: StoreApi<GuildState>;
  session: { getState(): { user: AuthUser | null; refreshUser: () => Promise<void> } };
}

export function createDonation({
  guildId,
  guild,
  session,
}: DonationDependencies): StoreApi<Donation> {
  const userId = toId(session.getState().user?.id);
  /** Whether the last Coins for the guild had no answer: they may have arrived, and nothing tells. */
  const doubt = storedDraft({ userId, name: `donation:${guildId}` }, (stored) => stored === true);

  return createStore<Donation>((set, get) => {
    const typedAmount = (): number => Math.floor(Number(get().amount));

    async function send(amount: number): Promise<void> {
      if (get().busy) return;
      set({ notice: null, isAsked: false });
      await attempt(() => sendInDoubt(() => donateCoinsToGuild(guildId, amount), doubt), {
        show: set,
        failure: "Не удалось поддержать сервер.",
        take(reply) {
          set({ amount: "", notice: `Сервер получил ${formatCoins(reply?.donated ?? amount)}.` });
          const page = guild.getState();
          if (reply?.guild && page.guildId === guildId) page.updateGuild(reply.guild);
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
        const amount = typedAmount();
        if (get().busy) return;
        if (!(amount > 0)) set({ notice: null, error: "Введите корректное количество Coins." });
        else if (doubt.read()) set({ isAsked: true });
        else await send(amount);
      },
      donateAgain: () => send(typedAmount()),
      closeQuestion: () => set({ isAsked: false }),
    };
  });
}
