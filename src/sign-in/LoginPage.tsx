/*
 * Shows the sign-in form and takes the user to the home page once there is a session. The form's
 * values live in a store made for this page, and its submit gets the entrance's login and the
 * session's setBlockInfo. A session that appears without this form, after the page has seen nobody
 * signed in, leads to the same place. A block message from the session opens a dialog over the
 * form.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { Link, useNavigate } from "react-router";
import { useAuth } from "../core/session/AuthProvider";
import { TextField } from "../ui/forms/TextField";
import { useForm } from "../ui/forms/useForm";
import { AuthLayout } from "./AuthLayout";
import { AuthInfoPanel } from "./AuthInfoPanel";
import { BlockedModal } from "./BlockedModal";
import { FormPanel } from "./FormPanel";
import { createLoginForm } from "./loginForm";
import { useEntrance } from "./useEntrance";

const LOGIN_FEATURES = [
  {
    title: "Личные и групповые чаты",
    description:
      "Диалоги, групповые комнаты и история сообщений в одном контуре без лишних переключений.",
  },
  {
    title: "Голос, видео и screen share",
    description:
      "Подключение к звонку, камера и демонстрация экрана доступны из того же рабочего пространства.",
  },
  {
    title: "Desktop и web без рассинхрона",
    description:
      "Одна учётная запись, один список серверов и одинаковая логика работы на всех клиентах.",
  },
];

/**
 * The open screen has no "to", so its tab is drawn as plain text and not as a link.
 */
const TABS = [
  { label: "Вход", active: true },
  { label: "Регистрация", to: "/register" },
];

export function LoginPage() {
  const navigate = useNavigate();
  const { login, isHere } = useEntrance();
  // While this is set, the dialog tells it and the form's own error is held back, so the two never
  // show together. The farewell likewise gives way to a form error.
  const blockInfo = useAuth((session) => session.blockInfo);
  const farewell = useAuth((session) => session.farewell);
  const setBlockInfo = useAuth((session) => session.setBlockInfo);
  // The function is passed uncalled, so React makes the form once and keeps that store through
  // later renders.
  const [{ store, submit }] = useState(createLoginForm);
  const { form, field } = useForm(store);

  // Back from inside must not lead here: it would end a call and whatever is being written.
  const enter = () => navigate("/homepage", { replace: true });
  // While the form is busy its own submit is at work, and handleLogin does the navigating; without
  // this check both could do it.
  useSignInElsewhere(() => void (form.busy || enter()));

  async function handleLogin(): Promise<void> {
    // isHere is asked after the wait, since the user may have left for another screen in the
    // meantime and shouldn't be pulled off it.
    if ((await submit({ login, setBlockInfo })) && isHere()) await enter();
  }

  return (
    <AuthLayout>
      <AuthInfoPanel
        title="Голос, текст и координация без перегруза"
        description="Velmora уже работает как полноценный рабочий клиент: личные сообщения, серверы, голосовые комнаты, видеозвонки и демонстрация экрана собираются в одном интерфейсе."
        features={LOGIN_FEATURES}
        footer="После входа клиент сам восстановит вашу рабочую сессию, подключит уведомления и загрузит последнюю конфигурацию аккаунта."
      />
      <FormPanel
        tabs={TABS}
        title="Вход в аккаунт"
        description="Введите почту и пароль, чтобы продолжить работу."
        cta={form.busy ? "Входим..." : "Войти"}
        onSubmit={handleLogin}
        busy={form.busy}
        error={blockInfo ? null : form.error}
        notice={form.error ? null : farewell}
        footer={
          <>
            Нет аккаунта?{" "}
            <Link to="/register" replace>
              Регистрация
            </Link>
          </>
        }
      >
        <TextField
          required
          label="Email"
          type="email"
          autoComplete="username"
          {...field("email")}
        />
        <TextField
          required
          label="Пароль"
          type="password"
          autoComplete="current-password"
          {...field("password")}
        />
        {form.requireOtp && (
          <TextField
            required
            label="Код из приложения"
            type="text"
            inputMode="numeric"
            autoComplete="one-time-code"
            placeholder="000000"
            {...field("otp")}
          />
        )}
        <Link to="/reset-password" replace className="auth-aside">
          Забыли пароль?
        </Link>
      </FormPanel>
      {blockInfo && <BlockedModal message={blockInfo} onClose={() => setBlockInfo(null)} />}
    </AuthLayout>
  );
}

/** In another tab: this one is signed in with it. Who was signed in when he came here wants another account. */
function useSignInElsewhere(onSignIn: () => void): void {
  // While the session is loading and has no user, both flags are false and the effect below does
  // nothing.
  const isSignedOut = useAuth(({ user, loading }) => !user && !loading);
  const isSignedIn = useAuth(({ user }) => user !== null);
  // Loading, then nobody, then a user: the ref is set on the second step and onSignIn runs on the
  // third. Loading, then straight to a user: the ref stays false and the form stays open.
  const wasSignedOut = useRef(false);
  // Gives the effect the latest callback, and with it the current form.busy, without making the
  // effect run again on every render.
  const follow = useEffectEvent(onSignIn);
  useEffect(() => {
    if (isSignedOut) wasSignedOut.current = true;
    else if (isSignedIn && wasSignedOut.current) follow();
  }, [isSignedOut, isSignedIn]);
}
