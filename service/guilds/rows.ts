import type {
  ChannelType,
  Frame,
  Id,
  Path,
  PermissionKey,
  PermissionOverride,
  PublicCategory,
  Time,
} from "../../src/core/records";
import type { Service } from "../kernel/service";
import { defineTable } from "../kernel/world";

/** What is kept of a guild; the records for clients are made of it next to the code that sends them. */
export interface GuildRow {
  id: Id;
  name: string;
  description: string;
  image: Path | null;
  banner: Path | null;
  background: Path | null;
  ownerId: Id;
  createdAt: Time;
  tag: string | null;
  tagColor: string | null;
  isOfficial: boolean;
  isPublic: boolean;
  publicCategory: PublicCategory | null;
  /** Null before the first PRO; it stays when PRO has run out. Without an end it never does. */
  pro: { until: Time | null } | null;
  mainChannelId: Id | null;
  systemChannelId: Id | null;
  coinsBalance: number;
  /** 0 while achievements are locked. */
  achievementLimit: number;
  boughtStickers: number;
  voiceParticipantLimit: number;
  tagsEnabled: boolean;
  gifAvatarEnabled: boolean;
  ownedAvatarFrames: Frame[];
  avatarFrame: Frame | null;
}

export interface MemberRow {
  id: Id;
  guildId: Id;
  userId: Id;
  /** Without "@everyone", which all members hold. */
  roleIds: Id[];
  joinedAt: Time;
  mutedUntil: Time | null;
  deafenedUntil: Time | null;
}

/** Of somebody who left while he was muted or deafened: what still stands when he comes back. */
export type LeaverRow = Pick<
  MemberRow,
  "id" | "guildId" | "userId" | "mutedUntil" | "deafenedUntil"
>;

export interface RoleRow {
  id: Id;
  guildId: Id;
  name: string;
  color: string | null;
  position: number;
  hoist: boolean;
  mentionable: boolean;
  permissions: PermissionKey[];
}

export interface CategoryRow {
  id: Id;
  guildId: Id;
  name: string;
  position: number;
  overrides: PermissionOverride[];
}

export interface ChannelRow {
  id: Id;
  guildId: Id;
  categoryId: Id | null;
  name: string;
  type: ChannelType;
  position: number;
  overrides: PermissionOverride[];
}

export interface BanRow {
  id: Id;
  guildId: Id;
  userId: Id;
  reason: string | null;
  until: Time | null;
}

/** A link, open to whoever has it. */
export interface InviteRow {
  id: Id;
  guildId: Id;
  code: string;
  createdAt: Time;
  usedCount: number;
  /** 0: no limit. */
  maxUses: number;
  expiresAt: Time | null;
}

/** An invitation from one user to another. */
export interface InvitationRow {
  id: Id;
  guildId: Id;
  fromId: Id;
  toId: Id;
  createdAt: Time;
}

export const guilds = defineTable<GuildRow>("guilds");
export const members = defineTable<MemberRow>("guildMembers");
export const leavers = defineTable<LeaverRow>("guildLeavers");
export const roles = defineTable<RoleRow>("guildRoles");
export const categories = defineTable<CategoryRow>("guildCategories");
export const channels = defineTable<ChannelRow>("guildChannels");

export const bans = defineTable<BanRow>("guildBans");
export const invites = defineTable<InviteRow>("guildInvites");
export const invitations = defineTable<InvitationRow>("guildInvitations");

export const EVERYONE = "@everyone";

/** What goes with a guild when it is deleted. */
export const OF_GUILDS = [
  members,
  leavers,
  roles,
  categories,
  channels,
  bans,
  invites,
  invitations,
];

/** The guilds that somebody is a member of. */
export function guildsOf(service: Service, userId: Id): GuildRow[] {
  return members(service)
    .where("userId", userId)
    .map((member) => guilds(service).get(member.guildId)!);
}
