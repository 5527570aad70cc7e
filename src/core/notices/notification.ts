import type { Id, IdReference, Path, PendingGuildInvite, Time, UserSummary } from "../records";
import type { MentionLabel } from "./mentionLabel";

/** The data of an entry, by its type. Fields that come from an event are as the service sent them. */
export interface NotificationData {
  dm: { dialogId: Id; fromUser?: UserSummary | null; preview?: string | null };
  friend: { requestId: Id; fromUser?: UserSummary | null };
  support: SupportNotice;
  "support-reply": SupportNotice;
  "guild-invite": {
    inviteId: Id;
    guild?: Partial<PendingGuildInvite["guild"]> | null;
    fromUser?: UserSummary | null;
  };
  "guild-message": {
    channelId: Id;
    channelName?: string | null;
    guildId?: Id | null;
    guildName?: string | null;
    guildImage?: Path | null;
    preview?: string | null;
    fromUser?: UserSummary | null;
    author?: UserSummary | null;
    mentionEveryone?: boolean | null;
    mentionHere?: boolean | null;
    mentionUserIds?: IdReference[] | null;
    mentionRoleIds?: IdReference[] | null;
    /** How it calls the user. */
    mention?: MentionLabel | null;
  };
  system: {
    title: string;
    text: string;
    /** Opened by a click; may be empty. */
    actionPath: string;
    avatar: Path | null;
    /** At most two characters. */
    label: string;
    category: string;
  };
}

interface SupportNotice {
  ticketId: Id;
  /** "message": in a ticket that exists already. */
  kind?: "message" | "ticket" | null;
  fromUser?: UserSummary | null;
  preview?: string | null;
}

export type NotificationType = keyof NotificationData;

interface Entry {
  id: string;
  read: boolean;
  /** Of the newest event merged into the entry. */
  createdAt: Time;
  updatedAt: Time;
  /** Entries with the same key are one. */
  collapseKey: string;
  /** How many events the entry holds, at most 99. */
  count: number;
}

/** An entry behind the bell. */
export type NotificationItem = {
  [T in NotificationType]: Entry & { type: T; data: NotificationData[T] };
}[NotificationType];

/** A copy of an entry on screen for some seconds. */
export type NotificationToast = NotificationItem & {
  toastId: string;
  /** In milliseconds since the epoch. */
  shownAt: number;
};

export type NewNotification = {
  [T in NotificationType]: {
    type: T;
    collapseKey: string;
    data: NotificationData[T];
    /** Now when missing. */
    createdAt?: Time | null;
    read?: boolean;
  };
}[NotificationType];

/** A notice that any part of the client may raise. All fields are optional. */
export interface SystemNotificationPayload {
  title?: string;
  text?: string;
  /** Opened by a click on the entry or on the native notice. */
  actionPath?: string;
  /** Notices with the same key are one entry. */
  collapseKey?: string;
  /** Merges like `collapseKey` when that is missing, and groups native notices. */
  tag?: string;
  avatar?: Path | null;
  /** Read when `avatar` is missing. */
  icon?: Path | null;
  label?: string;
  category?: string;
  /** False: never a native notice. */
  desktop?: boolean;
  /** A native notice also while the user is looking at the client. */
  desktopWhenActive?: boolean;
  /** False: no sound. */
  sound?: boolean;
  soundCooldownMs?: number;
  /** False: no toast. */
  showToast?: boolean;
  /** About what the user has just tried: he is told in do-not-disturb, too. */
  isOwnDoing?: boolean;
}
