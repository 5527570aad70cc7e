import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import type { StoreApi } from "zustand";
import { socket } from "../gateway/socket";
import { AuthContext } from "../session/AuthProvider";
import { useSlice } from "../useSlice";
import { createDialogRooms } from "./dialogRooms";
import type { DialogRooms } from "./dialogRooms";

/** Holds the store itself, for what lives outside the views. */
export const DialogRoomsContext = createContext<StoreApi<DialogRooms> | null>(null);

export function DialogRoomsProvider({ children }: { children: ReactNode }) {
  const session = useContext(AuthContext);
  if (!session) throw new Error("The rooms of dialogs need AuthProvider above them.");
  const [rooms] = useState(() => createDialogRooms({ gateway: socket, session }));
  useEffect(() => rooms.getState().start(), [rooms]);
  return <DialogRoomsContext value={rooms}>{children}</DialogRoomsContext>;
}

/** The whole value, or a slice: `useDialogRooms((rooms) => rooms.voiceStates.get(dialogId))`. */
export function useDialogRooms<T = DialogRooms>(selector?: (rooms: DialogRooms) => T): T {
  const rooms = useContext(DialogRoomsContext);
  if (!rooms) throw new Error("useDialogRooms must be used within DialogRoomsProvider");
  return useSlice(rooms, selector);
}
