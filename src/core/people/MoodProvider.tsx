/*
 * Creates one mood store per mounted provider and passes the store itself down by context, so a
 * changed mood does not change the context's value. `useMood` reads that store and throws without
 * a provider above it.
 */
import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import type { StoreApi } from "zustand";
import { pageClock } from "../clock";
import { AuthContext } from "../session/AuthProvider";
import { useSlice } from "../useSlice";
import { createMood } from "./moodStore";
import type { MoodState } from "./moodStore";

const MoodContext = createContext<StoreApi<MoodState> | null>(null);

export function MoodProvider({ children }: { children: ReactNode }) {
  const session = useContext(AuthContext);
  if (!session) throw new Error("The mood needs AuthProvider above it.");
  // Later renders keep this store, and with it the words that still wait for a pause.
  const [mood] = useState(() => createMood({ session, clock: pageClock }));
  // `start` returns the effect's cleanup: unmounting stops the following and sends what still
  // waits.
  useEffect(() => mood.getState().start(), [mood]);
  return <MoodContext value={mood}>{children}</MoodContext>;
}

/** The whole value, or the selected slice of it: `useMood(moodOf)` is the mood that others see. */
export function useMood<T = MoodState>(selector?: (value: MoodState) => T): T {
  const mood = useContext(MoodContext);
  if (!mood) throw new Error("useMood must be used within MoodProvider");
  return useSlice(mood, selector);
}
