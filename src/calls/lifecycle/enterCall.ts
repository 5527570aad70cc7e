import type { CallBase } from "./callBase";
import type { CallLine } from "./callLine";

/**
 * From the press of a button into the voice room of the call's dialog. True when the user is in it, false
 * when the call is over meanwhile; fails with the reason.
 */
export async function enterCall(
  { store, dependencies, holdCall }: CallBase,
  line: CallLine,
  beforeJoin: () => void = () => {},
): Promise<boolean> {
  const isMine = holdCall();
  const { dialogId, type } = store.getState().callState;
  const { pictures, room } = await line.open();
  if (!isMine() || dialogId === null || type === null) return false;
  // Now: only within moments of a press does a browser let the user choose a screen.
  const picture = pictures.prepare(type);
  let isIn = false;
  try {
    const [dialog] = await Promise.all([
      store.getState().dialog ?? dependencies.getDialog(dialogId),
      dependencies.connectGateway(),
      // Whoever hangs up and calls again at once would be taken out of the new call.
      room.othersHaveLeft(),
    ]);
    if (!isMine()) return false;
    store.setState({ dialog });
    beforeJoin();
    isIn = await line.join(dialogId);
    return isIn;
  } finally {
    if (isIn) void picture.show();
    else picture.drop();
  }
}
