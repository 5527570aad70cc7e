import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import type { ComposerState } from "./composerState";
import type { FeedState } from "./feedState";
import type { GuildState } from "./guildState";
import type { OverlaysState } from "./overlaysState";

/** The stores behind the guild page. They live as long as the page, through every change of guild. */
export interface GuildPageStores {
  guild: StoreApi<GuildState>;
  feed: StoreApi<FeedState>;
  composer: StoreApi<ComposerState>;
  overlays: StoreApi<OverlaysState>;
}

export const GuildPageContext = createContext<GuildPageStores | null>(null);

/** Views take the store they draw from and select the slice they need. */
export function useGuildPage(): GuildPageStores {
  const stores = useContext(GuildPageContext);
  if (!stores) throw new Error("useGuildPage must be used within GuildPage");
  return stores;
}
