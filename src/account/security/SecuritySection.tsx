/*
 * Puts together the security page: when a code is asked for, the devices, the authenticator and
 * the deletion of the account. The cards pass no data to each other; those written out here take
 * their state from the stores of `useAccountSettings`. The deletion opens a dialog from such a
 * store, so its question has to be closed when the page is left.
 */
import { useEffect } from "react";
import { Trash2 } from "lucide-react";
import { useStore } from "zustand";
import type { TwoFactorMode } from "../../core/records";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import type { Choice } from "../../ui/forms/ChoiceField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { useAccountChoice } from "../accountChoice";
import { useAccountSettings } from "../accountSettings";
import { DevicesCard } from "./DevicesCard";
import { TwoFactorCard } from "./TwoFactorCard";
import "./security.css";

/**
 * Each key is the value handed to `choose` when its option is picked, so it has to be a
 * `TwoFactorMode`.
 */
const TWO_FACTOR_MODE_OPTIONS: readonly Choice<TwoFactorMode>[] = [
  { key: "always", label: "Запрашивать каждый раз при авторизации" },
  { key: "ip_change", label: "Запрашивать при смене IP-адреса" },
];

export function SecuritySection() {
  return (
    <>
      <ModeCard />
      <DevicesCard />
      <TwoFactorCard />
      <DangerZone />
    </>
  );
}

/**
 * The mode can be chosen before two-factor protection is on; the hint says that it applies only
 * afterwards.
 */
function ModeCard() {
  // An account without a stored mode is shown as "always", the stricter of the two choices.
  const mode = useAccountChoice(
    useAccountSettings().twoFactorMode,
    ({ twoFactorMode }) => twoFactorMode ?? "always",
  );
  return (
    <SettingsCard title="Подтверждение входа">
      <ChoiceField
        label="Когда запрашивать код"
        hint="Настройка применяется после включения двухфакторной защиты."
        options={TWO_FACTOR_MODE_OPTIONS}
        value={mode.value}
        busy={mode.busy}
        error={mode.error}
        onChoose={(value) => void mode.choose(value)}
      />
    </SettingsCard>
  );
}

/**
 * Pressing the button only opens the question; the deletion itself starts from the dialog's
 * `onConfirm`. The dialog stays while `isAsked` holds, so a failure is shown in it and can be
 * answered with another try.
 */
function DangerZone() {
  const deletion = useStore(useAccountSettings().deletion);
  // Taken out so that the effect below depends on this function alone, which the store creates
  // once. With `deletion` as the dependency, `ask` would change it, the cleanup would run, and the
  // question would close as soon as it opened. While a deletion is running `close` does nothing,
  // so leaving the page then doesn't reset its state.
  const { close } = deletion;
  // Whoever has gone back has said no.
  useEffect(() => close, [close]);
  return (
    <section className="panel settings-card is-danger">
      <SettingsHeading
        level={3}
        eyebrow="Опасная зона"
        title="Удаление учетной записи"
        note="Удаляет профиль, активные сессии и связанные персональные данные. Действие необратимо."
      />
      <p className="muted">
        Перед удалением убедитесь, что у вас не осталось активных подписок и важных данных, которые
        нужно сохранить.
      </p>
      <div className="account-actions">
        <button type="button" className="btn-danger" onClick={deletion.ask}>
          <Trash2 aria-hidden size={18} strokeWidth={1.75} />
          Удалить учетную запись
        </button>
      </div>
      {deletion.isAsked && (
        <ConfirmDialog
          title="Удалить учетную запись?"
          action="Удалить"
          busy={deletion.busy}
          error={deletion.error}
          onConfirm={deletion.confirm}
          onClose={deletion.close}
        >
          Это действие нельзя отменить.
        </ConfirmDialog>
      )}
    </section>
  );
}
