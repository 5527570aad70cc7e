import { useEffect } from "react";
import { createPortal } from "react-dom";
import { useMatch } from "react-router";
import { useStore } from "zustand";
import { askShell } from "../core/desktopShell";
import { callHost } from "../core/dialogs/callHost";
import { toId } from "../core/recordFields";
import { clientPart, useClientPart } from "../ui/clientPart";
import { useIsPageCovered } from "../ui/overlay";
import { useDmCall } from "./dmCallContext";
import { IncomingCall } from "./view/IncomingCall";

/** Stage, cards and picker are needed by whoever is in a call. */
const openCall = clientPart<{ host: HTMLElement | null }>(
  "dm-call-view",
  () => import("./view/OpenCall"),
);

/**
 * Shows the call: on the page of its dialog in the place that the page keeps for it. Elsewhere it is heard, the
 * taskbar steers it, and a window asks for an answer while it rings; also where something lies over that place.
 */
export function DmCallOverlay() {
  const status = useDmCall(({ callState }) => callState.status);
  const isPrompted = useDmCall((call) => call.desktopCallPromptKey !== null);
  const { View: OpenCall, failed } = useClientPart(openCall, status !== "idle");
  const place = useCallPlace();
  // The window that asks goes where the place can be seen.
  const isCovered = useIsPageCovered(".ringing-window");
  useLeftoverFullscreen();
  if (status === "idle") return null;

  const rings = status === "incoming";
  const host = rings && (isPrompted || isCovered) ? null : place;
  return (
    <>
      {OpenCall && <OpenCall host={host} />}
      {rings && !isPrompted && (!host || failed) && <IncomingCall />}
      {!rings && host && failed && createPortal(<LoadFailure />, host)}
    </>
  );
}

/** Null while another page is open than that of the call's dialog. */
function useCallPlace(): HTMLElement | null {
  const dialogId = useDmCall(({ callState }) => callState.dialogId);
  const openId = toId(useMatch("/dm/:id")?.params.id);
  const host = useStore(callHost, ({ element }) => element);
  return openId !== null && openId === dialogId ? host : null;
}

/** A page that was loaded anew in the middle of a call left the window as large as it was. */
function useLeftoverFullscreen(): void {
  useEffect(() => {
    void askShell((shell) =>
      shell.isDesktop ? shell.windowControls?.setFullscreen?.(false) : undefined,
    );
  }, []);
}

function LoadFailure() {
  const endCall = useDmCall((call) => call.endCall);
  return (
    <div className="list-state" role="alert">
      <p>Не удалось показать звонок.</p>
      <div className="modal-actions">
        <button type="button" className="btn-danger" onClick={endCall}>
          Завершить
        </button>
        <button type="button" className="btn-ghost" onClick={() => void openCall.load()}>
          Повторить
        </button>
      </div>
    </div>
  );
}
