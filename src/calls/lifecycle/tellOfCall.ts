import type { Id } from "../../core/records";
import type { CallBase, CallDependencies } from "./callBase";

/** In a notice, which is seen on every page. */
export function tellOfCall(
  { tellUser }: CallDependencies,
  dialogId: Id | null,
  text: string,
): void {
  tellUser({
    title: "Звонок",
    text,
    actionPath: `/dm/${dialogId}`,
    collapseKey: `call-alert:${dialogId}`,
    category: "call-alert",
    desktop: false,
    isOwnDoing: true,
  });
}

/** The call's own view tells it too, so it is only for a user who has another page open. */
export function tellElsewhere(
  { store, dependencies }: Pick<CallBase, "store" | "dependencies">,
  text: string,
): void {
  const { dialogId } = store.getState().callState;
  if (dialogId === null || dependencies.isDialogOpen(dialogId)) return;
  tellOfCall(dependencies, dialogId, text);
}
