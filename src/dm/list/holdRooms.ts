import type { StoreApi } from "zustand";
import type { DialogRooms } from "../../core/dialogs/dialogRooms";
import type { Dialog, Id } from "../../core/records";

/**
 * Keeps the room of every listed dialog, so that its messages and calls are told here. The order of the
 * list changes with each message and means nothing: only what comes and goes does.
 */
export function holdRooms(
  list: StoreApi<{ dialogs: readonly Dialog[] }>,
  rooms: { getState(): Pick<DialogRooms, "hold"> },
): () => void {
  const held = new Map<Id, () => void>();

  function follow(): void {
    const listed = new Set(list.getState().dialogs.map(({ id }) => id));
    for (const [dialogId, letGo] of held) {
      if (listed.has(dialogId)) continue;
      letGo();
      held.delete(dialogId);
    }
    for (const dialogId of listed) {
      if (!held.has(dialogId)) held.set(dialogId, rooms.getState().hold(dialogId));
    }
  }

  const unsubscribe = list.subscribe((next, last) => {
    if (next.dialogs !== last.dialogs) follow();
  });
  return () => {
    unsubscribe();
    for (const letGo of held.values()) letGo();
  };
}
