import type { StoreApi } from "zustand";
import type { Clock } from "../core/clock";
import type { Guild, Id } from "../core/records";
import type { AuthContextValue } from "../core/session/AuthProvider";
import type { GuildSource } from "./openGuild";
import type { SettingsRights } from "./rights";
import type { Steps } from "./steps";

/** What the store of each tab is handed. */
export interface SettingsDependencies {
  /** The settings are about this guild as long as they live; another one has its own. */
  readonly guildId: Id;
  /** The guild's page, which may show another guild by the time a reply comes. */
  readonly guild: GuildSource;
  /** Lays a reply over the guild's record, as long as the page shows this guild. */
  readonly updateGuild: (changes: Partial<Guild>) => void;
  readonly session: Pick<StoreApi<AuthContextValue>, "getState" | "subscribe">;
  readonly rights: Pick<StoreApi<SettingsRights>, "getState" | "subscribe">;
  /** Of the line below the tabs. What it has done shows as "Готово" over the page. */
  readonly steps: StoreApi<Steps>;
  readonly clock: Clock;
}
