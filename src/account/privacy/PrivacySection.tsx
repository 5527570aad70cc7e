/*
 * Gathers the choices about what others see of the user and what the client sends. They travel by
 * three routes: the status goes through the session, last seen through an account choice, and the
 * invite policy and telemetry through the localPrivacy store.
 */
import { useStore } from "zustand";
import { STATUS_OPTIONS } from "../../core/presence/statusOptions";
import type { UserStatus } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { SwitchRow } from "../../ui/Switch";
import { useAccountChoice } from "../accountChoice";
import { useAccountSettings } from "../accountSettings";
import { GameActivityCard } from "./GameActivityCard";
import { INVITE_OPTIONS, LAST_SEEN_OPTIONS } from "./privacyOptions";
import "./privacy.css";

export function PrivacySection() {
  const { localPrivacy } = useAccountSettings();
  const { sendsTelemetry, switchTelemetry } = useStore(localPrivacy);
  return (
    <>
      <VisibilityCard />
      <section className="panel settings-card">
        <SwitchRow
          label="Передавать данные для улучшения Velmora"
          note="Анонимная статистика помогает улучшать продукт."
          isOn={sendsTelemetry}
          onSwitch={switchTelemetry}
        />
      </section>
      <GameActivityCard />
    </>
  );
}

function VisibilityCard() {
  const settings = useAccountSettings();
  // Stands in while there is no user or the user has no status.
  const status = useAuth((auth) => auth.user?.status) ?? "online";
  const setStatus = useAuth((auth) => auth.setStatus);
  // A new value shows at once and gives way to the account's own when the request ends. While one
  // is on its way, choose ignores another. An account without the setting counts as datetime.
  const lastSeen = useAccountChoice(
    settings.lastSeen,
    ({ lastSeenVisibility }) => lastSeenVisibility ?? "datetime",
  );
  const { invitePolicy, chooseInvitePolicy } = useStore(settings.localPrivacy);

  // The catch is needed because nobody awaits this call: without it, a refused change would
  // surface as an unhandled rejection.
  function chooseStatus(next: UserStatus): void {
    setStatus(next).catch(() => {
      // The session has taken the status back, and the field shows it.
    });
  }

  return (
    <section className="panel settings-card account-fields">
      <ChoiceField label="Статус" options={STATUS_OPTIONS} value={status} onChoose={chooseStatus} />
      <ChoiceField
        label="Последний раз в сети"
        options={LAST_SEEN_OPTIONS}
        value={lastSeen.value}
        busy={lastSeen.busy}
        error={lastSeen.error}
        onChoose={(value) => void lastSeen.choose(value)}
      />
      <ChoiceField
        label="Кто может приглашать на серверы"
        hint="Пока используется только в интерфейсе."
        options={INVITE_OPTIONS}
        value={invitePolicy}
        onChoose={chooseInvitePolicy}
      />
    </section>
  );
}
