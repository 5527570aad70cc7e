import { useContext, useEffect, useState } from "react";
import { Link } from "react-router";
import { getAdminStatus } from "../core/api/administration";
import { untilAnswered } from "../core/api/sendOnce";
import { allTickets } from "../core/api/support";
import { pageClock } from "../core/clock";
import { holdPageWhile } from "../core/holdPageWhile";
import { AuthContext } from "../core/session/AuthProvider";
import { keptTickets } from "../core/tickets/keptTickets";
import { LoadingIndicator } from "../ui/LoadingIndicator";
import { DeadEnd } from "../ui/states/DeadEnd";
import { AdminFrame } from "./panel/AdminFrame";
import { AdminPanelContext } from "./panel/adminPanelContext";
import { createAdminPanel } from "./panel/createAdminPanel";
import "./AdminPanel.css";

/** The administration of the service. The service itself refuses all of it to whoever is no member of staff. */
export default function AdminPanel() {
  const isAdmin = useAdminStatus();
  if (isAdmin) return <OpenPanel />;
  if (isAdmin === null) {
    return (
      <main className="page-shell loading-page">
        <LoadingIndicator size="lg" />
      </main>
    );
  }
  return (
    <DeadEnd title="Нет доступа.">
      <Link className="btn" to="/homepage">
        На главную
      </Link>
    </DeadEnd>
  );
}

/** Null until the service has answered. */
function useAdminStatus(): boolean | null {
  const [isAdmin, setAdmin] = useState<boolean | null>(null);
  useEffect(() => {
    let isStillHere = true;
    const ask = async (): Promise<boolean | null> => (isStillHere ? getAdminStatus() : null);
    untilAnswered(ask).then(setAdmin, () => setAdmin(false));
    return () => {
      isStillHere = false;
    };
  }, []);
  return isAdmin;
}

function OpenPanel() {
  const session = useContext(AuthContext)!;
  const [stores] = useState(() =>
    createAdminPanel({
      clock: pageClock,
      tickets: staffTicketsOf(session),
      userId: session.getState().user?.id ?? null,
    }),
  );
  useEffect(
    () => holdPageWhile(stores.stickers, ({ upload }) => upload.file !== null),
    [stores.stickers],
  );
  return (
    <AdminPanelContext value={stores}>
      <AdminFrame />
    </AdminPanelContext>
  );
}

const staffTicketsOf = keptTickets("staff", allTickets, {
  answer: "Не удалось отправить ответ.",
  open: "Не удалось обновить статус тикета.",
  closed: "Не удалось обновить статус тикета.",
});
