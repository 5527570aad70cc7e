import { EmptyPage } from "../ui/EmptyPage";

export default function SettingsPage() {
  return <EmptyPage title="Настройки" />;
}
