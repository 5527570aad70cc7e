import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import type { Channel, Id } from "../../core/records";
import type { CreationForms } from "../channels/creationForms";
import type { Donation } from "../invites/donation";
import type { CommentsState } from "../posts/commentsStore";
import type { NewPost } from "../posts/newPost";
import type { GuildDialogs } from "./guildDialogsStore";
import type { GuildGates } from "./guildGates";
import type { GuildMaps } from "./guildMaps";
import type { ManagedGuild } from "./managedGuild";
import type { PhoneSheets } from "./phoneSheets";
import type { SettingsWindowState } from "./guildSettingsStore";

/** The stores behind the guild page. They live as long as the page, through every change of guild. */
export interface GuildPageStores {
  guild: StoreApi<ManagedGuild>;
  /** What the user may do, kept in step with the guild, the open channel and the session. */
  gates: StoreApi<GuildGates>;
  maps: StoreApi<GuildMaps>;
  sheets: StoreApi<PhoneSheets>;
  dialogs: StoreApi<GuildDialogs>;
  settings: StoreApi<SettingsWindowState>;
  creationForms: (guildId: Id) => CreationForms;
  donation: (guildId: Id) => StoreApi<Donation>;
  newPost: NewPost;
  comments: StoreApi<CommentsState>;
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
