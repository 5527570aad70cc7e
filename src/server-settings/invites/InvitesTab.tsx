import { SettingsCard } from "../../ui/settings/SettingsCard";

export function InvitesTab() {
  return <SettingsCard title="Приглашения" />;
}
