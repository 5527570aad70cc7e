import type { StoreApi } from "zustand";
import type { DialogRooms } from "../../core/dialogs/dialogRooms";
import { heldRooms } from "../../core/dialogs/heldRooms";
import type { Dialog } from "../../core/records";

/** Keeps the room of every listed dialog, so that its messages and calls are told here. */
export function holdRooms(
  list: StoreApi<{ dialogs: readonly Dialog[] }>,
  rooms: { getState(): Pick<DialogRooms, "hold"> },
): () => void {
  const hold = heldRooms(rooms);
  const unsubscribe = list.subscribe((next, last) => {
    if (next.dialogs !== last.dialogs) hold(next.dialogs.map(({ id }) => id));
  });
  return () => {
    unsubscribe();
    hold([]);
  };
}
