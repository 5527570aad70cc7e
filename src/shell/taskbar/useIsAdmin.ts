import { useContext, useEffect, useState } from "react";
import { getAdminStatus } from "../../core/api/administration";
import { askShell } from "../../core/desktopShell";
import { AuthContext } from "../../core/session/AuthProvider";

/** Whether the user belongs to the service's staff; the desktop shell is told as well. */
export function useIsAdmin(): boolean {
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
    getAdminStatus().then(apply, () => apply(false));
    return () => {
      current = false;
      // Signing out takes the taskbar away together with the user.
      if (!session?.getState().user) {
        tellShell(false);
      }
    };
  }, [session]);

  return isAdmin;
}

function tellShell(allowed: boolean): void {
  void askShell((shell) => shell.setAdminAccess?.(allowed));
}
