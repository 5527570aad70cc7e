import type { Id } from "../records";
import type { DialogRooms } from "./dialogRooms";

/** Gives a function that holds the rooms of the dialogs it is told, and lets go of all others. */
export function heldRooms(rooms: {
  getState(): Pick<DialogRooms, "hold">;
}): (dialogIds: Iterable<Id>) => void {
  const held = new Map<Id, () => void>();
  return (dialogIds) => {
    const wanted = new Set(dialogIds);
    for (const [dialogId, letGo] of held) {
      if (wanted.has(dialogId)) continue;
      letGo();
      held.delete(dialogId);
    }
    for (const dialogId of wanted) {
      if (!held.has(dialogId)) held.set(dialogId, rooms.getState().hold(dialogId));
    }
  };
}
