import { SettingsCard } from "../../ui/settings/SettingsCard";

export function CategoriesTab() {
  return <SettingsCard title="Категории" />;
}
