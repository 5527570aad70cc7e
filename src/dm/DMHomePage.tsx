import { EmptyPage } from "../ui/EmptyPage";

export default function DMHomePage() {
  return <EmptyPage title="Сообщения" />;
}
