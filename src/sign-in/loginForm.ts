import { createStore } from "zustand/vanilla";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { isRefused, SERVICE_SILENT } from "../core/api/refusal";
import type { AuthContextValue } from "../core/session/sessionStore";
import type { FormError } from "../ui/forms/formContext";

interface LoginState {
  email: string;
  password: string;
  otp: string;
  /** The account asks for a code from the authenticator. */
  requireOtp: boolean;
  busy: boolean;
  error: FormError | null;
}

export type LoginSession = Pick<AuthContextValue, "login" | "setBlockInfo">;

const LOGIN_FAILED = "Не удалось войти. Проверьте email и пароль.";

/** What the form says and asks for after a refusal. */
function afterRefusal(message: string): Pick<LoginState, "requireOtp" | "error"> {
  if (message === "OTP_REQUIRED") {
    const text = "Введите код из Google Authenticator.";
    return { requireOtp: true, error: { text, field: "otp" } };
  }
  if (message === "OTP_INVALID") {
    const text = "Неверный код. Проверьте приложение и повторите ввод.";
    return { requireOtp: true, error: { text, field: "otp" } };
  }
  return { requireOtp: false, error: { text: message, field: "password" } };
}

export function createLoginForm() {
  const store = createStore<LoginState>(() => ({
    email: "",
    password: "",
    otp: "",
    requireOtp: false,
    busy: false,
    error: null,
  }));

  /** Whether the service has looked at what was typed last, and said no. */
  let isWrong = false;

  function show({ busy, error }: AttemptState, { setBlockInfo }: LoginSession): void {
    if (error?.toLowerCase().includes("заблокирован")) {
      // A dialog of its own tells why.
      setBlockInfo(error);
      store.setState({ busy });
    } else {
      // Where the service has failed, nothing is wrong with what was typed: all of it stays for the next try.
      store.setState({ busy, ...(error && isWrong ? afterRefusal(error) : { error }) });
    }
  }

  async function enter(session: LoginSession, code: string | undefined): Promise<void> {
    const { email, password } = store.getState();
    try {
      await session.login(email, password, code);
    } catch (refusal) {
      isWrong = isRefused(refusal);
      throw refusal;
    }
  }

  /** Resolves to whether the user is signed in now. */
  async function submit(session: LoginSession): Promise<boolean> {
    const { otp, busy } = store.getState();
    if (busy) {
      return false;
    }
    const code = otp.replace(/\s+/g, "") || undefined;
    return attempt(() => enter(session, code), {
      show: (state) => show(state, session),
      failure: LOGIN_FAILED,
      silence: SERVICE_SILENT,
      take: () => store.setState({ otp: "", requireOtp: false }),
    });
  }

  return { store, submit };
}
