/*
 * Creates two sticker stores for a guild page and shares them through a context. The provider
 * tells the sendable store which guild is open, loads it when the sticker tab of the picker opens,
 * and prunes the user's recent stickers as its list changes. A change reported by the pack preview
 * forces the sendable list to load again.
 */
import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { useAuth } from "../../core/session/AuthProvider";
import { pickerRecentsOf } from "../messages/pickerRecents";
import { createSendableStickers } from "../messages/sendableStickers";
import type { SendableStickersState } from "../messages/sendableStickers";
import { createStickerPackPreview } from "../messages/stickerPackPreview";
import type { StickerPackPreviewState } from "../messages/stickerPackPreview";
import { useGuildPage } from "../page/guildPageContext";

interface GuildStickers {
  /** What the user may send here. */
  sendable: StoreApi<SendableStickersState>;
  /** The pack of a sticker that somebody has sent. */
  preview: StoreApi<StickerPackPreviewState>;
}

const GuildStickersContext = createContext<GuildStickers | null>(null);

/**
 * Throws outside the provider, so callers get both stores and need no null check.
 */
export function useGuildStickers(): GuildStickers {
  const stickers = useContext(GuildStickersContext);
  if (!stickers) throw new Error("useGuildStickers must be used within GuildPage");
  return stickers;
}

function createGuildStickers(): GuildStickers {
  const sendable = createSendableStickers();
  const preview = createStickerPackPreview({
    // Runs on a later change, not while the stores are being built; force asks for a load even if
    // a list is there.
    onChange: () => sendable.getState().load({ force: true }),
  });
  return { sendable, preview };
}

export function GuildStickersProvider({ children }: { children: ReactNode }) {
  // The initializer is passed uncalled, so the pair is created once per mounted provider and the
  // context value keeps its identity.
  const [stickers] = useState(createGuildStickers);
  const { sendable } = stickers;
  const { guild, composer } = useGuildPage();
  const userId = useAuth((auth) => auth.user?.id ?? null);
  const guildId = useStore(guild, (state) => state.guild?.id ?? null);
  const isTabOpen = useStore(composer, ({ pickerTab }) => pickerTab === "stickers");

  useEffect(() => {
    // Without a signed-in user the guild is passed as null, even if the page has one open.
    sendable.getState().openGuild(userId === null ? null : guildId);
  }, [sendable, userId, guildId]);

  useEffect(() => {
    if (isTabOpen) void sendable.getState().load();
  }, [sendable, isTabOpen]);

  useEffect(
    () =>
      sendable.subscribe(({ stickers: list }) => {
        // An empty list is skipped, since pruning against it would leave no sticker to keep. The
        // subscription is renewed when userId changes, so the recents of the current user are the
        // ones pruned.
        if (list.length > 0)
          pickerRecentsOf(userId)
            .getState()
            .pruneStickers(list.map(({ id }) => id));
      }),
    [sendable, userId],
  );

  return <GuildStickersContext value={stickers}>{children}</GuildStickersContext>;
}
