/*
 * Shows that the address is unconfirmed, with a button that sends the letter again, and what came
 * of sending it.
 */
import { useStore } from "zustand";
import { useAuth } from "../../core/session/AuthProvider";
import { pressOnce } from "../../ui/pressOnce";
import { ErrorText } from "../../ui/states/ErrorText";
import { useAccountSettings } from "../accountSettings";

/** Stands there while the address waits for its confirmation, or while there is something to say of it. */
export function EmailConfirmation() {
  const { busy, message, error, send } = useStore(useAccountSettings().emailLetter);
  // A missing user and a null date both count as not confirmed.
  const isConfirmed = useAuth((auth) => Boolean(auth.user?.emailVerifiedAt));
  // A confirmed address alone doesn't hide the box: "Email уже подтвержден." must stay readable
  // after the refreshed account has brought the date.
  if (isConfirmed && !message && !error) return null;
  return (
    <div className="raised account-letter">
      {!isConfirmed && (
        <>
          <p className="grow">Email не подтвержден</p>
          <button
            type="button"
            className="btn-ghost btn-small"
            {...pressOnce(() => void send(), busy)}
          >
            {busy ? "Отправляем..." : "Отправить письмо"}
          </button>
        </>
      )}
      {message && <output className="muted">{message}</output>}
      <ErrorText>{error}</ErrorText>
    </div>
  );
}
