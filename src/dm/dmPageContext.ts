import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import { useSlice } from "../core/useSlice";
import type { FriendRequests } from "./sections/friendRequests";
import type { NewGroup } from "./groups/newGroup";
import type { DialogActions } from "./list/dialogActions";
import type { DialogList } from "./list/dialogList";
import type { DialogSearch } from "./search/dialogSearch";

/** The stores that all pages of the direct messages share. They live from the first of these pages to the last. */
export interface DMPageStores {
  dialogs: StoreApi<DialogList>;
  search: StoreApi<DialogSearch>;
  /** What the menus of the list do. */
  actions: StoreApi<DialogActions>;
  requests: StoreApi<FriendRequests>;
  newGroup: StoreApi<NewGroup>;
}

export const DMPageContext = createContext<DMPageStores | null>(null);

export function useDMPage(): DMPageStores {
  const stores = useContext(DMPageContext);
  if (!stores) throw new Error("useDMPage must be used within DMPage");
  return stores;
}

/** A slice of the list of dialogs: `useDialogList((list) => list.dialogOf(dialogId))`. */
export function useDialogList<T>(selector: (list: DialogList) => T): T {
  return useSlice(useDMPage().dialogs, selector);
}
