import { EmptyPage } from "../ui/EmptyPage";

export default function StorePage() {
  return <EmptyPage title="Магазин" />;
}
