import { useEffect, useState } from "react";
import { getAdminStatus } from "../../core/api/administration";
import { askShell } from "../../core/desktopShell";
import { toId } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";

/** Whether the user belongs to the service's staff; the desktop shell is told as well. */
export function useIsAdmin(): boolean {
  const userId = useAuth((auth) => toId(auth.user?.id));
  const [isAdmin, setAdmin] = useState(false);

  useEffect(() => {
    let current = true;
    const apply = (allowed: boolean) => {
      if (current) {
        setAdmin(allowed);
        void askShell((shell) => shell.setAdminAccess?.(allowed));
      }
    };
    if (userId === null) {
      apply(false);
    } else {
      getAdminStatus().then(apply, () => apply(false));
    }
    return () => {
      current = false;
    };
  }, [userId]);

  return isAdmin;
}
