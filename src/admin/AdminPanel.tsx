import { useContext, useEffect, useState } from "react";
import { getAdminStatus } from "../core/api/administration";
import { pageClock } from "../core/clock";
import { connectSocket, socket } from "../core/gateway/socket";
import { AuthContext } from "../core/session/AuthProvider";
import { LoadingIndicator } from "../ui/LoadingIndicator";
import { AdminFrame } from "./panel/AdminFrame";
import { AdminPanelContext } from "./panel/adminPanelContext";
import { createAdminPanel } from "./panel/createAdminPanel";
import "./AdminPanel.css";

/** The administration of the service. The service itself refuses all of it to whoever is no member of staff. */
export default function AdminPanel() {
  const isAdmin = useAdminStatus();
  if (isAdmin) return <OpenPanel />;
  return (
    <main className="page-shell loading-page">
      {isAdmin === null ? <LoadingIndicator size="lg" /> : <p>Нет доступа.</p>}
    </main>
  );
}

/** Null until the service has answered. */
function useAdminStatus(): boolean | null {
  const [isAdmin, setAdmin] = useState<boolean | null>(null);
  useEffect(() => {
    let isStillHere = true;
    const apply = (allowed: boolean): void => {
      if (isStillHere) setAdmin(allowed);
    };
    getAdminStatus().then(apply, () => apply(false));
    return () => {
      isStillHere = false;
    };
  }, []);
  return isAdmin;
}

function OpenPanel() {
  const session = useContext(AuthContext);
  const [stores] = useState(() =>
    createAdminPanel({
      clock: pageClock,
      gateway: socket,
      connectGateway: connectSocket,
      userId: session?.getState().user?.id ?? null,
    }),
  );
  return (
    <AdminPanelContext value={stores}>
      <AdminFrame />
    </AdminPanelContext>
  );
}
