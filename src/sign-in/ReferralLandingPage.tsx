/*
 * Greets whoever follows an invitation and offers the web version, the desktop download or the
 * sign-in. The code from the path is stored on arrival, so it needn't travel with the download or
 * the sign-in link; the link to the web version also carries it as "ref".
 */
import { useEffect, useRef, useState } from "react";
import { useParams } from "react-router";
import { AuthBrand } from "./AuthBrand";
import { AuthLayout } from "./AuthLayout";
import { findDesktopDownload, resolveAppBase } from "./desktopDownload";
import { referralCode } from "./referralCode";
import { SignInLink } from "./SignInLink";

export function ReferralLandingPage() {
  // Without a code this is an empty string: nothing is stored and the line with the code isn't
  // drawn.
  const code = (useParams().code ?? "").toUpperCase();
  const [downloadState, setDownloadState] = useState({ loading: false });
  // A ref, because handleDownload must read the current value after its wait, not the one from the
  // render it started in.
  const isHere = useRef(false);

  useEffect(() => {
    if (code) {
      referralCode.write(code);
    }
  }, [code]);

  useEffect(() => {
    // Set here and not only as a starting value: Strict Mode runs the cleanup once and then the
    // effect again, and the ref would otherwise stay false.
    isHere.current = true;
    return () => void (isHere.current = false);
  }, []);

  async function handleDownload(): Promise<void> {
    setDownloadState({ loading: true });
    const address = await findDesktopDownload();
    // Whoever has gone on to the sign-in is not taken off it.
    if (!isHere.current) return;
    window.location.assign(address);
    // An address that starts a download leaves the page standing, so the button has to work again.
    setDownloadState({ loading: false });
  }

  return (
    <AuthLayout>
      <section className="auth-card auth-invitation">
        <AuthBrand caption="Реферальное приглашение" />
        <h1 className="page-title">Вас пригласили в Velmora</h1>
        <p className="muted">
          Используйте веб-версию или скачайте приложение для Windows. Код приглашения уже сохранён.
        </p>
        {code && (
          <p className="auth-code">
            Код приглашения: <strong>{code}</strong>
          </p>
        )}
      </section>

      <section className="auth-card auth-choices">
        <h2 className="section-title">Что хотите сделать?</h2>
        <a
          className="btn btn-primary"
          href={`${resolveAppBase()}/register?ref=${encodeURIComponent(code)}`}
        >
          Открыть web-версию
        </a>
        <button
          type="button"
          className="btn btn-ghost"
          disabled={downloadState.loading}
          aria-busy={downloadState.loading}
          onClick={() => void handleDownload()}
        >
          {downloadState.loading ? "Готовим загрузку..." : "Скачать приложение"}
        </button>
        <SignInLink className="caption">Уже есть аккаунт? Войти</SignInLink>
      </section>
    </AuthLayout>
  );
}
