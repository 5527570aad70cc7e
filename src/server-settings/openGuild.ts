import type { StoreApi } from "zustand";
import type {
  Channel,
  ChannelCategory,
  Guild,
  GuildMember,
  Id,
  PermissionKey,
  Role,
} from "../core/records";

/** What the guild's page knows of it and keeps in step with the service. */
export interface OpenGuild {
  readonly guildId: Id | null;
  readonly guild: Guild | null;
  readonly channels: readonly Channel[];
  readonly categories: readonly ChannelCategory[];
  /** As every member may see them. */
  readonly roles: readonly Role[];
  readonly members: readonly GuildMember[];
  readonly membersState: "loading" | "known" | "failed";
  readonly guildPermissions: ReadonlySet<PermissionKey>;
  readonly updateGuild: (changes: Partial<Guild>) => void;
  /** For what takes the guild from the user. Fails with the refusal. */
  readonly partWith: (request: () => Promise<void>) => Promise<void>;
  readonly upsertCategory: (category: ChannelCategory) => void;
  /** These two never fail. */
  readonly refreshMembers: () => Promise<void>;
  readonly refreshCategories: () => Promise<void>;
  /** Fails with the reason, also for a name that there is already. */
  readonly createCategory: (name: string) => Promise<ChannelCategory>;
}

export type GuildSource = Pick<StoreApi<OpenGuild>, "getState" | "getInitialState" | "subscribe">;
