/*
 * Builds all that one call needs while it is open: the voice room, the watch for missing sound,
 * the pictures, the quality probes and the screen picker. The room comes first, since the others
 * are built on it and follow its state. Two helpers tie the parts to the call's status: one closes
 * the picker when the call is over, the other renews a broken connection once the call is
 * answered.
 */
import { createScreenPicker } from "../../voice/pictures/screen-picker/screenPicker";
import type { ScreenPicker } from "../../voice/pictures/screen-picker/screenPicker";
import { qualityProbes } from "../../voice/session/line/connectionQuality";
import { createVoiceRoom } from "../../voice/session/createVoiceRoom";
import type { RoomDependencies } from "../../voice/session/roomDependencies";
import { CONNECTION_LOST } from "../../voice/session/roomState";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import { readVoiceSettings } from "../../voice/settings/voiceSettings";
import type { CallSession } from "../callSession";
import type { CallBase } from "../lifecycle/callBase";
import { callKind } from "./callKind";
import { callPictures } from "./callPictures";
import { missingSound } from "./missingSound";
import { followCallQuality } from "./qualitySnapshots";

export function openCallSession(call: CallBase, dependencies: RoomDependencies): CallSession {
  // They may have changed since the client was opened; from now on the room follows them.
  call.media.setState({ settings: readVoiceSettings() });
  // The room needs a way to ask for the lists, and the watch that reads them needs the room. The
  // arrow function breaks the circle: it looks up sound only when it is called, which must not
  // happen before the next statement has run.
  const room = createVoiceRoom(
    dependencies,
    callKind(call, () => sound.readListsSoon()),
  );
  const sound = missingSound(call, room);
  const pictures = callPictures(call, room);
  mendOnceAnswered(call, room);
  const quality = qualityProbes(room);
  followCallQuality(call, room, quality);
  const picker = createScreenPicker({
    ...pictures,
    isScreenOn: () => call.media.getState().screenOn,
    account: dependencies.session,
    onClose: room.onClose,
  });
  closeWithCall(call, picker);
  return { room, pictures, quality, picker };
}

/** A start that fails because the call has ended would open the picker again, for the next call. */
function closeWithCall({ store, follow, onClose }: CallBase, { state }: ScreenPicker): void {
  function close(): void {
    const { screenShareDialogOpen } = state.getState();
    // Closing the dialog notifies the subscriber below, which calls this again; by then the dialog
    // is closed, so it ends there.
    if (store.getState().callState.status === "idle" && screenShareDialogOpen) {
      state.setState({ screenShareDialogOpen: false });
    }
  }
  // Two causes are needed: here the call ends while the dialog is open, and below the dialog opens
  // after the call has already ended.
  follow(() => [store.getState().callState.status], close);
  onClose(state.subscribe(close));
}

/** While nobody had answered, a broken way to the server had to do. */
function mendOnceAnswered({ store, follow }: CallBase, room: VoiceRoom): void {
  follow(
    () => [store.getState().callState.status === "connected"],
    (isConnected) => {
      const { sendTransport, recvTransport } = room.session;
      const states = [sendTransport?.connectionState, recvTransport?.connectionState];
      // A transport that doesn't exist yet has an undefined state and doesn't count as broken. One
      // broken transport of the two is enough.
      const isBroken = states.some((state) => state === "failed" || state === "disconnected");
      if (isConnected && isBroken) room.recovery.triggerVoiceReconnect(CONNECTION_LOST);
    },
  );
}
