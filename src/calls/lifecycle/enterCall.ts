import type { Id } from "../../core/records";
import { openByPress } from "../../voice/session/ownWishes";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import type { DmCallType } from "../dmCallState";
import type { CallBase } from "./callBase";

/** A press on a call button opens the microphone, and the camera for a video call. A screen has to be chosen first. */
export function openByCallButton({ media }: CallBase, type: DmCallType): void {
  openByPress(media, "microphone");
  if (type === "video") openByPress(media, "camera");
}

/**
 * From the press of a button into the voice room of the call's dialog. True when the user is in it, false
 * when the call is over meanwhile; fails with the reason. After a move he goes on showing what he showed.
 */
export async function enterCall(
  call: CallBase,
  { isMove = false, beforeJoin = () => {} }: { isMove?: boolean; beforeJoin?: () => void } = {},
): Promise<boolean> {
  const { store, dependencies } = call;
  const isMine = call.holdCall();
  const { dialogId, type } = store.getState().callState;
  const { pictures, room } = await call.openSession();
  if (!isMine() || dialogId === null || type === null) return false;
  // Before anything else that waits: a browser lets the user choose a screen only shortly after his press.
  const picture = isMove ? null : pictures.prepare(type);
  let isIn = false;
  try {
    const [dialog] = await Promise.all([
      store.getState().dialog ?? dependencies.getDialog(dialogId),
      dependencies.awaitGateway(),
      // If the user has just hung up and calls again, a late "leave" would take him out of the new call.
      room.othersHaveLeft(),
    ]);
    if (!isMine()) return false;
    if (!store.getState().dialog) store.setState({ dialog });
    beforeJoin();
    isIn = await join(call, room, dialogId);
    return isIn;
  } finally {
    if (isIn) void picture?.show();
    else picture?.drop();
  }
}

function join(call: CallBase, room: VoiceRoom, dialogId: Id): Promise<boolean> {
  const isMine = call.holdCall();
  return new Promise((resolve, reject) => {
    const ends = [
      call.onSessionEvent((event) => {
        if (event.type === "ready") settle(() => resolve(isMine()));
        else if (event.type === "failed") settle(() => reject(event.error));
      }),
      call.store.subscribe(() => {
        if (!isMine()) settle(() => resolve(false));
      }),
    ];
    function settle(how: () => void): void {
      for (const end of ends) end();
      how();
    }
    room.changeRoom(dialogId);
    void room.startVoice();
  });
}
