import { createStore } from "zustand";
import type { Dialog, Id } from "../../core/records";
import type { DialogList } from "../list/dialogList";

/** For tests: a group of Ира (7), who owns it, Борис (2) and Вера (3). */
export function aGroup(fields: Partial<Dialog> = {}): Dialog {
  return {
    id: 5,
    isGroup: true,
    name: "Поход",
    owner: { id: 7 },
    participants: [
      { id: 7, username: "Ира" },
      { id: 2, username: "Борис" },
      { id: 3, username: "Вера" },
    ],
    ...fields,
  };
}

type Held = Pick<DialogList, "dialogs" | "dialogOf" | "put" | "reload">;

/** For tests: the list of dialogs, as far as the page of one needs it. */
export function heldDialogs(...dialogs: Dialog[]) {
  return createStore<Held>((set, get) => ({
    dialogs,
    dialogOf: (id: Id | null) => get().dialogs.find((dialog) => dialog.id === id) ?? null,
    put: (changed) =>
      set({ dialogs: get().dialogs.map((one) => (one.id === changed.id ? changed : one)) }),
    reload() {},
  }));
}
