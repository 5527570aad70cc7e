/**
 * The records that travel between the client and the service, under the service's own field names.
 * A missing field and null mean the same. Where a deployed service may use another name for a field,
 * the other names stand in the types that end in `Aliases` and are read in recordFields.ts only.
 */

export type Id = number;
/** ISO 8601. */
export type Time = string;
/** Where an uploaded file is stored; `resolveMediaUrl` or `buildApiUrl` makes an address of it. */
export type Path = string;

export interface CursorPage<T> {
  items: T[];
  nextCursor: Id | null;
  hasMore: boolean;
}

// People

export type UserStatus = "online" | "idle" | "dnd" | "offline";
export type MoodId = "win" | "aggressive" | "indifferent" | "shoot" | "cry" | "custom";
export interface UserMood {
  id: MoodId;
  emoji: string;
  label: string;
}

/** A game being played. */
export interface PresenceActivity {
  name: string;
  application: string;
  details: string;
  startedAt: Time;
}

export type LastSeenVisibility = "datetime" | "date" | "hidden";
export type ProfileEffect = "midnightOrbit";

/** What decides whether a paid tier is active: a past end date switches it off, without one the flag counts. */
export interface AccountTiers {
  isPartner?: boolean | null;
  subscriptionPremium?: boolean | null;
  subscriptionPremiumUntil?: Time | null;
  subscriptionPro?: boolean | null;
  subscriptionProUntil?: Time | null;
}

export interface UserAliases {
  image?: Path | null;
  tag?: string | null;
  guildTag?: string | null;
  tagColor?: string | null;
  guildTagColor?: string | null;
}

export interface UserSummary extends AccountTiers, UserAliases {
  id: Id;
  username: string;
  avatar?: Path | null;
  cover?: Path | null;
  status?: UserStatus | null;
  lastSeenAt?: Time | null;
  lastSeenVisibility?: LastSeenVisibility | null;
  mood?: UserMood | null;
  activeProfileEffect?: ProfileEffect | null;
  /** Exactly false hides the tag. */
  showProTag?: boolean | null;
  preferredTag?: string | null;
  preferredTagColor?: string | null;
}

export interface Experience {
  experiencePoints: number;
  experienceLevel: number;
  experienceInLevel: number;
  experienceRequiredForNextLevel: number;
  experienceToNextLevel: number;
  /** 0 to 1. */
  experienceProgress: number;
}

export type TwoFactorMode = "always" | "ip_change";

export interface AuthUser extends UserSummary, Experience {
  email: string;
  emailVerifiedAt?: Time | null;
  /** Roubles. */
  walletBalance: number;
  coinsBalance: number;
  twoFactorEnabled: boolean;
  twoFactorMode: TwoFactorMode;
}

export interface UserProfile extends UserSummary {
  coinsBalance?: number | null;
  experiencePoints?: number | null;
  friendsCount?: number | null;
  serversCount?: number | null;
}

export interface AuthSession {
  id: Id;
  current: boolean;
  userAgent: string;
  ipAddress?: string | null;
  lastUsedAt?: Time | null;
  createdAt: Time;
  expiresAt?: Time | null;
}

export interface FriendRequest {
  id: Id;
  fromUser: UserSummary;
  toUser: UserSummary;
}

export interface Referrals {
  code: string;
  count: number;
  invited: UserSummary[];
}

// Guilds

export type Frame = "neonPulse" | "emberGlow" | "auroraRing";
export type PublicCategory =
  | "games"
  | "community"
  | "education"
  | "entertainment"
  | "music"
  | "creative"
  | "tech"
  | "other";

export interface GuildAliases {
  avatar?: Path | null;
  icon?: Path | null;
  bannerUrl?: Path | null;
  ownerId?: Id | null;
  membersCount?: number | null;
  members?: number | null;
  storeAchievementsEnabled?: boolean | null;
  storeAchievementLimit?: number | null;
  storeTagsEnabled?: boolean | null;
  storeGifAvatarEnabled?: boolean | null;
  storeAvatarFrames?: Frame[] | null;
  storeActiveAvatarFrame?: Frame | null;
}

