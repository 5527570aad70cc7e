import { createScreenPicker } from "../../voice/pictures/screen-picker/screenPicker";
import { qualityProbes } from "../../voice/session/connectionQuality";
import { createVoiceRoom } from "../../voice/session/createVoiceRoom";
import type { RoomDependencies } from "../../voice/session/roomDependencies";
import type { CallSession } from "../callSession";
import type { CallBase } from "../lifecycle/callBase";
import { callKind } from "./callKind";
import { callPictures } from "./callPictures";
import { missingSound } from "./missingSound";
import { followCallQuality } from "./qualitySnapshots";

export function openCallSession(call: CallBase, dependencies: RoomDependencies): CallSession {
  const room = createVoiceRoom(
    dependencies,
    callKind(call, () => sound.readListsSoon()),
  );
  const sound = missingSound(call, room);
  const pictures = callPictures(call, room);
  const quality = qualityProbes(room);
  followCallQuality(call, room, quality);
  return {
    room,
    pictures,
    quality,
    picker: createScreenPicker({
      ...pictures,
      isScreenOn: () => call.media.getState().screenOn,
      account: dependencies.session,
      onClose: room.onClose,
    }),
  };
}
