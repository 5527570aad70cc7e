import {
  createContext,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from "react";
import type { ReactNode } from "react";
import { socket } from "../gateway/socket";
import type { Id, PresenceActivity, Time, UserStatus, UserSummary } from "../records";
import { useSlice } from "../useSlice";
import { effectiveStatusOf } from "./effectiveStatus";
import { followPresence, startHeartbeat } from "./followPresence";
import { createPresenceStore } from "./presenceStore";
import type { OnlineContextValue, PresenceStore } from "./presenceStore";

export type { OnlineContextValue } from "./presenceStore";

/** Outside the provider nobody is online. */
export const OnlineContext = createContext<PresenceStore>(createPresenceStore());

export function OnlineProvider({ children }: { children: ReactNode }) {
  const [presence] = useState(createPresenceStore);
  useEffect(() => followPresence(socket, presence), [presence]);
  useEffect(() => startHeartbeat(socket), []);
  return <OnlineContext value={presence}>{children}</OnlineContext>;
}

/**
 * Everybody's presence; draws again at each change of anybody, at most once a frame. A view of one
 * person uses `useEffectiveStatus` or `useActivity`, a view of several selects what it draws.
 */
export function useOnline<T = OnlineContextValue>(selector?: (value: OnlineContextValue) => T): T {
  return useSlice(useContext(OnlineContext), selector);
}

/** The status that others see of one person; `declared` is the one in the record at hand. */
export function useEffectiveStatus(
  userId: Id | null | undefined,
  declared?: UserStatus | null,
): UserStatus {
  return usePerson(userId, (presence) => effectiveStatusOf(presence, userId, declared));
}

/** The game that one person plays. */
export function useActivity(userId: Id | null | undefined): PresenceActivity | null {
  return usePerson(userId, (presence) => presence.getActivity(userId));
}

/** When this page saw one person go last. */
export function useLeftAt(userId: Id | null | undefined): Time | null {
  return usePerson(userId, (presence) => presence.getLeftAt(userId));
}

/** When one person was here last: he may have gone long after his record was read. */
export function useLastSeenAt({
  id,
  lastSeenAt,
}: Partial<Pick<UserSummary, "id" | "lastSeenAt">>): Time | null | undefined {
  const leftAt = useLeftAt(id);
  return Date.parse(leftAt ?? "") > (Date.parse(lastSeenAt ?? "") || 0) ? leftAt : lastSeenAt;
}

/** For lists that sort people by their status: a function that changes when anybody's presence does. */
export function useStatusResolver(): (
  userId: Id | null | undefined,
  fallbackStatus?: UserStatus | null,
) => UserStatus {
  const presence = useOnline();
  return useMemo(
    () => (userId, fallbackStatus) => effectiveStatusOf(presence, userId, fallbackStatus),
    [presence],
  );
}

function usePerson<T>(userId: Id | null | undefined, read: (presence: OnlineContextValue) => T): T {
  const presence = useContext(OnlineContext);
  const subscribe = useCallback(
    (listener: () => void) => presence.getState().subscribeTo(userId, listener),
    [presence, userId],
  );
  return useSyncExternalStore(subscribe, () => read(presence.getState()));
}
