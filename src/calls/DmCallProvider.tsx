import { createContext, useContext, useState } from "react";
import type { ReactNode } from "react";
import { useSlice } from "../core/useSlice";
import { createDmCall } from "./dmCallStore";
import type { DmCallContextValue, DmCallStore } from "./dmCallStore";

export type { DmCallContextValue } from "./dmCallStore";

/** Holds the store, so that a change redraws only who reads the changed slice. */
export const DmCallContext = createContext<DmCallStore | null>(null);

export function DmCallProvider({ children }: { children: ReactNode }) {
  const [call] = useState(createDmCall);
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
