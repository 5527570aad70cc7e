/*
 * Keeps the state of switching authenticator codes on and off in one store. `begin` fetches a
 * secret into `setup`; `confirm` and `disable` both send the typed code through `sendCode`, which
 * then refreshes the session's user. Whether protection is on is never stored here but read from
 * that user, and `start` watches it in order to reset the card. One `busy` flag covers all three
 * requests, so they can't overlap.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getMe } from "../../core/api/account";
import {
  confirmTwoFactor,
  disableTwoFactor,
  startTwoFactorSetup,
} from "../../core/api/accountSecurity";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { sendOnce } from "../../core/api/sendOnce";
import type { AuthContextValue } from "../../core/session/AuthProvider";
import { whenChanged } from "../../core/whenChanged";

interface Setup {
  readonly secret: string;
  /** Null when the service gave none that an authenticator opens. */
  readonly otpauthUrl: string | null;
}

export interface TwoFactor extends AttemptState {
  /** The secret that waits for its first code. */
  readonly setup: Setup | null;
  /**
   * As typed; `sendCode` removes the blanks from its own copy. Shared by switching on and
   * switching off.
   */
  readonly otp: string;
  readonly message: string | null;
  readonly begin: () => Promise<void>;
  readonly confirm: () => Promise<void>;
  readonly disable: () => Promise<void>;
  readonly tellCopied: (isCopied: boolean) => void;
  /** Begins anew whenever the account's protection is switched on or off, until the result is called. */
  readonly start: () => () => void;
}

/**
 * Serves as the first state, as the state after success and as the reset in `start`. `busy` is
 * missing on purpose: `set` merges, so a reset in the middle of a request leaves the flag to the
 * attempt that is running.
 */
const NOTHING_BEGUN = { setup: null, otp: "", error: null, message: null };

/** The code from an authenticator that a sign-in may ask for. */
export function createTwoFactor(session: StoreApi<AuthContextValue>): StoreApi<TwoFactor> {
  const isEnabled = (): boolean => Boolean(session.getState().user?.twoFactorEnabled);

  return createStore<TwoFactor>((set, get) => {
    // The common path of `confirm` and `disable`. `enables` is the state of the account that
    // proves the change was made.
    async function sendCode(
      send: (otp: string) => Promise<void>,
      { enables, done, failure }: { enables: boolean; done: string; failure: string },
    ): Promise<void> {
      if (get().busy) return;
      // " 123\t456 " is sent as "123456", while a text of blanks alone becomes empty and stops
      // below with an error instead of a request.
      const otp = get().otp.replace(/\s+/g, "");
      set({ message: null, error: otp ? null : "Введите код из приложения." });
      if (!otp) return;

      async function sendAndRead(): Promise<void> {
        // Asks the account itself whether the change took effect, for the case that the answer to
        // the code was lost. Repeating a code blindly could get it refused although the first try
        // had worked.
        const isDone = async (): Promise<boolean> => (await getMe()).twoFactorEnabled === enables;
        await sendOnce({ send: () => send(otp), isDone });
        // Comes before the refresh, since the refresh may flip the user's flag, upon which the
        // watcher from `start` clears this message too.
        set({ ...NOTHING_BEGUN, message: done });
        await session.getState().refreshUser();
      }
      await attempt(sendAndRead, {
        // Translates the one refusal that arrives as a code; other errors, and null, pass
        // unchanged. `otp` isn't touched, so a refused code stays in its field to be corrected.
        show: ({ busy, error }) =>
          set({ busy, error: error === "OTP_INVALID" ? "Неверный код." : error }),
        failure,
      });
    }

    return {
      ...NOTHING_BEGUN,
      busy: false,
      async begin() {
        if (get().busy) return;
        set({ message: null });
        // `setup` is written only in `take`, so a failed request leaves an earlier secret
        // standing.
        await attempt(startTwoFactorSetup, {
          show: set,
          failure: "Не удалось начать настройку 2FA.",
          silence: SERVICE_SILENT,
          take: ({ secret, otpauthUrl }) =>
            set({
              setup: {
                secret,
                otpauthUrl: /^otpauth:/i.test(otpauthUrl ?? "") ? otpauthUrl! : null,
              },
              message: "Секрет создан. Введите код из приложения.",
            }),
        });
      },
      confirm: () =>
        sendCode(confirmTwoFactor, {
          enables: true,
          done: "Двухфакторная защита включена.",
          failure: "Не удалось подтвердить код.",
        }),
      disable: () =>
        sendCode(disableTwoFactor, {
          enables: false,
          done: "Двухфакторная защита отключена.",
          failure: "Не удалось отключить 2FA.",
        }),
      tellCopied: (isCopied) =>
        set({ message: isCopied ? "Секрет скопирован." : "Не удалось скопировать секрет." }),
      // Compares only the flag, so other changes of the session leave a half-finished setup alone.
      // The reset also keeps a code typed for switching on from turning up in the form for
      // switching off.
      start: () =>
        whenChanged(
          [session],
          () => [isEnabled()],
          () => set(NOTHING_BEGUN),
        ),
    };
  });
}
