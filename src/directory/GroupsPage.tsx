import { EmptyPage } from "../ui/EmptyPage";

export default function GroupsPage() {
  return <EmptyPage title="Серверы" />;
}
