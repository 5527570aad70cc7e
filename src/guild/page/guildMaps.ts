import type { GuildMember, Id, Role } from "../../core/records";

/** How a member is written in messages and in the typing line. */
export interface MemberMeta {
  username: string;
  displayName: string;
  /** Of the most senior role. */
  color: string | null;
  avatar: string | null;
  roles: readonly Role[];
}

export interface VoicePlace {
  channelId: Id;
  channelName: string;
  guildId: Id;
  guildName: string | null;
}

/** Lookups over the open guild, made anew only when what they are made of has changed. */
export interface GuildMaps {
  readonly memberMetaById: ReadonlyMap<Id, MemberMeta>;
  /** By the user's id. */
  readonly memberByUserId: ReadonlyMap<Id, GuildMember>;
  readonly roleById: ReadonlyMap<Id, Role>;
  /** By the name in lower case; of two with one name the later counts, here and below. */
  readonly roleByName: ReadonlyMap<string, Role>;
  readonly memberByName: ReadonlyMap<string, GuildMember>;
  readonly mentionRegex: RegExp;
  readonly voiceChannelByUserId: ReadonlyMap<Id, VoicePlace>;
}
