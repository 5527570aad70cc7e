import { createContext, useContext } from "react";
import type { DialogPageStores } from "./createDialogPage";

export const DialogPageContext = createContext<DialogPageStores | null>(null);

export function useDialogPage(): DialogPageStores {
  const stores = useContext(DialogPageContext);
  if (!stores) throw new Error("useDialogPage must be used within DialogPage");
  return stores;
}
