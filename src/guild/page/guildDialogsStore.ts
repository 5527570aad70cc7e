import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { GuildMember, Id } from "../../core/records";
import type { ModerationAction, VoiceModerationAction } from "../members/sanctions";

export type GuildDialog =
  | {
      readonly name: "moderation";
      readonly action: ModerationAction;
      readonly member: GuildMember;
    }
  | {
      readonly name: "voice-moderation";
      readonly action: VoiceModerationAction;
      readonly member: GuildMember;
    }
  | { readonly name: "new-channel"; readonly categoryId: Id }
  /** With `thenChannel` it is the first step to a channel. */
  | { readonly name: "new-category"; readonly thenChannel: boolean }
  | { readonly name: "channel-settings"; readonly channelId: Id }
  | { readonly name: "invitation" | "donation" };

/** The dialogs of the guild page, of which one shows at a time. */
export interface GuildDialogs {
  readonly current: GuildDialog | null;
  readonly open: (dialog: GuildDialog) => void;
  /** Does nothing when another one shows by now. */
  readonly close: (dialog: GuildDialog) => void;
}

export function createGuildDialogs(): StoreApi<GuildDialogs> {
  return createStore<GuildDialogs>((set, get) => ({
    current: null,
    open: (current) => set({ current }),
    close: (dialog) => get().current === dialog && set({ current: null }),
  }));
}
