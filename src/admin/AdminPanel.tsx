import { EmptyPage } from "../ui/EmptyPage";

export default function AdminPanel() {
  return <EmptyPage title="Админ-панель" />;
}
