/*
 * Holds the form for a new password and signs the user out once it is changed. Submitting checks
 * both fields first, and only then sends them through attempt, which shows progress and failure in
 * this store. A success empties the fields before the logout begins.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { changePassword } from "../../core/api/account";
import { attempt } from "../../core/api/attempt";
import type { AuthContextValue } from "../../core/session/AuthProvider";
import { findPasswordFault, PASSWORD_IN_DOUBT } from "../../core/session/passwordRule";
import type { FormError } from "../../ui/forms/formContext";

export interface PasswordChange {
  readonly current: string;
  readonly next: string;
  readonly busy: boolean;
  /**
   * Carries the field along with the text, so that the form can point to the input at fault.
   */
  readonly error: FormError | null;
  readonly message: string | null;
  readonly submit: () => Promise<void>;
}

/**
 * Used twice: as the message here and as the farewell after the logout.
 */
const CHANGED = "Пароль изменен. Войдите снова.";

export function createPasswordChange(
  session: StoreApi<AuthContextValue>,
): StoreApi<PasswordChange> {
  return createStore<PasswordChange>((set, get) => ({
    current: "",
    next: "",
    busy: false,
    error: null,
    message: null,
    async submit() {
      const { current, next, busy } = get();
      if (busy) return;
      const error = findFault(current, next);
      // Set also when there is no fault, to clear what the last try left behind.
      set({ error, message: null });
      if (error) return;
      // As typed: blanks belong to a password.
      const isChanged = await attempt(() => changePassword(current, next), {
        show: set,
        failure: "Не удалось изменить пароль.",
        silence: PASSWORD_IN_DOUBT,
        // Runs only on success; after a failure both passwords stay for another try.
        take: () => set({ message: CHANGED, current: "", next: "" }),
      });
      // Said where the user finds himself the next moment, too.
      if (isChanged) await session.getState().logout({ farewell: CHANGED, keepsDrafts: true });
    },
  }));
}

function findFault(current: string, next: string): FormError | null {
  // Trimming only tests for blanks here. "   " is refused, while " old one " passes and is sent
  // with its spaces.
  if (!current.trim()) return { text: "Заполните оба поля.", field: "current" };
  if (!next.trim()) return { text: "Заполните оба поля.", field: "next" };
  const text = findPasswordFault(next);
  return text ? { text, field: "next" } : null;
}
