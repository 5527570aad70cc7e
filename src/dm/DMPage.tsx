import { EmptyPage } from "../ui/EmptyPage";

export default function DMPage() {
  return <EmptyPage title="Диалог" />;
}
