/*
 * Keeps what lies over the guild page in one store, where `set` replaces the fields it names and
 * leaves the others. Both sheet flags are written in one update, so opening one sheet closes the
 * other.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { OverlaysState } from "./overlaysState";

export function createOverlays(): StoreApi<OverlaysState> {
  return createStore<OverlaysState>((set) => ({
    channelsSheetOpen: false,
    membersSheetOpen: false,
    messageMenu: null,
    lightbox: null,
    playbackRates: new Map(),

    openChannelsSheet: () => set({ channelsSheetOpen: true, membersSheetOpen: false }),
    openMembersSheet: () => set({ channelsSheetOpen: false, membersSheetOpen: true }),
    closeSheets: () => set({ channelsSheetOpen: false, membersSheetOpen: false }),
    openMessageMenu: (messageMenu) => set({ messageMenu }),
    closeMessageMenu: () => set({ messageMenu: null }),
    openLightbox: (src, alt) => set({ lightbox: { src, alt } }),
    closeLightbox: () => set({ lightbox: null }),
    // The map is copied because subscribers compare by identity: a rate written into the old map
    // would go unnoticed.
    setPlaybackRate: (messageId, rate) =>
      set(({ playbackRates }) => ({ playbackRates: new Map(playbackRates).set(messageId, rate) })),

    channelChanged: () =>
      set({
        channelsSheetOpen: false,
        membersSheetOpen: false,
        messageMenu: null,
        playbackRates: new Map(),
      }),
  }));
}
