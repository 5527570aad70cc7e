import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { DialogRoomsContext } from "../core/dialogs/DialogRoomsProvider";
import { NotificationsContext } from "../core/notices/NotificationsProvider";
import { AuthContext } from "../core/session/AuthProvider";
import { useSlice } from "../core/useSlice";
import { useCallUiStore } from "../voice/CallUiProvider";
import type { RoomState } from "../voice/session/roomState";
import { MemberSounds } from "../voice/stage/MemberSounds";
import { useVoiceStore } from "../voice/VoiceProvider";
import { callPageDependencies } from "./callPageDependencies";
import type { CallSession } from "./callSession";
import { createDmCall } from "./createDmCall";
import type { DmCall } from "./createDmCall";
import type { DmCallContextValue, DmCallStore } from "./dmCallStore";
import { fetchCallParts } from "./fetchCallParts";
import type { CallDependencies } from "./lifecycle/callBase";

export type { DmCallContextValue } from "./dmCallStore";

/** Holds the store, so that a change redraws only who reads the changed slice. */
export const DmCallContext = createContext<DmCallStore | null>(null);

/** For the call's own view. */
type DmCallStores = Pick<DmCall, "store" | "media" | "session">;
const DmCallMediaContext = createContext<DmCallStores | null>(null);

/** Stands in the signed-in frame: a call outlives its pages and ends with the sign-in. */
export function DmCallProvider({ children }: { children: ReactNode }) {
  const dependencies = useCallDependencies();
  const [call] = useState(() => createDmCall(dependencies));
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
    tellUser: (notice) => notices.getState().pushSystemNotification(notice),
  });
}

/** The whole value, or the selected slice of it. */
export function useDmCall<T = DmCallContextValue>(selector?: (call: DmCallContextValue) => T): T {
  const call = useContext(DmCallContext);
  if (!call) {
    throw new Error("useDmCall must be used within DmCallProvider");
  }
  return useSlice(call, selector);
}

/** What is heard and seen of the call. It changes with every word: select what is drawn. */
export function useDmCallMedia<T>(selector: (media: RoomState) => T): T {
  return useSlice(useDmCallStores().media, selector);
}

/** Null until the first call has loaded it. */
export function useDmCallSession(): CallSession | null {
  return useStore(useDmCallStores().session);
}

/** The stores themselves, for whoever follows the call in a store of his own. */
export function useDmCallStores(): DmCallStores {
  const call = useContext(DmCallMediaContext);
  if (!call) {
    throw new Error("useDmCallMedia must be used within DmCallProvider");
  }
  return call;
}
