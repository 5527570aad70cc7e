/*
 * Builds the view of a running call and shares it by context with the panel, the volume menu and
 * the screen picker. The panel is drawn through a portal into the host element, so with no host it
 * vanishes while the view goes on following the call.
 */
import { useContext, useEffect, useState } from "react";
import { createPortal } from "react-dom";
import { pageClock } from "../../core/clock";
import { AuthContext } from "../../core/session/AuthProvider";
import { ScreenPickerWindow } from "../../voice/pictures/screen-picker/ScreenPickerWindow";
import { useDmCall, useDmCallSession, useDmCallStores } from "../dmCallContext";
import { CallPanel } from "./CallPanel";
import { createCallView } from "./callView";
import { CallViewContext } from "./callViewContext";
import { createFullView } from "./fullView";
import { createPersonCards } from "./personCards";
import { VolumeMenu } from "./VolumeMenu";

/** The call as long as it lasts. It is seen while there is a place for it. */
export default function OpenCall({ host }: { host: HTMLElement | null }) {
  const stores = useDmCallStores();
  const account = useContext(AuthContext);
  if (!account) throw new Error("A call needs AuthProvider above it.");
  // The initializer runs once per mount: the stage choice and the card timers live in these
  // objects and would be lost if a render made them anew.
  const [open] = useState(() => {
    const full = createFullView();
    const cards = createPersonCards(pageClock);
    return { full, cards, view: createCallView({ ...stores, account, full, cards }) };
  });
  // The function that follow returns becomes the effect's cleanup.
  useEffect(() => open.view.getState().follow(), [open]);
  return (
    <CallViewContext value={open}>
      {host && createPortal(<CallPanel />, host)}
      <VolumeMenu />
      <CallScreenPicker />
    </CallViewContext>
  );
}

function CallScreenPicker() {
  const picker = useDmCallSession()?.picker;
  const rings = useDmCall(({ callState }) => callState.status === "incoming");
  return picker && !rings && <ScreenPickerWindow picker={picker} />;
}
