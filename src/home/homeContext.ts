/*
 * Hands the home store down the tree and gives hooks to read it. Guilds and dialogs are stores
 * inside that store, so their hooks subscribe to the inner one and follow its changes alone.
 */
import { createContext, useContext } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Reading } from "../core/api/reading";
import type { Dialog, Guild } from "../core/records";
import type { HomeState } from "./homeStore";

export const HomeContext = createContext<StoreApi<HomeState> | null>(null);

export function useHome(): StoreApi<HomeState> {
  const home = useContext(HomeContext);
  // The context starts as null, so a missing provider is reported here by name.
  if (!home) throw new Error("useHome must be used within HomePage");
  return home;
}

export function useGuilds(): Reading<readonly Guild[]> {
  return useStore(useHome().getState().guilds);
}

export function useDialogs(): Reading<readonly Dialog[]> {
  return useStore(useHome().getState().dialogs);
}
