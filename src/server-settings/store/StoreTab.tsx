/*
 * Shows a settings card with a title and nothing inside.
 */
import { SettingsCard } from "../../ui/settings/SettingsCard";

export function StoreTab() {
  return <SettingsCard title="Магазин сервера" />;
}
