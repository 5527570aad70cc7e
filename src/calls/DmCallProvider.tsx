/*
 * Creates the call object, starts it, and hands it down through two contexts: its store for the
 * call's state and actions, and the object itself for media. While the call has a session, the
 * sounds of its room's members play beside the children, whatever page these show.
 */
import { useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { DialogRoomsContext } from "../core/dialogs/DialogRoomsProvider";
import { NotificationsContext } from "../core/notices/NotificationsProvider";
import { AuthContext } from "../core/session/AuthProvider";
import { useCallUiStore } from "../voice/CallUiProvider";
import { MemberSounds } from "../voice/stage/MemberSounds";
import { useVoiceStore } from "../voice/VoiceProvider";
import { callPageDependencies } from "./callPageDependencies";
import { createDmCall } from "./createDmCall";
import { DmCallContext, DmCallMediaContext } from "./dmCallContext";
import { fetchCallParts } from "./fetchCallParts";
import type { CallDependencies } from "./lifecycle/callBase";

/** Stands in the signed-in frame: a call outlives its pages and ends with the sign-in. */
export function DmCallProvider({ children }: { children: ReactNode }) {
  const dependencies = useCallDependencies();
  // The state keeps the call of the first render; dependencies are built again on later renders,
  // but this call never sees them.
  const [call] = useState(() => createDmCall(dependencies));
  // start returns the function that stops the call, which React runs as the clean-up on unmount.
  useEffect(() => call.start(), [call]);
  useEffect(fetchCallParts, []);
  const session = useStore(call.session);
  return (
    <DmCallContext value={call.store}>
      <DmCallMediaContext value={call}>
        {children}
        {session && <MemberSounds room={session.room} />}
      </DmCallMediaContext>
    </DmCallContext>
  );
}

function useCallDependencies(): CallDependencies {
  const session = useContext(AuthContext);
  const rooms = useContext(DialogRoomsContext);
  const notices = useContext(NotificationsContext);
  const voice = useVoiceStore();
  const callUi = useCallUiStore();
  if (!session || !rooms)
    throw new Error("Calls need the session and the rooms of dialogs above them.");
  return callPageDependencies({
    session,
    voice,
    callUi,
    rooms,
    // Asks for the state at the moment of the notice, so the provider needs no subscription to
    // notices.
    tellUser: (notice) => notices.getState().pushSystemNotification(notice),
  });
}
