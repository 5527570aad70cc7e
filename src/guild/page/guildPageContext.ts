import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import type { Channel } from "../../core/records";
import type { ComposerState } from "../../messages/composer/composerStore";
import type { FeedState } from "../../messages/feed/feedStore";
import type { SendableStickersState } from "../../messages/picker/sendableStickers";
import type { StickerPackPreviewState } from "../../messages/picker/stickerPackPreview";
import type { GuildGates } from "./guildGates";
import type { GuildMaps } from "./guildMaps";
import type { GuildState } from "./guildState";
import type { OverlaysState } from "../../messages/overlaysStore";

/** The stores behind the guild page. They live as long as the page, through every change of guild. */
export interface GuildPageStores {
  guild: StoreApi<GuildState>;
  /** What the user may do, kept in step with the guild, the open channel and the session. */
  gates: StoreApi<GuildGates>;
  maps: StoreApi<GuildMaps>;
  feed: StoreApi<FeedState>;
  composer: StoreApi<ComposerState>;
  overlays: StoreApi<OverlaysState>;
  /** What the user may send here. */
  stickers: StoreApi<SendableStickersState>;
  /** The pack of a sticker that somebody has sent. */
  stickerPack: StoreApi<StickerPackPreviewState>;
  /** The user presses a channel: it opens, and a voice channel is joined. */
  selectChannel: (channel: Channel) => void;
}

export const GuildPageContext = createContext<GuildPageStores | null>(null);

/** Views take the store they draw from and select the slice they need. */
export function useGuildPage(): GuildPageStores {
  const stores = useContext(GuildPageContext);
  if (!stores) throw new Error("useGuildPage must be used within GuildPage");
  return stores;
}
