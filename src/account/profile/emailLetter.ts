import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { resendEmailVerification } from "../../core/api/account";
import type { VerificationLetter } from "../../core/api/account";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { SERVICE_SILENT } from "../../core/api/refusal";
import type { AuthContextValue } from "../../core/session/AuthProvider";
import { whenChanged } from "../../core/whenChanged";

export interface EmailLetter extends AttemptState {
  readonly message: string | null;
  readonly send: () => Promise<void>;
  /** Forgets what was said of an address that the account no longer has, until the result is called. */
  readonly start: () => () => void;
}

/** The letter that confirms the user's address, once more. */
export function createEmailLetter(session: StoreApi<AuthContextValue>): StoreApi<EmailLetter> {
  return createStore<EmailLetter>((set, get) => ({
    busy: false,
    error: null,
    message: null,
    async send() {
      if (get().busy) return;
      set({ message: null });
      await attempt(resendEmailVerification, {
        show: set,
        failure: "Не удалось отправить письмо.",
        silence: SERVICE_SILENT,
        take(letter) {
          set({ message: outcomeOf(letter) });
          // Confirmed elsewhere, such as on the phone that has the letter.
          if (letter?.alreadyVerified) void session.getState().refreshUser();
        },
      });
    },
    start: () =>
      whenChanged(
        [session],
        () => [session.getState().user?.email],
        () => set({ message: null, error: null }),
      ),
  }));
}

function outcomeOf(letter: VerificationLetter | null): string {
  if (letter?.alreadyVerified) return "Email уже подтвержден.";
  return letter?.sent === false
    ? "Проверьте настройки SMTP на сервере."
    : "Письмо отправлено. Проверьте почту.";
}
