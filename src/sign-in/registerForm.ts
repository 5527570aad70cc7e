/*
 * Holds the state of the registration form and sends it. `submit` checks a snapshot of the state
 * and passes two session calls through `sendOnce` inside `attempt`: `register` opens the account,
 * and `login` tells whether it was opened after all. The referral code is kept in storage beyond
 * the form, and it is removed on success, not on a refusal.
 */
import { createStore } from "zustand/vanilla";
import { attempt } from "../core/api/attempt";
import { isRefused, SERVICE_SILENT } from "../core/api/refusal";
import { sendOnce } from "../core/api/sendOnce";
import { clampTextLength, USERNAME_MAX_LENGTH } from "../core/api/textLimits";
import { keepDraft } from "../core/drafts";
import type { AuthContextValue } from "../core/session/sessionStore";
import type { FormError } from "../ui/forms/formContext";
import { normalizeReferral, referralCode } from "./referralCode";

interface RegisterState {
  email: string;
  username: string;
  password: string;
  termsAccepted: boolean;
  referralCode: string | null;
  busy: boolean;
  error: FormError | null;
}

export type RegisterSession = Pick<AuthContextValue, "login" | "register">;

const REGISTER_FAILED = "Не удалось зарегистрироваться. Проверьте введённые данные.";

/** What keeps a registration from being sent, or null. */
function findRegisterFault(termsAccepted: boolean, username: string): FormError | null {
  // The agreement comes before the name, and one fault is reported at a time.
  if (!termsAccepted) {
    const text =
      "Для регистрации нужно принять условия использования и политику конфиденциальности.";
    return { text, field: "terms" };
  }
  // The name arrives trimmed, so one made of spaces is empty here.
  return username ? null : { text: "Укажите имя пользователя.", field: "username" };
}

/**
 * A refused sign-in is a clear no. Any other failure, such as no answer, tells nothing about the
 * account and is thrown on.
 */
function falseWhenRefused(failure: unknown): false {
  if (isRefused(failure)) return false;
  throw failure;
}

/** `ref` is the code from the page's address; it wins over one that was kept from an earlier visit. */
export function createRegisterForm(ref: string | null) {
  // A blank `ref` normalizes to null, so `??` falls back on the stored code.
  const store = createStore<RegisterState>(() => ({
    email: "",
    username: "",
    password: "",
    termsAccepted: false,
    referralCode: normalizeReferral(ref) ?? referralCode.read(),
    busy: false,
    error: null,
  }));

  // The password isn't among the fields, so a reload brings back the email and the name without
  // it.
  keepDraft(store, { userId: null, name: "registration", fields: ["email", "username"] });

  function takeReferral(value: string | null): void {
    const code = normalizeReferral(value);
    // A blank value leaves both the stored code and the one in the state as they are.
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
    const { email, password, termsAccepted, busy, ...form } = store.getState();
    if (busy) {
      return false;
    }
    // Cut again, since a name can reach the store without `changeUsername`. Trimming comes second,
    // because the cut itself may end on a space.
    const username = clampTextLength(form.username, USERNAME_MAX_LENGTH).trim();
    const fault = findRegisterFault(termsAccepted, username);
    if (fault) {
      store.setState({ error: fault });
      return false;
    }
    // These values were read at the start, so typing during the request changes neither what is
    // sent nor the sign-in below.
    const send = () => session.register(email, username, password, form.referralCode ?? undefined);
    // An account that was opened without a word lets its owner in.
    const isDone = () => session.login(email, password).then(() => true, falseWhenRefused);
    return attempt(() => sendOnce({ send, isDone }), {
      show: store.setState,
      failure: REGISTER_FAILED,
      silence: SERVICE_SILENT,
      take() {
        // Runs after success only: a refused registration keeps the code for the next try.
        referralCode.remove();
        store.setState({ email: "", username: "", password: "", termsAccepted: false });
      },
    });
  }

  return { store, takeReferral, changeUsername, submit };
}
