import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getGuildById } from "../core/api/guilds";
import { isRefused } from "../core/api/refusal";
import type { Id, Path } from "../core/records";

/** Banners that the service leaves out of its lists: only the guild's own record has them. */
export interface GuildBanners {
  readonly known: ReadonlyMap<Id, Path>;
  /** Asks once for each guild, while the page is open. */
  readonly lookFor: (guildId: Id) => Promise<void>;
}

export function createGuildBanners(): StoreApi<GuildBanners> {
  const asked = new Set<Id>();
  return createStore<GuildBanners>((set, get) => ({
    known: new Map(),
    async lookFor(guildId) {
      if (asked.has(guildId)) return;
      asked.add(guildId);
      try {
        const { banner, bannerUrl } = await getGuildById(guildId);
        const found = banner || bannerUrl;
        if (found) set({ known: new Map(get().known).set(guildId, found) });
      } catch (failure) {
        // Without an answer it may be there all the same, for who comes by again.
        if (!isRefused(failure)) asked.delete(guildId);
      }
    },
  }));
}
