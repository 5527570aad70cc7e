import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { GuildMessage, Id } from "../core/records";

export interface MessageMenu {
  /** Where the pointer was, in the window. */
  x: number;
  y: number;
  message: GuildMessage;
  /** The picture it was opened on. */
  image?: { url: string; name: string };
}

/** What lies over the guild page. */
export interface OverlaysState {
  /** On a phone the channels wait in a sheet. */
  readonly channelsSheetOpen: boolean;
  readonly messageMenu: MessageMenu | null;
  readonly lightbox: { src: string; alt: string } | null;
  /** Message id to the speed chosen for its sound; forgotten when another channel opens. */
  readonly playbackRates: ReadonlyMap<Id, number>;

  readonly openChannelsSheet: () => void;
  readonly closeChannelsSheet: () => void;
  readonly openMessageMenu: (menu: MessageMenu) => void;
  readonly closeMessageMenu: () => void;
  readonly openLightbox: (src: string, alt: string) => void;
  readonly closeLightbox: () => void;
  readonly setPlaybackRate: (messageId: Id, rate: number) => void;
  /** Another channel or guild is open now. */
  readonly channelChanged: () => void;
}

export function createOverlays(): StoreApi<OverlaysState> {
  return createStore<OverlaysState>((set) => ({
    channelsSheetOpen: false,
    messageMenu: null,
    lightbox: null,
    playbackRates: new Map(),

    openChannelsSheet: () => set({ channelsSheetOpen: true }),
    closeChannelsSheet: () => set({ channelsSheetOpen: false }),
    openMessageMenu: (messageMenu) => set({ messageMenu }),
    closeMessageMenu: () => set({ messageMenu: null }),
    openLightbox: (src, alt) => set({ lightbox: { src, alt } }),
    closeLightbox: () => set({ lightbox: null }),
    setPlaybackRate: (messageId, rate) =>
      set(({ playbackRates }) => ({ playbackRates: new Map(playbackRates).set(messageId, rate) })),
    channelChanged: () =>
      set({ channelsSheetOpen: false, messageMenu: null, playbackRates: new Map() }),
  }));
}
