import type { CallBase } from "./callBase";

/** What the call's own view says would be lost on whoever has another page open. */
export function tellElsewhere(
  { store, dependencies }: Pick<CallBase, "store" | "dependencies">,
  text: string,
): void {
  const { dialogId } = store.getState().callState;
  if (dialogId === null || dependencies.isDialogOpen(dialogId)) return;
  dependencies.tellUser({
    title: "Звонок",
    text,
    actionPath: `/dm/${dialogId}`,
    collapseKey: `call-alert:${dialogId}`,
    category: "call-alert",
    desktop: false,
    isOwnDoing: true,
  });
}
