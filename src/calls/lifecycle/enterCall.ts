import { openByPress } from "../../voice/session/ownWishes";
import type { DmCallType } from "../dmCallState";
import type { CallBase } from "./callBase";
import type { CallLine } from "./callLine";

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
  { store, dependencies, holdCall }: CallBase,
  line: CallLine,
  { isMove = false, beforeJoin = () => {} }: { isMove?: boolean; beforeJoin?: () => void } = {},
): Promise<boolean> {
  const isMine = holdCall();
  const { dialogId, type } = store.getState().callState;
  const { pictures, room } = await line.open();
  if (!isMine() || dialogId === null || type === null) return false;
  // Before anything else that waits: a browser lets the user choose a screen only shortly after his press.
  const picture = isMove ? null : pictures.prepare(type);
  let isIn = false;
  try {
    const [dialog] = await Promise.all([
      store.getState().dialog ?? dependencies.getDialog(dialogId),
      dependencies.connectGateway(),
      // If the user has just hung up and calls again, a late "leave" would take him out of the new call.
      room.othersHaveLeft(),
    ]);
    if (!isMine()) return false;
    if (!store.getState().dialog) store.setState({ dialog });
    beforeJoin();
    isIn = await line.join(dialogId);
    return isIn;
  } finally {
    if (isIn) void picture?.show();
    else picture?.drop();
  }
}
