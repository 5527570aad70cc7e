import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Id } from "../../core/records";
import type { ModerationAction } from "../members/moderation";

export type GuildDialog = {
  readonly name: "moderation";
  readonly action: ModerationAction;
  /** Of the member record. */
  readonly memberId: Id;
};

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
