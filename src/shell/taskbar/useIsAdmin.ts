import { useContext, useEffect, useState } from "react";
import { getAdminStatus } from "../../core/api/administration";
import { askShell } from "../../core/desktopShell";
import { toId } from "../../core/recordFields";
import { AuthContext, useAuth } from "../../core/session/AuthProvider";

/** Whether the user belongs to the service's staff; the desktop shell is told as well. */
export function useIsAdmin(): boolean {
  const userId = useAuth((auth) => toId(auth.user?.id));
  const session = useContext(AuthContext);
  const [isAdmin, setAdmin] = useState(false);

  useEffect(() => {
    let current = true;
    const apply = (allowed: boolean) => {
      if (current) {
        setAdmin(allowed);
        tellShell(allowed);
      }
    };
    if (userId === null) {
      apply(false);
    } else {
      getAdminStatus().then(apply, () => apply(false));
    }
    return () => {
      current = false;
      // Signing out takes the taskbar away together with the user.
      if (userId !== null && !session?.getState().user) {
        tellShell(false);
      }
    };
  }, [session, userId]);

  return isAdmin;
}

function tellShell(allowed: boolean): void {
  void askShell((shell) => shell.setAdminAccess?.(allowed));
}
