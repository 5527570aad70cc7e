/*
 * Shows the registration form and, once the account is made, leads to the screen about the
 * confirmation letter. An invitation code comes in from the "ref" query parameter and is handed to
 * the form, which owns it from then on; the page only shows what the form's store holds.
 * Submitting is blocked until the terms are accepted.
 */
import { useEffect, useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { USERNAME_MAX_LENGTH } from "../core/api/textLimits";
import { TextField } from "../ui/forms/TextField";
import { useForm } from "../ui/forms/useForm";
import { AuthLayout } from "./AuthLayout";
import { AuthInfoPanel } from "./AuthInfoPanel";
import { FormPanel } from "./FormPanel";
import { createRegisterForm } from "./registerForm";
import { SignInLink } from "./SignInLink";
import { useEntrance } from "./useEntrance";

/**
 * The titles serve as React keys in the panel, so each has to differ from the others.
 */
const REGISTER_FEATURES = [
  {
    title: "Серверы и роли",
    description: "Собирайте отдельные пространства для команд, проектов и тематических сообществ.",
  },
  {
    title: "Быстрый запуск звонка",
    description:
      "После регистрации доступны личные звонки, голосовые комнаты и демонстрация экрана.",
  },
  {
    title: "Один аккаунт для всех клиентов",
    description: "Работайте из браузера или desktop-приложения без ручной миграции настроек.",
  },
];

/**
 * Only the other screen has a "to"; the open one is marked active and can't be clicked.
 */
const TABS = [
  { label: "Вход", to: "/login" },
  { label: "Регистрация", active: true },
];

export function RegisterPage() {
  const navigate = useNavigate();
  // Null when the query has no "ref"; the form gets that null as it is, both at the start and in
  // the effect.
  const ref = useSearchParams()[0].get("ref");
  const entrance = useEntrance();
  // The initializer runs for the first render only, so this ref is just the starting one. Later
  // values reach the form through takeReferral.
  const [{ store, takeReferral, changeUsername, submit }] = useState(() => createRegisterForm(ref));
  // The username field spreads what field gives and sets onText after it. The order matters:
  // changeUsername has to replace any handler from the spread, or typing would go past it.
  const { form, field } = useForm(store);

  // Runs after the first render and whenever the query brings another code, while the form and
  // what was typed into it stay. takeReferral comes from the kept form, so it doesn't set the
  // effect off by itself.
  useEffect(() => takeReferral(ref), [takeReferral, ref]);

  async function handleRegister(): Promise<void> {
    // The submit gets the whole entrance. Afterwards isHere is asked again, because the user may
    // have opened another screen while the request was under way.
    if ((await submit(entrance)) && entrance.isHere()) {
      // The value must be exactly 1: the confirmation screen answers "sent=true" as it does a bad
      // link. The entry is replaced so that Back doesn't return to a form already sent.
      await navigate("/verify-email?sent=1", { replace: true });
    }
  }

  return (
    <AuthLayout>
      <AuthInfoPanel
        title="Создайте рабочее пространство под команду"
        description="Регистрация открывает личные сообщения, серверы, роли и голосовые комнаты. Дальше вы уже настраиваете структуру под свою команду, проект или сообщество."
        features={REGISTER_FEATURES}
        footer="Если вы пришли по приглашению, код автоматически подтянется в форму и сохранится до завершения регистрации."
      />
      <FormPanel
        tabs={TABS}
        title="Создать аккаунт"
        description="Заполните форму, чтобы открыть новый аккаунт Velmora."
        cta={form.busy ? "Создаём аккаунт..." : "Зарегистрироваться"}
        onSubmit={handleRegister}
        busy={form.busy}
        error={form.error}
        notice={form.referralCode && `Приглашение активировано: ${form.referralCode}`}
        submitDisabled={!form.termsAccepted}
        footer={
          <>
            Уже есть аккаунт? <SignInLink replace>Войти</SignInLink>
          </>
        }
      >
        {/* The address is what one signs in with, so a password manager keeps it as the name. */}
        <TextField
          required
          label="Email"
          type="email"
          autoComplete="username"
          {...field("email")}
        />
        <TextField
          required
          label="Имя пользователя"
          type="text"
          autoComplete="nickname"
          maxLength={USERNAME_MAX_LENGTH}
          {...field("username")}
          onText={changeUsername}
        />
        <TextField
          required
          label="Пароль"
          type="password"
          autoComplete="new-password"
          {...field("password")}
        />
        <label className="field-check auth-terms">
          <input
            type="checkbox"
            name="terms"
            required
            checked={form.termsAccepted}
            onChange={(event) => store.setState({ termsAccepted: event.currentTarget.checked })}
          />
          <span>
            Я принимаю{" "}
            <a href="/terms/" target="_blank" rel="noreferrer">
              условия использования
            </a>{" "}
            и{" "}
            <a href="/privacy/" target="_blank" rel="noreferrer">
              политику конфиденциальности
            </a>
            .
          </span>
        </label>
      </FormPanel>
    </AuthLayout>
  );
}
