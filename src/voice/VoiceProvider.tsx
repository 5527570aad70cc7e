import { createContext, type ReactNode, useContext, useEffect, useState } from "react";
import { useSlice } from "../core/useSlice";
import {
  createVoiceStore,
  followAudioDevices,
  followOtherTabs,
  type VoiceContextValue,
  type VoiceStore,
} from "./voiceStore";

export type { VoiceStore } from "./voiceStore";

const VoiceContext = createContext<VoiceStore | null>(null);

/** Stands in the signed-in frame: the voice session's state outlives its pages and ends with it. */
export function VoiceProvider({ children }: { children: ReactNode }) {
  const [store] = useState(createVoiceStore);
  useEffect(() => followAudioDevices(store), [store]);
  useEffect(() => followOtherTabs(store), [store]);
  return <VoiceContext value={store}>{children}</VoiceContext>;
}

/** For what lives outside the views and needs the current value without being drawn. */
export function useVoiceStore(): VoiceStore {
  const store = useContext(VoiceContext);
  if (!store) {
    throw new Error("useVoice must be used within VoiceProvider");
  }
  return store;
}

/** Without a selector the view is drawn again on every change, who speaks included. */
export function useVoice<T = VoiceContextValue>(selector?: (voice: VoiceContextValue) => T): T {
  return useSlice(useVoiceStore(), selector);
}