export interface Guild extends GuildAliases {
  id: Id;
  name: string;
  description?: string | null;
  image?: Path | null;
  banner?: Path | null;
  background?: Path | null;
  /** Some replies give the bare id. */
  owner?: { id: Id } | Id | null;
  tag?: string | null;
  tagColor?: string | null;
  isOfficial?: boolean | null;
  isPublic?: boolean | null;
  publicCategory?: PublicCategory | null;
  isPro?: boolean | null;
  proExpiresAt?: Time | null;
  proHasHistory?: boolean | null;
  proRemainingDays?: number | null;
  mainChannelId?: Id | null;
  systemChannelId?: Id | null;
  memberCount?: number | null;
  onlineCount?: number | null;
  /** Who is in the guild's voice rooms now; only in the list of the user's own guilds. */
  voiceUsers?: UserSummary[] | null;
  coinsBalance?: number | null;
  stickerLimit?: number | null;
  voiceParticipantLimit?: number | null;
  achievementsEnabled?: boolean | null;
  achievementLimit?: number | null;
  tagsEnabled?: boolean | null;
  gifAvatarEnabled?: boolean | null;
  ownedAvatarFrames?: Frame[] | null;
  avatarFrame?: Frame | null;
}

export interface ChannelCategory {
  id: Id;
  name: string;
  position: number;
}

export type ChannelType = "text" | "voice" | "post";

export interface Channel {
  id: Id;
  name: string;
  type: ChannelType;
  position: number;
  category?: ChannelCategory | null;
  guildId?: Id | null;
  guild?: { id?: Id | null; guildId?: Id | null; name?: string | null } | null;
  guildName?: string | null;
  /** False, true and true in these three take the channel off the user's list. */
  canView?: boolean | null;
  hidden?: boolean | null;
  accessDenied?: boolean | null;
}

export const PERMISSION_KEYS = [
  "guild.manage",
  "guild.invite",
  "channel.view",
  "channel.create",
  "channel.manage",
  "channel.delete",
  "message.send",
  "message.manage",
  "mention.everyone",
  "mention.roles",
  "post.publish",
  "post.comment",
  "voice.connect",
  "voice.speak",
  "voice.video",
  "voice.stream",
  "voice.move",
  "role.manage",
  "sticker.manage",
  "member.kick",
  "member.ban",
  "member.mute",
  "member.deafen",
] as const;
export type PermissionKey = (typeof PERMISSION_KEYS)[number];

/** The keys that a category or a channel may allow or deny to a role. */
export const OVERRIDABLE_PERMISSION_KEYS: readonly PermissionKey[] = [
  "channel.view",
  "message.send",
  "message.manage",
  "mention.everyone",
  "mention.roles",
  "post.publish",
  "post.comment",
  "voice.connect",
  "voice.speak",
  "voice.video",
  "voice.stream",
];

export interface Role {
  id: Id;
  name: string;
  /** #RRGGBB */
  color?: string | null;
  /** Higher is more senior; "@everyone" stands at 0. */
  position: number;
  hoist: boolean;
  mentionable: boolean;
  permissions: PermissionKey[];
}

/** A list may hold ids or records that name the id in one of these fields. */
export type IdReference = Id | { id?: Id | null; userId?: Id | null; roleId?: Id | null };

export interface GuildMember {
  /** Of the member record, not of the user. */
  id: Id;
  user: UserSummary;
  roles: (Role | IdReference)[];
  mutedUntil?: Time | null;
  deafenedUntil?: Time | null;
}

/** A key in both lists is denied. */
export interface PermissionOverride {
  roleId: Id;
  role?: { id: Id } | null;
  allow: PermissionKey[];
  deny: PermissionKey[];
}

export interface GuildBan {
  id: Id;
  user: UserSummary;
  reason?: string | null;
  /** Without an end the ban is for ever. */
  expiresAt?: Time | null;
}

export interface GuildInvite {
  id: Id;
  code: string;
  usedCount: number;
  /** 0 or missing: no limit. */
  maxUses?: number | null;
  expiresAt?: Time | null;
  createdAt: Time;
}

