/*
 * Covers both halves of a password reset on one path. Without a token in the query it asks for an
 * email to send the link to; with one it asks for the new password. Both forms work on the same
 * reset object, made once by the page, and when its store says done the page waits a moment and
 * goes to the sign-in.
 */
import { useEffect, useState } from "react";
import { Link, useNavigate, useSearchParams } from "react-router";
import { useStore } from "zustand";
import { TextField } from "../ui/forms/TextField";
import { useForm } from "../ui/forms/useForm";
import { AuthLayout } from "./AuthLayout";
import { AuthInfoPanel } from "./AuthInfoPanel";
import { FormPanel } from "./FormPanel";
import { createPasswordReset } from "./passwordReset";

const RESET_FEATURES = [
  {
    title: "Безопасное восстановление",
    description:
      "Ссылка приходит на почту и действует ограниченное время, чтобы исключить лишний доступ к аккаунту.",
  },
  {
    title: "Быстрый возврат в работу",
    description:
      "После смены пароля можно сразу вернуться в login flow без ручной перенастройки клиента.",
  },
  {
    title: "Одна учётная запись",
    description: "Новый пароль сразу начинает работать и в web, и в desktop-клиенте.",
  },
];

const TABS = [
  { label: "Вход", to: "/login" },
  { label: "Восстановление", active: true },
];

/** Time to read that the password is saved. */
const LOGIN_DELAY_MS = 1200;

export function ResetPasswordPage() {
  // An empty token counts as none, so "?token=" shows the form that asks for a link.
  const token = useSearchParams()[0].get("token");
  // Kept here and not in the two forms, so the page can watch for done whichever of them is shown.
  const [reset] = useState(createPasswordReset);
  // Picks out one value, so typing into a field doesn't render the whole page again.
  const done = useStore(reset.store, (state) => state.done);
  const navigate = useNavigate();

  useEffect(() => {
    // Nothing to clean up before the password is saved; the effect runs again when done changes.
    if (!done) {
      return undefined;
    }
    const timer = setTimeout(() => void navigate("/login", { replace: true }), LOGIN_DELAY_MS);
    // Leaving within the 1200 ms, for instance by the link in the footer, cancels the timer.
    // Otherwise it would fire later and drag the user from wherever he has gone.
    return () => clearTimeout(timer);
  }, [done, navigate]);

  return (
    <AuthLayout>
      <AuthInfoPanel
        title="Восстановление доступа без лишних шагов"
        description="Если вы потеряли пароль, клиент проведёт через стандартный сценарий: запрос на почту, подтверждение по ссылке и возврат в аккаунт с новым паролем."
        features={RESET_FEATURES}
        footer="Если письмо не приходит, проверьте папку «Спам» и убедитесь, что вводите ту же почту, на которую регистрировали аккаунт."
      />
      {token ? <NewPassword reset={reset} token={token} /> : <LinkRequest reset={reset} />}
    </AuthLayout>
  );
}

/**
 * Derived from the factory, so the forms' props follow whatever it returns.
 */
type PasswordReset = ReturnType<typeof createPasswordReset>;

/**
 * One element shared by both forms; it depends on no props or state, so it can be made outside
 * them.
 */
const BACK_TO_LOGIN = (
  <Link to="/login" replace>
    Вернуться ко входу
  </Link>
);

function LinkRequest({ reset: { store, requestLink } }: { reset: PasswordReset }) {
  // Here form.message tells how the request for the letter went, and in the other form how the
  // saving went; both read the one store.
  const { form, field } = useForm(store);
  return (
    <FormPanel
      tabs={TABS}
      title="Восстановление доступа"
      description="Укажите email, и мы пришлём ссылку для сброса пароля."
      cta={form.busy ? "Отправляем..." : "Отправить письмо"}
      onSubmit={requestLink}
      busy={form.busy}
      error={form.error}
      notice={form.message}
      footer={BACK_TO_LOGIN}
    >
      <TextField required label="Email" type="email" autoComplete="username" {...field("email")} />
    </FormPanel>
  );
}

/**
 * The token is no field of the form: it is handed to savePassword on submit. Once done is true the
 * button stays disabled, so the password isn't sent a second time during the pause before the
 * sign-in opens.
 */
function NewPassword({
  reset: { store, savePassword },
  token,
}: {
  reset: PasswordReset;
  token: string;
}) {
  const { form, field } = useForm(store);
  return (
    <FormPanel
      tabs={TABS}
      title="Новый пароль"
      description="Введите новый пароль для аккаунта."
      cta={form.busy ? "Сохраняем..." : "Сохранить пароль"}
      onSubmit={() => savePassword(token)}
      busy={form.busy}
      error={form.error}
      notice={form.message}
      submitDisabled={form.done}
      footer={BACK_TO_LOGIN}
    >
      <TextField
        required
        label="Новый пароль"
        type="password"
        autoComplete="new-password"
        {...field("password")}
      />
      <TextField
        required
        label="Повторите пароль"
        type="password"
        autoComplete="new-password"
        {...field("confirm")}
      />
    </FormPanel>
  );
}
