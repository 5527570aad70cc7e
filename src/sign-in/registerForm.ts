import { createStore } from "zustand/vanilla";
import { refusalMessage } from "../core/api/refusal";
import { clampTextLength, USERNAME_MAX_LENGTH } from "../core/api/textLimits";
import type { AuthContextValue } from "../core/session/sessionStore";
import type { FormError } from "./formError";
import { normalizeReferral, referralCode } from "./referralCode";

interface RegisterState {
  email: string;
  username: string;
  password: string;
  termsAccepted: boolean;
  referralCode: string | null;
  loading: boolean;
  error: FormError | null;
}

export type RegisterSession = Pick<AuthContextValue, "register">;

const REGISTER_FAILED = "Не удалось зарегистрироваться. Проверьте введённые данные.";

/** What keeps a registration from being sent, or null. */
function findRegisterFault(termsAccepted: boolean, username: string): FormError | null {
  if (!termsAccepted) {
    const text =
      "Для регистрации нужно принять условия использования и политику конфиденциальности.";
    return { text, field: "terms" };
  }
  return username ? null : { text: "Укажите имя пользователя.", field: "username" };
}

/** `ref` is the code from the page's address; it wins over one that was kept from an earlier visit. */
export function createRegisterForm(ref: string | null) {
  const store = createStore<RegisterState>(() => ({
    email: "",
    username: "",
    password: "",
    termsAccepted: false,
    referralCode: normalizeReferral(ref) ?? referralCode.read(),
    loading: false,
    error: null,
  }));

  function takeReferral(value: string | null): void {
    const code = normalizeReferral(value);
    if (code) {
      referralCode.write(code);
      store.setState({ referralCode: code });
    }
  }

  function changeUsername(text: string): void {
    store.setState({ username: clampTextLength(text, USERNAME_MAX_LENGTH) });
  }

  /** Resolves to whether the account was opened. */
  async function submit(session: RegisterSession): Promise<boolean> {
    const { email, password, termsAccepted, loading, ...form } = store.getState();
    if (loading) {
      return false;
    }
    const username = clampTextLength(form.username, USERNAME_MAX_LENGTH).trim();
    const fault = findRegisterFault(termsAccepted, username);
    store.setState({ error: fault, loading: !fault });
    if (fault) {
      return false;
    }
    try {
      await session.register(email, username, password, form.referralCode ?? undefined);
      referralCode.remove();
      store.setState({ loading: false });
      return true;
    } catch (failure) {
      const text = refusalMessage(failure) ?? REGISTER_FAILED;
      store.setState({ loading: false, error: { text } });
      return false;
    }
  }

  return { store, takeReferral, changeUsername, submit };
}
