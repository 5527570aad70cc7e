/*
 * Shows a settings card with a title and nothing in it.
 */
import { SettingsCard } from "../../ui/settings/SettingsCard";

export function StickersTab() {
  return <SettingsCard title="Стикеры сервера" />;
}
