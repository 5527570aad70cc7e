import { EmptyPage } from "../ui/EmptyPage";

export default function InviteJoinPage() {
  return <EmptyPage title="Приглашение" />;
}
