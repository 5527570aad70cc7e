import { openByPress } from "../../voice/session/ownWishes";
import type { DmCallType } from "../dmCallState";
import type { CallBase } from "./callBase";
import type { CallLine } from "./callLine";

/** A press on a call button lets the others hear the user, and see him in a video call. A screen he still chooses. */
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
  // Now: only within moments of a press does a browser let the user choose a screen.
  const picture = isMove ? null : pictures.prepare(type);
  let isIn = false;
  try {
    const [dialog] = await Promise.all([
      store.getState().dialog ?? dependencies.getDialog(dialogId),
      dependencies.connectGateway(),
      // Whoever hangs up and calls again at once would be taken out of the new call.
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
