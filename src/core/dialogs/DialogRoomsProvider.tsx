import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import type { StoreApi } from "zustand";
import { socket } from "../gateway/socket";
import { NotificationsContext } from "../notices/NotificationsProvider";
import { useSlice } from "../useSlice";
import { whenChanged } from "../whenChanged";
import { createDialogRooms } from "./dialogRooms";
import type { DialogRooms } from "./dialogRooms";
import { heldRooms } from "./heldRooms";

/** Holds the store itself, for what lives outside the views. */
export const DialogRoomsContext = createContext<StoreApi<DialogRooms> | null>(null);

export function DialogRoomsProvider({ children }: { children: ReactNode }) {
  const [rooms] = useState(() => createDialogRooms(socket));
  useEffect(() => rooms.getState().start(), [rooms]);
  const notices = useContext(NotificationsContext);
  // Only there is it told that a message was deleted, and by some services that the user has read it elsewhere.
  useEffect(() => {
    const hold = heldRooms(rooms);
    const endHolding = whenChanged(
      [notices],
      () => [notices.getState().dialogCounters],
      (unread) => hold(unread.keys()),
    );
    return () => {
      endHolding();
      hold([]);
    };
  }, [rooms, notices]);
  return <DialogRoomsContext value={rooms}>{children}</DialogRoomsContext>;
}

/** The whole value, or a slice: `useDialogRooms((rooms) => rooms.voiceStates.get(dialogId))`. */
export function useDialogRooms<T = DialogRooms>(selector?: (rooms: DialogRooms) => T): T {
  const rooms = useContext(DialogRoomsContext);
  if (!rooms) throw new Error("useDialogRooms must be used within DialogRoomsProvider");
  return useSlice(rooms, selector);
}
