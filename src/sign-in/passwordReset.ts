import { createStore } from "zustand/vanilla";
import { requestPasswordReset, resetPassword } from "../core/api/account";
import { refusalMessage } from "../core/api/refusal";
import type { FormError } from "./formError";

interface PasswordResetState {
  email: string;
  password: string;
  confirm: string;
  loading: boolean;
  message: string | null;
  error: FormError | null;
  /** The new password is saved. */
  done: boolean;
}

const PASSWORD_MIN_LENGTH = 8;

/** What keeps a new password from being sent, or null. */
function findPasswordFault(password: string, confirm: string): FormError | null {
  if (password.length < PASSWORD_MIN_LENGTH) {
    return { text: "Пароль должен быть не короче 8 символов.", field: "password" };
  }
  return password === confirm ? null : { text: "Пароли не совпадают.", field: "confirm" };
}

export function createPasswordReset() {
  const store = createStore<PasswordResetState>(() => ({
    email: "",
    password: "",
    confirm: "",
    loading: false,
    message: null,
    error: null,
    done: false,
  }));

  async function attempt(
    request: () => Promise<void>,
    succeeded: Partial<PasswordResetState>,
    fallback: string,
  ): Promise<void> {
    store.setState({ loading: true, message: null, error: null });
    try {
      await request();
      store.setState({ loading: false, ...succeeded });
    } catch (failure) {
      store.setState({
        loading: false,
        error: { text: refusalMessage(failure) ?? fallback },
      });
    }
  }

  /** Asks for the letter with the link. */
  async function requestLink(): Promise<void> {
    const { email, loading } = store.getState();
    if (!loading) {
      // The same answer for every address: nobody learns here who has an account.
      const message = "Если email существует, письмо для восстановления уже отправлено.";
      await attempt(() => requestPasswordReset(email), { message }, "Не удалось отправить письмо.");
    }
  }

  /** Sets the new password with the token of that link. */
  async function savePassword(token: string): Promise<void> {
    const { password, confirm, loading, done } = store.getState();
    if (loading || done) {
      return;
    }
    const fault = findPasswordFault(password, confirm);
    if (fault) {
      store.setState({ message: null, error: fault });
      return;
    }
    const message = "Пароль обновлён. Теперь можно войти в аккаунт.";
    await attempt(
      () => resetPassword(token, password),
      { message, done: true },
      "Не удалось сбросить пароль.",
    );
  }

  return { store, requestLink, savePassword };
}
