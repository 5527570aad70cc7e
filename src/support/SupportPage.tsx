import { EmptyPage } from "../ui/EmptyPage";

export default function SupportPage() {
  return <EmptyPage title="Поддержка" />;
}
