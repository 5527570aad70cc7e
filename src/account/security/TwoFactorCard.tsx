/*
 * Draws the authenticator card in one of three forms: a button to begin, the secret with a field
 * for its first code, or a field for the code that switches protection off. Which one appears
 * follows from the session's user and from the `setup` in the two-factor store. The forms keep no
 * state of their own: they read the store, call its actions and change again when the store or the
 * session does.
 */
import { useStore } from "zustand";
import { useAuth } from "../../core/session/AuthProvider";
import { CopyButton } from "../../ui/CopyButton";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { pressOnce } from "../../ui/pressOnce";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ErrorText } from "../../ui/states/ErrorText";
import { useAccountSettings } from "../accountSettings";
import { QrCode } from "./QrCode";

/** Switches the codes of an authenticator on and off. */
export function TwoFactorCard() {
  // Comes from the session and not from the two-factor store, so the card turns only once the user
  // has been read anew. No user counts as not enabled.
  const isEnabled = useAuth((auth) => Boolean(auth.user?.twoFactorEnabled));
  // Selects `setup` alone, so that typing a code, which changes `otp` in the same store, doesn't
  // redraw the whole card.
  const setup = useStore(useAccountSettings().twoFactor, (state) => state.setup);
  // Only an element so far; it is rendered when protection is off. With protection on, a leftover
  // `setup` has no effect on what is shown.
  const begun = setup ? <Confirmation /> : <Beginning />;
  return (
    <SettingsCard
      title="Google Authenticator"
      note={
        isEnabled
          ? "Двухфакторная защита включена."
          : "Подключите Google Authenticator, чтобы защитить учетную запись."
      }
    >
      {isEnabled ? <Protection /> : begun}
    </SettingsCard>
  );
}

/**
 * `begin` fills `setup` when it succeeds, and that makes the card replace this button with the
 * confirmation. After a failure the button stays, with the error beside it.
 */
function Beginning() {
  const { busy, begin } = useStore(useAccountSettings().twoFactor);
  return (
    <div className="account-actions">
      <button type="button" className="btn" {...pressOnce(() => void begin(), busy)}>
        Подключить
      </button>
      <Outcome />
    </div>
  );
}

function Confirmation() {
  const { setup, busy, error, confirm, tellCopied } = useStore(useAccountSettings().twoFactor);
  // The assertion holds because the card renders this form only while `setup` is set; rendered
  // elsewhere it would throw on null. `otpauthUrl` may still be null, and then the picture and the
  // link are left out and the secret has to be copied or typed.
  const { secret, otpauthUrl } = setup!;
  return (
    <Form busy={busy} error={error} className="account-two-factor" onSubmit={confirm}>
      <div className="field">
        Секретный ключ
        <code className="account-secret">{secret}</code>
      </div>
      {otpauthUrl && (
        <QrCode text={otpauthUrl} alt="QR-код Google Authenticator">
          <p className="caption">Отсканируйте QR-код в приложении.</p>
        </QrCode>
      )}
      <div className="account-actions">
        <CopyButton text={secret} onCopied={tellCopied} />
        {otpauthUrl && (
          <a className="btn-ghost" href={otpauthUrl}>
            Открыть ссылку
          </a>
        )}
      </div>
      <CodeField />
      <div className="account-actions">
        <SubmitButton>Подтвердить</SubmitButton>
        <Outcome />
      </div>
    </Form>
  );
}

/**
 * Switching off takes a current code as well, through the same field and the same `otp` as the
 * confirmation.
 */
function Protection() {
  const { busy, error, disable } = useStore(useAccountSettings().twoFactor);
  return (
    <Form busy={busy} error={error} onSubmit={disable}>
      <CodeField />
      <div className="account-actions">
        <SubmitButton className="btn-danger">Отключить</SubmitButton>
        <Outcome />
      </div>
    </Form>
  );
}

/**
 * Keeps the text as typed, blanks included; they are removed only when the code is sent.
 */
function CodeField() {
  // The store itself is needed here, not just its state, since the field both subscribes to `otp`
  // and writes it.
  const { twoFactor } = useAccountSettings();
  return (
    <TextField
      label="Код из приложения"
      name="otp"
      inputMode="numeric"
      autoComplete="one-time-code"
      placeholder="000000"
      value={useStore(twoFactor, ({ otp }) => otp)}
      onText={(otp) => twoFactor.setState({ otp })}
    />
  );
}

/**
 * `output` is a live region, so screen readers announce a new message. It stays in place while
 * empty, because a region inserted together with its text may go unannounced.
 */
function Outcome() {
  const { message, error } = useStore(useAccountSettings().twoFactor);
  return (
    <>
      <ErrorText>{error}</ErrorText>
      <output className="muted">{message}</output>
    </>
  );
}
