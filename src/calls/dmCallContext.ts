import { createContext, useContext } from "react";
import { useStore } from "zustand";
import { useSlice } from "../core/useSlice";
import type { RoomState } from "../voice/session/roomState";
import type { CallSession } from "./callSession";
import type { DmCall } from "./createDmCall";
import type { DmCallContextValue, DmCallStore } from "./dmCallStore";

/** Holds the store, so that a change redraws only who reads the changed slice. */
export const DmCallContext = createContext<DmCallStore | null>(null);

/** For the call's own view. */
type DmCallStores = Pick<DmCall, "store" | "media" | "session">;
export const DmCallMediaContext = createContext<DmCallStores | null>(null);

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
