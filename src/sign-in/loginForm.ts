import { createStore } from "zustand/vanilla";
import { refusalMessage } from "../core/api/refusal";
import type { AuthContextValue } from "../core/session/sessionStore";
import type { FormError } from "./formError";

interface LoginState {
  email: string;
  password: string;
  otp: string;
  /** The account asks for a code from the authenticator. */
  requireOtp: boolean;
  loading: boolean;
  error: FormError | null;
}

export type LoginSession = Pick<AuthContextValue, "login" | "setBlockInfo">;

const LOGIN_FAILED = "Не удалось войти. Проверьте email и пароль.";

/** Sorts a refused sign-in: a blocked account has a dialog of its own, the rest stays in the form. */
function sortLoginRefusal(
  message: string,
): { blocked: true } | { blocked: false; requireOtp: boolean; error: FormError } {
  if (message.toLowerCase().includes("заблокирован")) {
    return { blocked: true };
  }
  if (message === "OTP_REQUIRED") {
    const text = "Введите код из Google Authenticator.";
    return { blocked: false, requireOtp: true, error: { text, field: "otp" } };
  }
  if (message === "OTP_INVALID") {
    const text = "Неверный код. Проверьте приложение и повторите ввод.";
    return { blocked: false, requireOtp: true, error: { text, field: "otp" } };
  }
  return { blocked: false, requireOtp: false, error: { text: message, field: "password" } };
}

export function createLoginForm() {
  const store = createStore<LoginState>(() => ({
    email: "",
    password: "",
    otp: "",
    requireOtp: false,
    loading: false,
    error: null,
  }));

  /** Resolves to whether the user is signed in now. */
  async function submit(session: LoginSession): Promise<boolean> {
    const { email, password, otp, loading } = store.getState();
    if (loading) {
      return false;
    }
    store.setState({ loading: true, error: null });
    try {
      await session.login(email, password, otp.replace(/\s+/g, "") || undefined);
      store.setState({ loading: false, otp: "", requireOtp: false });
      return true;
    } catch (failure) {
      const message = refusalMessage(failure) ?? LOGIN_FAILED;
      const refusal = sortLoginRefusal(message);
      if (refusal.blocked) {
        store.setState({ loading: false });
        session.setBlockInfo(message);
      } else {
        const { requireOtp, error } = refusal;
        store.setState({ loading: false, requireOtp, error });
      }
      return false;
    }
  }

  return { store, submit };
}
