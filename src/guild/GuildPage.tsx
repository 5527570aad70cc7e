import { EmptyPage } from "../ui/EmptyPage";

export default function GuildPage() {
  return <EmptyPage title="Сервер" />;
}
