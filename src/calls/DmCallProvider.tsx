import { createContext, useContext, useState } from "react";
import type { ReactNode } from "react";
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { useSlice } from "../core/useSlice";
import { DEFAULT_DM_CALL_STATE } from "./dmCallState";
import type { DmCallState } from "./dmCallState";

/** The call as the screens outside it see it. */
export interface DmCallContextValue {
  callState: DmCallState;
}

/** Holds the store, so that a change redraws only who reads the changed slice. */
export const DmCallContext = createContext<StoreApi<DmCallContextValue> | null>(null);

export function DmCallProvider({ children }: { children: ReactNode }) {
  const [call] = useState(() =>
    createStore<DmCallContextValue>(() => ({ callState: DEFAULT_DM_CALL_STATE })),
  );
  return <DmCallContext value={call}>{children}</DmCallContext>;
}

/** The whole value, or the selected slice of it. */
export function useDmCall<T = DmCallContextValue>(selector?: (call: DmCallContextValue) => T): T {
  const call = useContext(DmCallContext);
  if (!call) {
    throw new Error("useDmCall must be used within DmCallProvider");
  }
  return useSlice(call, selector);
}
