import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { isWithin } from "../clock";
import { toId } from "../recordFields";
import type { IdLike } from "../recordFields";
import type { Id } from "../records";
import {
  normalizeGuildNotificationMode,
  storedGuildNotificationModes,
  withModes,
} from "./guildNotificationModes";
import type { GuildNotificationMode, GuildNotificationModes } from "./guildNotificationModes";
import {
  markEntriesRead,
  mergeNotification,
  raiseToast,
  TOAST_DURATION_MS,
} from "./notificationList";
import type {
  NewNotification,
  NotificationItem,
  NotificationToast,
  SystemNotificationPayload,
} from "./notification";
import { counterOf, sumOf, withOneMore, withoutCounter } from "./unreadCounters";
import type { UnreadCounters } from "./unreadCounters";

/**
 * The notification centre as the screens see it. What is marked here as read is so on this page alone, until the
 * feed of a dialog or a channel has its messages there and lets the service be told.
 */
export interface NotificationsContextValue {
  /** Newest first, at most 50. */
  notifications: readonly NotificationItem[];
  /** Newest first, at most 4. */
  toasts: readonly NotificationToast[];
  /** Unread entries; one entry may stand for many messages. */
  unreadCount: number;
  /** Unread messages by dialog. */
  dialogCounters: UnreadCounters;
  /** Unread messages of a dialog. */
  getUnreadCount: (dialogId: IdLike) => number;
  /** Unread messages of all dialogs. */
  getDialogsUnreadCount: () => number;
  getChannelUnreadCount: (channelId: IdLike) => number;
  markRead: (id: string) => void;
  markAllRead: () => void;
  markDialogRead: (dialogId: IdLike) => void;
  markChannelRead: (channelId: IdLike) => void;
  /** Tells the service that the user has read a dialog up to its newest message, if that is known. */
  tellDialogRead: (dialogId: Id, newestId: Id | null) => void;
  tellChannelRead: (channelId: Id, newestId: Id | null) => void;
  removeNotification: (id: string) => void;
  dismissToast: (toastId: string) => void;
  /** The dialog that the user has open, or null. */
  setActiveDialogId: (dialogId: IdLike) => void;
  /** The guild channel that the user has open, or null. */
  setActiveChannelId: (channelId: IdLike) => void;
  markSupportRead: () => void;
  /** Undefined for a dialog that isn't among the latest: there its own record tells. */
  isDialogMuted: (dialogId: IdLike) => boolean | undefined;
  setDialogMuted: (dialogId: IdLike, muted: boolean) => void;
  guildNotificationModes: GuildNotificationModes;
  getGuildNotificationMode: (guildId: IdLike) => GuildNotificationMode;
  setGuildNotificationMode: (guildId: IdLike, mode: GuildNotificationMode) => void;
  pushSystemNotification: (payload: SystemNotificationPayload) => void;
}

/** Which numbers are meant: those of dialogs or those of channels. */
export type UnreadKind = "dialogCounters" | "channelCounters";

/** The same with what only the notification centre uses. */
export interface NoticesState extends NotificationsContextValue {
  activeDialogId: Id | null;
  activeChannelId: Id | null;
  channelCounters: UnreadCounters;
  /** Whether each of the latest dialogs is muted. */
  mutedDialogs: ReadonlyMap<Id, boolean>;
  addNotification: (entry: NewNotification, options: { showToast: boolean }) => void;
  countDialogMessage: (dialogId: Id) => void;
  countChannelMessage: (channelId: Id) => void;
  /**
   * Takes over the service's numbers. Where they are certain, what is not among them was read or deleted elsewhere,
   * and the entries about it are read as well.
   */
  takeUnread: (kind: UnreadKind, unread: UnreadCounters, options: { isCertain: boolean }) => void;
  /** Marks the open dialog and channel as read. */
  markOpenRead: () => void;
  /** Drops toasts whose time is over. */
  expireToasts: () => void;
  /** Takes over what this user changes in other tabs, until the result is called. */
  followModes: () => () => void;
}

export type NoticesStore = StoreApi<NoticesState>;

