import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { createWalletTopup } from "../core/api/payments";
import { SERVICE_SILENT } from "../core/api/refusal";
import { pageClock } from "../core/clock";
import type { Clock } from "../core/clock";
import type { AuthContextValue } from "../core/session/AuthProvider";
import { whenChanged } from "../core/whenChanged";
import { findAmountFault, parseAmount, pendingTopup } from "./topupRules";
import type { PendingTopup } from "./topupRules";

const REFRESH_MS = 5000;
const REFRESHES = 12;

export interface Topup extends AttemptState {
  readonly isOpen: boolean;
  /** The browser is on its way to the provider's page; a shell opens that elsewhere, and this page stays. */
  readonly isLeaving: boolean;
  /** As typed. */
  readonly amount: string;
  /** A payment that was begun here and hasn't arrived yet. */
  readonly pending: PendingTopup | null;
  readonly open: () => void;
  readonly close: () => void;
  readonly changeAmount: (text: string) => void;
  /** Leaves for the provider's page. */
  readonly pay: () => Promise<void>;
  /** The provider has sent the user back with this status. */
  readonly takeReturn: (status: string | null) => void;
  /** Waits for the money of a pending payment until the result is called. */
  readonly start: () => () => void;
}

interface Dependencies {
  session: StoreApi<AuthContextValue>;
  clock?: Clock;
  leaveFor?: (address: string) => void;
}

export function createTopup({
  session,
  clock = pageClock,
  leaveFor = (address) => window.location.assign(address),
}: Dependencies): StoreApi<Topup> {
  return createStore<Topup>((set, get, store) => {
    /** The page is shown no longer. */
    let hasEnded = false;

    const balance = (): number => session.getState().user?.walletBalance ?? 0;

    function forgetPending(): void {
      pendingTopup.remove();
      set({ pending: null });
    }

    function awaitMoney(): (() => void) | void {
      const { pending } = get();
      if (!pending || !session.getState().user) return undefined;
      if (balance() > (pending.balance ?? 0)) {
        forgetPending();
        return undefined;
      }
      let left = REFRESHES;
      const stop = clock.every(REFRESH_MS, () => {
        left -= 1;
        if (left === 0) stop();
        void session.getState().refreshUser();
      });
      return stop;
    }

    return {
      isOpen: false,
      isLeaving: false,
      amount: "",
      busy: false,
      error: null,
      pending: pendingTopup.read(),
      open: () => set({ isOpen: true, error: null }),
      close: () => set({ isOpen: false, isLeaving: false, busy: false, error: null, amount: "" }),
      changeAmount: (amount) => set({ amount }),

      async pay() {
        if (get().busy) return;
        const amount = parseAmount(get().amount);
        const fault = findAmountFault(amount);
        if (fault) {
          set({ error: fault });
          return;
        }
        const failure = "Не удалось создать платеж.";
        await attempt(() => createWalletTopup(amount), {
          // It stays busy while the browser is on its way.
          show: ({ busy, error }) => set(busy || error ? { busy, error } : {}),
          failure,
          // An order that nobody pays costs nothing.
          silence: SERVICE_SILENT,
          take(order) {
            const { payUrl, orderId } = order ?? {};
            if (!payUrl || !/^https?:\/\//i.test(payUrl)) {
              set({ busy: false, error: failure });
              return;
            }
            if (hasEnded) return;
            const pending = {
              orderId: orderId ?? null,
              balance: balance(),
              startedAt: clock.now(),
            };
            pendingTopup.write(pending);
            set({ pending, isLeaving: true });
            leaveFor(payUrl);
          },
        });
      },

      takeReturn(status) {
        if (status === "success") void session.getState().refreshUser();
        if (status === "fail") forgetPending();
      },

      start() {
        hasEnded = false;
        const endWaiting = whenChanged(
          [session, store],
          () => [session.getState().user?.id, balance(), get().pending],
          awaitMoney,
        );
        // Whoever comes back from the provider by "Back" may find this very page, as it was left.
        const comeBack = ({ persisted }: PageTransitionEvent): void => {
          if (persisted) set({ busy: false, isLeaving: false });
        };
        window.addEventListener("pageshow", comeBack);
        return () => {
          hasEnded = true;
          endWaiting();
          window.removeEventListener("pageshow", comeBack);
        };
      },
    };
  });
}