export interface PendingGuildInvite {
  id: Id;
  inviteId?: Id | null;
  guild: {
    id?: Id | null;
    name: string;
    image?: Path | null;
    avatar?: Path | null;
    isOfficial?: boolean | null;
    description?: string | null;
  };
  fromUser: UserSummary;
  createdAt: Time;
}

export interface GuildAchievement {
  id: Id;
  title: string;
  description?: string | null;
  icon?: string | null;
  color?: string | null;
}

export interface GuildAward {
  id: Id;
  createdAt?: Time | null;
  achievement: GuildAchievement;
}

export interface StoreOffer {
  item: string;
  price: number;
}

export interface GuildStoreState {
  guildCoinsBalance: number;
  achievementLimit: number;
  stickerLimit: number;
  voiceParticipantLimit: number;
  achievementsEnabled: boolean;
  tagsEnabled: boolean;
  gifAvatarEnabled: boolean;
  ownedAvatarFrames: Frame[];
  activeAvatarFrame?: Frame | null;
  catalog: {
    achievements: { unlock: StoreOffer; plus5: StoreOffer; plus10: StoreOffer };
    stickers: { plus5: StoreOffer; plus10: StoreOffer };
    voice: { plus5: StoreOffer; plus10: StoreOffer };
    tags: { unlock: StoreOffer };
    avatarGif: { unlock: StoreOffer };
    avatarFrames: {
      key: Frame;
      item?: string | null;
      name?: string | null;
      price?: number | null;
      preview?: string | null;
    }[];
  };
}

export interface ProExpiryReminder {
  showReminder: boolean;
  expiredGuilds: { name: string }[];
  renewalCostCoins?: number | null;
}

// Messages

export interface MessageReaction {
  emoji: string;
  count: number;
  /** Whether the user who receives this copy reacted so. */
  me: boolean;
}

export interface MessageSticker {
  id: Id;
  name: string;
  packSlug?: string | null;
}

/** What the messages of channels and of dialogs have in common. */
export interface Message {
  id: Id;
  messageId?: Id | null;
  /** Who wrote it, in a channel. */
  author?: UserSummary | null;
  /** Who wrote it, in a dialog. */
  user?: UserSummary | null;
  content: string;
  createdAt: Time;
  sticker?: MessageSticker | null;
  replyTo?: Message | null;
  reactions?: MessageReaction[] | null;
  editedAt?: Time | null;
  deletedAt?: Time | null;
  pinnedAt?: Time | null;
  /** A notice of the service. */
  system?: boolean | null;
}

export interface GuildMessage extends Message {
  channelId: Id;
  guildId: Id;
  guild?: { id: Id } | null;
  author: UserSummary;
  /** The query parameter "name" holds the file's own name; absolute addresses occur too. */
  fileUrl?: Path | null;
  fileSize?: number | null;
  /** A comment is a message whose `replyTo` is a post. */
  replyTo?: GuildMessage | null;
  title?: string | null;
  allowComments?: boolean | null;
  allowReactions?: boolean | null;
  commentCount?: number | null;
  commentsCount?: number | null;
  mentionEveryone?: boolean | null;
  mentionHere?: boolean | null;
  mentionUserIds?: IdReference[] | null;
  mentionRoleIds?: IdReference[] | null;
}

export interface DialogPreference {
  pinnedAt?: Time | null;
  muted: boolean;
}

export interface Dialog {
  id: Id;
  isGroup: boolean;
  name?: string | null;
  owner?: { id: Id } | Id | null;
  ownerId?: Id | null;
  /** The user included. */
  participants: (UserSummary | { user: UserSummary })[];
  /** The user's own. */
  preference?: DialogPreference | null;
  lastMessageAt?: Time | null;
  allowRenameByParticipants?: boolean | null;
  allowInvitesByParticipants?: boolean | null;
  allowClearForAll?: boolean | null;
}

export interface DmAttachment {
  id: Id;
  originalName: string;
  mimeType: string;
  mimetype?: string | null;
  type?: string | null;
  category: "image" | "audio" | "file";
  size: number;
}

export interface DmMessage extends Message {
  dialogId: Id;
  dialog?: { id: Id } | null;
  user: UserSummary;
  replyTo?: DmMessage | null;
  reactions: MessageReaction[];
  attachments: DmAttachment[];
}

