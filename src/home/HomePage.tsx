import { EmptyPage } from "../ui/EmptyPage";

export default function HomePage() {
  return <EmptyPage title="Главная" />;
}
