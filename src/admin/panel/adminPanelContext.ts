import { createContext, useContext } from "react";
import type { AdminPanelStores } from "./createAdminPanel";

export const AdminPanelContext = createContext<AdminPanelStores | null>(null);

/** Each tab takes its own store. They live as long as the panel, through every change of tab. */
export function useAdminPanel(): AdminPanelStores {
  const stores = useContext(AdminPanelContext);
  if (!stores) throw new Error("useAdminPanel must be used within AdminPanel");
  return stores;
}
