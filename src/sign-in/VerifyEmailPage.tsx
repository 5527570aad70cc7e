/*
 * Confirms an email address and shows the outcome. The token and the "sent" flag come from the
 * page's address, the rest from the session, and an effect hands them all to `verify`, which
 * writes a status and a message into a store made for this mount. The buttons appear once the
 * status has left "loading". Asking for another letter reports through `resendState`, so it
 * doesn't replace the main message.
 */
import { useEffect, useState } from "react";
import { Link, useSearchParams } from "react-router";
import { useStore } from "zustand";
import { useAuth } from "../core/session/AuthProvider";
import { pressOnce } from "../ui/pressOnce";
import { AuthLayout } from "./AuthLayout";
import { createEmailVerification } from "./emailVerification";
import { SignInLink } from "./SignInLink";

export function VerifyEmailPage() {
  const [query] = useSearchParams();
  const token = query.get("token") ?? "";
  const sent = query.get("sent") === "1";
  const loading = useAuth((session) => session.loading);
  const serviceSilent = useAuth((session) => session.serviceSilent);
  // Reduced to the id, so that a user object renewed by `refreshUser` doesn't run the effect below
  // again while the id stays the same.
  const userId = useAuth((session) => session.user?.id ?? null);
  const refreshUser = useAuth((session) => session.refreshUser);
  // The function is passed without being called: React keeps its first result, so `verify` stays
  // the same and doesn't restart the effect on each render.
  const [{ store, verify, resend }] = useState(createEmailVerification);
  const { status, message, resendState } = useStore(store);

  // What `verify` returns is the cleanup: a changed dependency marks the earlier run as overtaken
  // before the next one starts. With a token, nothing is sent while `loading` is true; its change
  // to false runs the effect again.
  useEffect(
    () => verify(token, sent, { loading, signedIn: userId !== null, refreshUser }),
    [verify, token, sent, loading, userId, refreshUser],
  );

  return (
    <AuthLayout>
      <section className="auth-card auth-notice-card">
        <h1 className="page-title">Подтверждение email</h1>
        <output className="muted">{message}</output>
        {status === "loading" ? (
          <p className="muted">
            {serviceSilent ? "Сервис не отвечает. Мы продолжаем попытки." : "Подождите..."}
          </p>
        ) : (
          <div className="auth-actions">
            <SignInLink replace className="btn">
              Войти
            </SignInLink>
            <Link to="/homepage" replace className="btn btn-ghost">
              В приложение
            </Link>
            <button
              type="button"
              className="btn btn-ghost"
              {...pressOnce(() => void resend(userId !== null), resendState.busy)}
            >
              {resendState.busy ? "Отправляем..." : "Отправить письмо еще раз"}
            </button>
          </div>
        )}
        {resendState.msg && <output>{resendState.msg}</output>}
      </section>
    </AuthLayout>
  );
}
