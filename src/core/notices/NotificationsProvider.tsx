import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { socket } from "../gateway/socket";
import { AuthContext } from "../session/AuthProvider";
import { useSlice } from "../useSlice";
import { createNotificationCentre } from "./notificationCentre";
import type { NotificationsContextValue } from "./noticesStore";

export type { NotificationsContextValue } from "./noticesStore";

const nothing = (): void => {};
const none = (): number => 0;

/** For screens drawn outside the provider: nothing is there and nothing happens. */
const NO_NOTICES: StoreApi<NotificationsContextValue> = createStore(() => ({
  notifications: [],
  toasts: [],
  unreadCount: 0,
  dialogCounters: new Map(),
  getUnreadCount: none,
  getDialogsUnreadCount: none,
  getChannelUnreadCount: none,
  markRead: nothing,
  markAllRead: nothing,
  markDialogRead: nothing,
  markChannelRead: nothing,
  tellDialogRead: nothing,
  tellChannelRead: nothing,
  removeNotification: nothing,
  dismissToast: nothing,
  setActiveDialogId: nothing,
  setActiveChannelId: nothing,
  markSupportRead: nothing,
  isDialogMuted: () => undefined,
  setDialogMuted: nothing,
  guildNotificationModes: new Map(),
  getGuildNotificationMode: () => "all",
  setGuildNotificationMode: nothing,
  pushSystemNotification: nothing,
}));

/** Holds the centre's store, so that a change redraws only who reads the changed slice. */
export const NotificationsContext = createContext<StoreApi<NotificationsContextValue>>(NO_NOTICES);

export function NotificationsProvider({ children }: { children: ReactNode }) {
  const session = useContext(AuthContext);
  if (!session) throw new Error("The notification centre needs AuthProvider above it.");
  const [centre] = useState(() => createNotificationCentre({ session, gateway: socket }));
  useEffect(() => centre.start(), [centre]);
  return <NotificationsContext value={centre.notices}>{children}</NotificationsContext>;
}

/** The whole value, or the slice that a selector takes: `useNotifications((n) => n.getUnreadCount(id))`. */
export function useNotifications<T = NotificationsContextValue>(
  selector?: (value: NotificationsContextValue) => T,
): T {
  return useSlice(useContext(NotificationsContext), selector);
}
