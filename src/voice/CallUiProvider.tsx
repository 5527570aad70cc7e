import { createContext, type ReactNode, useContext, useState } from "react";
import { type CallUiContextValue, type CallUiStore, createCallUiStore } from "./callUiStore";
import { useSlice } from "../core/useSlice";

export type { CallHud, VoiceQualityStats } from "./callHud";
export type { CallUiStore } from "./callUiStore";

const CallUiContext = createContext<CallUiStore | null>(null);

export function CallUiProvider({ children }: { children: ReactNode }) {
  const [store] = useState(createCallUiStore);
  return <CallUiContext value={store}>{children}</CallUiContext>;
}

/** For what lives outside the views and needs the current value without being drawn. */
export function useCallUiStore(): CallUiStore {
  const store = useContext(CallUiContext);
  if (!store) {
    throw new Error("useCallUi must be used within CallUiProvider");
  }
  return store;
}

/**
 * The heads-up record changes several times a second while a key is held or a slider moves: select
 * the members that are drawn, `useCallUi((callUi) => callUi.hud?.micMuted)`.
 */
export function useCallUi<T = CallUiContextValue>(selector?: (callUi: CallUiContextValue) => T): T {
  return useSlice(useCallUiStore(), selector);
}
