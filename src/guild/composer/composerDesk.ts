import type { StoreApi } from "zustand/vanilla";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { AuthUser, Id } from "../../core/records";
import type { FeedState } from "../feed/feedStore";
import type { GuildState } from "../page/guildState";
import type { ComposerState } from "./composerState";
import type { VoiceMedia } from "./voiceRecorder";

export interface ComposerSurroundings {
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  /** Tells what the user may do in the open channel. */
  guild: {
    getState(): Pick<
      GuildState,
      "guild" | "activeChannel" | "guildPermissions" | "channelPermissions"
    >;
    subscribe(listener: () => void): () => void;
  };
  feed: { getState(): Pick<FeedState, "followOwnMessage"> };
  /** The page's own unless a test says otherwise, like the one below. */
  clock?: Clock;
  media?: VoiceMedia;
}

/** What every part of the composer works with. */
export interface ComposerDesk extends Required<ComposerSurroundings> {
  get: () => ComposerState;
  set: (changes: Partial<ComposerState>) => void;
  subscribe: StoreApi<ComposerState>["subscribe"];
  openChannelId: () => Id | null;
  /** The open channel, or null where the user may not write. */
  writableChannelId: () => Id | null;
}