/** The texts may be empty. */
export interface LinkPreview {
  url: string;
  sourceUrl: string;
  title: string;
  description: string;
  image: string;
  siteName: string;
}

export interface Sticker {
  id: Id;
  name?: string | null;
  emoji?: string | null;
  url: Path;
  packName?: string | null;
  packSlug?: string | null;
}

export interface StickerPack {
  id: Id;
  name: string;
  shareSlug?: string | null;
  isOwned: boolean;
  isInstalled: boolean;
  stickers: Sticker[];
}

export interface ReadState {
  userId: Id;
  lastReadAt: Time;
}

export interface ChannelUnread {
  channelId: Id;
  unreadCount: number;
  count?: number | null;
}

export interface DialogUnread {
  dialogId: Id;
  unreadCount: number;
  count?: number | null;
}

// Account: progression, payments, games

export interface ProgressionSnapshot {
  summary?: {
    experiencePoints: number;
    experienceLevel: number;
    experienceRequiredForNextLevel: number;
    experienceToNextLevel: number;
    /** 0 to 1 of 100 000 points. */
    experienceTrackProgress: number;
    coinsBalance: number;
  } | null;
  levels: {
    level: number;
    thresholdXp: number;
    unlocked: boolean;
    current: boolean;
    rewardLabel: string;
    rewardDescription: string;
  }[];
  store: {
    items: {
      itemKey: string;
      effectKey: ProfileEffect;
      name: string;
      description: string;
      priceCoins: number;
      owned: boolean;
      active: boolean;
    }[];
  };
  achievements: {
    key: string;
    title: string;
    description: string;
    xpReward: number;
    unlocked: boolean;
    awardedAt?: Time | null;
    accent: string;
  }[];
}

export interface PaymentRecord {
  id: Id;
  orderId: string;
  amount: number;
  status: "paid" | "failed" | "pending";
  paidAt?: Time | null;
  createdAt: Time;
}

export interface RecognizedGame {
  id: Id;
  name: string;
  exe: string;
  steamUrl?: string | null;
  active: boolean;
}

export interface GameRequest {
  id: Id;
  requestedName: string;
  requestedSteamUrl?: string | null;
  note?: string | null;
  user: UserSummary;
  status: "pending" | "approved" | "rejected";
  approvedName?: string | null;
  approvedExe?: string | null;
  approvedSteamUrl?: string | null;
  moderatorNote?: string | null;
  createdAt: Time;
}

// Support and administration

export interface SupportTicket {
  id: Id;
  subject: string;
  status: "open" | "closed";
  user: UserSummary;
  /** Only when one ticket is read, oldest first. */
  messages?: { id: Id; user: UserSummary; content: string }[] | null;
}

export interface MessageReport {
  id: Id;
  reason: "abuse" | "profanity" | "harassment" | "spam" | "other";
  status: "open" | "resolved" | "rejected";
  reporter: UserSummary & { ipAddress?: string | null };
  target: UserSummary & { ipAddress?: string | null };
  message?: { user: UserSummary; content: string } | null;
  description?: string | null;
  moderatorNote?: string | null;
}

export interface AdminUser extends UserSummary {
  email: string;
  ipAddress?: string | null;
  lastLoginUserAgent?: string | null;
  lastLoginCity?: string | null;
  lastLoginCountry?: string | null;
  coinsBalance: number;
  experiencePoints: number;
  achievementKeys: string[];
  guilds: { name: string }[];
  friends: UserSummary[];
  isBlocked: boolean;
  blockedUntil?: Time | null;
  blockedReason?: string | null;
}

export interface AdminGuild {
  id: Id;
  name: string;
  isOfficial: boolean;
  isPro: boolean;
  isPublic: boolean;
  owner?: UserSummary | null;
  memberCount: number;
  tag?: string | null;
}

export interface MetricBucket {
  count: number;
  errors: number;
  slowCount: number;
  p50Ms?: number | null;
  p95Ms?: number | null;
  p99Ms?: number | null;
  avgMs?: number | null;
  maxMs?: number | null;
}
