import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { Form, FormErrorText, SubmitButton } from "../ui/forms/Form";
import { TextField } from "../ui/forms/TextField";
import { Modal } from "../ui/Modal";
import { takeFocus } from "../ui/usePopup";
import type { Topup } from "./topup";

const TOPUP_PRESET_AMOUNTS = [300, 500, 1000, 2000];

export function TopupDialog({ topup }: { topup: StoreApi<Topup> }) {
  const { amount, busy, isLeaving, error, changeAmount, pay, close } = useStore(topup);
  // What has been asked for leads to the payment: nothing calls it off before there is a way there.
  const isHeld = busy && !isLeaving;
  return (
    <Modal
      title="Пополнение кошелька"
      onClose={close}
      closeOnEscape={!isHeld}
      closeOnPress={!isHeld}
      closeButton={!isHeld}
    >
      <p className="muted">Сумма будет зачислена на баланс после успешной оплаты.</p>
      <Form busy={busy} error={error} onSubmit={pay}>
        {/* A field for numbers would take no comma, and some of them no letters to complain about. */}
        <TextField
          ref={takeFocus}
          label="Сумма (₽)"
          name="amount"
          inputMode="decimal"
          autoComplete="off"
          placeholder="Например: 500"
          value={amount}
          // Not disabled: the keyboard stays, to mend the sum that was refused.
          readOnly={busy}
          onText={changeAmount}
        />
        <div className="store-presets">
          {TOPUP_PRESET_AMOUNTS.map((preset) => (
            <button
              key={preset}
              type="button"
              className="btn-ghost btn-small"
              disabled={busy}
              onClick={() => changeAmount(String(preset))}
            >
              {preset} ₽
            </button>
          ))}
        </div>
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" disabled={isHeld} onClick={close}>
            Отмена
          </button>
          <SubmitButton>{busy ? "Создание платежа..." : "Перейти к оплате"}</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
