import { createContext, useContext } from "react";
import { useSlice } from "../../core/useSlice";
import type { ScreenPicker } from "../../voice/pictures/screen-picker/screenPicker";
import type { RoomInvites } from "../invites/roomInvites";
import type { GuildRoomState } from "./guildRoomState";
import type { GuildVoiceRoom } from "./guildVoiceRoom";
import type { RoomView, RoomViewState } from "../view/roomView";

/** The one voice room, for the views inside it. */
export interface OpenRoom {
  readonly room: GuildVoiceRoom;
  readonly view: RoomView;
  readonly invites: RoomInvites;
  readonly picker: ScreenPicker;
  readonly close: () => void;
}

export const VoiceRoomContext = createContext<OpenRoom | null>(null);

export function useVoiceRoom(): OpenRoom {
  const open = useContext(VoiceRoomContext);
  if (!open) throw new Error("useVoiceRoom must be used within VoicePanel");
  return open;
}

/** Select what is drawn and no more: the room's state changes with every word that is spoken. */
export function useRoomState<T>(selector: (state: GuildRoomState) => T): T {
  return useSlice(useVoiceRoom().room.state, selector);
}

export function useRoomView<T>(selector: (view: RoomViewState) => T): T {
  return useSlice(useVoiceRoom().view.state, selector);
}
