/*
 * Builds the store for what is open over a conversation. Every action replaces a whole field, so a
 * second menu or picture takes the place of the first, and null means closed.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Id, Message } from "../core/records";
import type { MenuPoint } from "../ui/menu/menuPlace";

export interface OpenMessageMenu {
  at: MenuPoint;
  message: Message;
  /** The picture it was opened on. */
  image?: { url: string; name: string };
}

/** What lies over a conversation. */
export interface OverlaysState {
  readonly messageMenu: OpenMessageMenu | null;
  readonly lightbox: { src: string; alt: string } | null;
  /** Message id to the speed chosen for its sound; forgotten when another place opens. */
  readonly playbackRates: ReadonlyMap<Id, number>;

  readonly openMessageMenu: (menu: OpenMessageMenu) => void;
  readonly closeMessageMenu: () => void;
  readonly openLightbox: (src: string, alt: string) => void;
  readonly closeLightbox: () => void;
  readonly setPlaybackRate: (messageId: Id, rate: number) => void;
  readonly placeChanged: () => void;
}

export function createOverlays(): StoreApi<OverlaysState> {
  return createStore<OverlaysState>((set) => ({
    messageMenu: null,
    lightbox: null,
    playbackRates: new Map(),

    openMessageMenu: (messageMenu) => set({ messageMenu }),
    closeMessageMenu: () => set({ messageMenu: null }),
    openLightbox: (src, alt) => set({ lightbox: { src, alt } }),
    closeLightbox: () => set({ lightbox: null }),
    // A new map instead of a change in the old one: subscribers compare by reference and would
    // miss the latter.
    setPlaybackRate: (messageId, rate) =>
      set(({ playbackRates }) => ({ playbackRates: new Map(playbackRates).set(messageId, rate) })),
    // Resets all three fields together, so no menu, picture or speed of the old place is carried
    // into the next.
    placeChanged: () => set({ messageMenu: null, lightbox: null, playbackRates: new Map() }),
  }));
}