export function createNoticesStore(userId: Id): NoticesStore {
  const storedModes = storedGuildNotificationModes(userId);

  return createStore<NoticesState>((write, get) => {
    /** Pages mark things as read again and again. Views are drawn anew only when something has changed. */
    function set(changes: Partial<NoticesState>): void {
      const state = get();
      const keys = Object.keys(changes) as (keyof NoticesState)[];
      if (keys.some((key) => changes[key] !== state[key])) write(changes);
    }

    function setNotifications(notifications: readonly NotificationItem[]): void {
      set({ notifications, unreadCount: notifications.filter((entry) => !entry.read).length });
    }

    function markWhere(matches: (entry: NotificationItem) => boolean): void {
      setNotifications(markEntriesRead(get().notifications, matches));
    }

    function markPlaceRead(kind: UnreadKind, value: IdLike): void {
      const id = toId(value);
      if (id === null) return;
      set({ [kind]: withoutCounter(get()[kind], id) });
      markWhere((entry) => placeOf(kind, entry) === id);
    }

    return {
      notifications: [],
      toasts: [],
      unreadCount: 0,
      activeDialogId: null,
      activeChannelId: null,
      dialogCounters: new Map(),
      channelCounters: new Map(),
      mutedDialogs: new Map(),
      guildNotificationModes: storedModes.read() ?? new Map(),

      getUnreadCount: (dialogId) => counterOf(get().dialogCounters, dialogId),
      getDialogsUnreadCount: () => sumOf(get().dialogCounters),
      getChannelUnreadCount: (channelId) => counterOf(get().channelCounters, channelId),

      markRead: (id) => markWhere((entry) => entry.id === id),
      markAllRead() {
        markWhere(() => true);
        set({ dialogCounters: new Map(), channelCounters: new Map() });
      },
      markDialogRead: (dialogId) => markPlaceRead("dialogCounters", dialogId),
      markChannelRead: (channelId) => markPlaceRead("channelCounters", channelId),
      takeUnread(kind, unread, { isCertain }) {
        set({ [kind]: unread });
        if (!isCertain) return;
        markWhere((entry) => {
          const id = placeOf(kind, entry);
          return id !== null && !unread.has(id);
        });
      },
      markSupportRead: () =>
        markWhere((entry) => entry.type === "support" || entry.type === "support-reply"),
      setActiveDialogId(dialogId) {
        set({ activeDialogId: toId(dialogId) });
        get().markDialogRead(dialogId);
      },
      setActiveChannelId(channelId) {
        set({ activeChannelId: toId(channelId) });
        get().markChannelRead(channelId);
      },
      markOpenRead() {
        get().markDialogRead(get().activeDialogId);
        get().markChannelRead(get().activeChannelId);
      },

      removeNotification: (id) =>
        setNotifications(get().notifications.filter((entry) => entry.id !== id)),
      dismissToast: (toastId) =>
        set({ toasts: get().toasts.filter((toast) => toast.toastId !== toastId) }),
      expireToasts() {
        const toasts = get().toasts.filter(({ shownAt }) =>
          isWithin(TOAST_DURATION_MS, shownAt, Date.now()),
        );
        if (toasts.length < get().toasts.length) set({ toasts });
      },

      isDialogMuted: (dialogId) => get().mutedDialogs.get(toId(dialogId) ?? 0),
      setDialogMuted(dialogId, muted) {
        const id = toId(dialogId);
        if (id !== null) set({ mutedDialogs: new Map(get().mutedDialogs).set(id, muted) });
      },

      getGuildNotificationMode: (guildId) =>
        normalizeGuildNotificationMode(get().guildNotificationModes.get(toId(guildId) ?? 0)),
      setGuildNotificationMode(guildId, mode) {
        if (toId(guildId) === null) return;
        // Another tab may have changed other guilds.
        const known = storedModes.read() ?? get().guildNotificationModes;
        const guildNotificationModes = withModes(known, [[guildId, mode]]);
        set({ guildNotificationModes });
        storedModes.write(guildNotificationModes);
      },

      // These are replaced by the notification centre, which also speaks with the service and the system.
      tellDialogRead: () => {},
      tellChannelRead: () => {},
      pushSystemNotification: () => {},

      addNotification(entry, { showToast }) {
        const notifications = mergeNotification(get().notifications, entry);
        setNotifications(notifications);
        if (showToast) set({ toasts: raiseToast(get().toasts, notifications[0]) });
      },
      countDialogMessage: (dialogId) =>
        set({ dialogCounters: withOneMore(get().dialogCounters, dialogId) }),
      countChannelMessage: (channelId) =>
        set({ channelCounters: withOneMore(get().channelCounters, channelId) }),

      followModes: () =>
        storedModes.follow((modes) => set({ guildNotificationModes: modes ?? new Map() })),
    };
  });
}

/** The dialog or the channel in which the messages of an entry stand. */
function placeOf(kind: UnreadKind, { type, data }: NotificationItem): Id | null {
  if (kind === "dialogCounters") return type === "dm" ? toId(data.dialogId) : null;
  return type === "guild-message" ? toId(data.channelId) : null;
}
