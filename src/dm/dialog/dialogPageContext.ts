import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import type { Id } from "../../core/records";
import type { Chat } from "../../messages/createChat";
import type { GroupAdministration } from "./group/groupAdministration";
import type { MessageQuestions } from "./questions/messageQuestions";
import type { ReadMarks } from "./reading/readMarks";

/** The stores behind the page of a dialog. They stay while one dialog takes the place of another. */
export interface DialogPageStores {
  chat: Chat;
  readMarks: StoreApi<ReadMarks>;
  questions: StoreApi<MessageQuestions>;
  group: StoreApi<GroupAdministration>;
  /** Shows one dialog until the result is called. */
  open: (dialogId: Id) => () => void;
}

export const DialogPageContext = createContext<DialogPageStores | null>(null);

export function useDialogPage(): DialogPageStores {
  const stores = useContext(DialogPageContext);
  if (!stores) throw new Error("useDialogPage must be used within DialogPage");
  return stores;
}
