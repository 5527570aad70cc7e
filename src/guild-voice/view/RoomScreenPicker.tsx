/*
 * Builds the screen picker for a room, and shows its window only while the room is connected and
 * streaming is permitted. The picker lives outside the component, so unmounting the window doesn't
 * discard it.
 */
import { createScreenPicker } from "../../voice/pictures/screen-picker/screenPicker";
import type { ScreenPicker } from "../../voice/pictures/screen-picker/screenPicker";
import { ScreenPickerWindow } from "../../voice/pictures/screen-picker/ScreenPickerWindow";
import type { GuildVoiceRoom } from "../room/guildVoiceRoom";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";

/** An open picker hides while the member can't show anything, and comes back when he can again. */
export function RoomScreenPicker() {
  const { picker } = useVoiceRoom();
  const canShare = useRoomState((state) => state.connected && state.voicePermissions.stream);
  return canShare && <ScreenPickerWindow picker={picker} />;
}

export function roomScreenPicker(room: GuildVoiceRoom): ScreenPicker {
  return createScreenPicker({
    ...room.screenShare,
    ...room.camera,
    // Asked at call time, so the picker sees the present state and not that of its making.
    isScreenOn: () => room.state.getState().screenOn,
    account: room.dependencies.session,
    onClose: room.onClose,
  });
}
