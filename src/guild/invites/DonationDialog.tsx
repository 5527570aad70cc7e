/*
 * Shows the form with which a member donates Coins, with his balance above it. The form's state
 * and actions come from the guild page's donation for this guild, and the dialog only draws them.
 * Submitting calls donate; when the form raises isAsked, a second dialog asks whether to send
 * again, and only its confirmation calls donateAgain.
 */
import { useEffect } from "react";
import { formatCoins } from "../../core/amounts";
import type { Id } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { NumberField } from "../../ui/forms/NumberField";
import { useForm } from "../../ui/forms/useForm";
import { Modal } from "../../ui/Modal";
import { showAnswer, takeFocus } from "../../ui/usePopup";
import { useGuildPage } from "../page/guildPageContext";
import "./invites.css";

interface Props {
  guildId: Id;
  onClose: () => void;
}

/** A member gives some of his Coins to the guild. */
export function DonationDialog({ guildId, onClose }: Props) {
  const { form, field } = useForm(useGuildPage().donation(guildId));
  const { busy, error, notice, isAsked, donate, donateAgain, closeQuestion, begin } = form;
  // Whatever begin returns serves as the effect's cleanup, so it must be a function or nothing.
  useEffect(() => begin(), [begin]);
  // Read from the session and not from the form, so the line above the field follows the user's
  // record.
  const balance = useAuth((auth) => auth.user?.coinsBalance);
  // What is on its way can't be taken back.
  const close = (): void => {
    // Guards both the modal's own closing and the cancel button. That button is only marked
    // aria-disabled, which does not stop clicks, so without this check it would close the dialog
    // in the middle of a donation.
    if (!busy) onClose();
  };
  return (
    <Modal title="Поддержать сервер" onClose={close}>
      <p className="muted tabular">Баланс: {formatCoins(balance)}</p>
      <Form busy={busy} error={error} onSubmit={donate}>
        <NumberField
          ref={takeFocus}
          label="Сколько Coins хотите передать серверу"
          placeholder="Например: 250"
          {...field("amount")}
        />
        <FormErrorText />
        {notice && (
          <output ref={showAnswer} className="donation-notice tabular">
            {notice}
          </output>
        )}
        <div className="modal-actions">
          <button
            type="button"
            className="btn-ghost"
            aria-disabled={busy || undefined}
            onClick={close}
          >
            Отмена
          </button>
          <SubmitButton>{busy ? "Отправляем..." : "Поддержать"}</SubmitButton>
        </div>
      </Form>
      {isAsked && (
        <ConfirmDialog
          title="Поддержать ещё раз?"
          action="Поддержать"
          isFinal={false}
          onConfirm={donateAgain}
          onClose={closeQuestion}
        >
          На прошлую отправку сервис не ответил, и Coins могли уже дойти. Сверьтесь с балансом,
          прежде чем повторять.
        </ConfirmDialog>
      )}
    </Modal>
  );
}
