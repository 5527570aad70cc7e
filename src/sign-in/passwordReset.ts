import { createStore } from "zustand/vanilla";
import { requestPasswordReset, resetPassword } from "../core/api/account";
import { findPasswordFault, PASSWORD_IN_DOUBT } from "../core/session/passwordRule";
import { attempt } from "../core/api/attempt";
import { SERVICE_SILENT } from "../core/api/refusal";
import type { FormError } from "../ui/forms/formContext";

interface PasswordResetState {
  email: string;
  password: string;
  confirm: string;
  busy: boolean;
  message: string | null;
  error: FormError | null;
  /** The new password is saved. */
  done: boolean;
}

/** What keeps a new password from being sent, or null. */
function findFault(password: string, confirm: string): FormError | null {
  const text = findPasswordFault(password);
  if (text) return { text, field: "password" };
  return password === confirm ? null : { text: "Пароли не совпадают.", field: "confirm" };
}

export function createPasswordReset() {
  const store = createStore<PasswordResetState>(() => ({
    email: "",
    password: "",
    confirm: "",
    busy: false,
    message: null,
    error: null,
    done: false,
  }));

  /** Asks for the letter with the link. */
  async function requestLink(): Promise<void> {
    const { email, busy } = store.getState();
    if (busy) {
      return;
    }
    store.setState({ message: null });
    await attempt(() => requestPasswordReset(email), {
      show: store.setState,
      failure: "Не удалось отправить письмо.",
      silence: SERVICE_SILENT,
      // The same answer for every address: nobody learns here who has an account.
      take: () =>
        store.setState({
          message: "Если email существует, письмо для восстановления уже отправлено.",
        }),
    });
  }

  /** Sets the new password with the token of that link. */
  async function savePassword(token: string): Promise<void> {
    const { password, confirm, busy, done } = store.getState();
    if (busy || done) {
      return;
    }
    const fault = findFault(password, confirm);
    store.setState({ message: null, error: fault });
    if (fault) {
      return;
    }
    await attempt(() => resetPassword(token, password), {
      show: store.setState,
      failure: "Не удалось сбросить пароль.",
      silence: PASSWORD_IN_DOUBT,
      take: () =>
        store.setState({ message: "Пароль обновлён. Теперь можно войти в аккаунт.", done: true }),
    });
  }

  return { store, requestLink, savePassword };
}
