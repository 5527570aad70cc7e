import { toId } from "../recordFields";
import type { UserStatus } from "../records";

/** The status that others see: "offline" for everybody who is not connected, else the chosen one. */
export function resolveStatus({
  declared,
  online,
}: {
  declared: UserStatus | null | undefined;
  online: boolean;
}): UserStatus {
  return online ? declared || "online" : "offline";
}

export const STATUS_CACHE_LIMIT = 2000;

/**
 * The status last known of each user, from any record or event. Some records come without a status,
 * and then a user in do-not-disturb must not look merely online.
 */
const statusCache = new Map<number, UserStatus>();

/** The part of the presence store that is read here. */
export interface PresenceReading {
  isOnline: (id: unknown) => boolean;
  getStatus: (id: unknown) => UserStatus | undefined;
}

/**
 * The status that the gateway told, else `fallback` from the record at hand, else the last one known. It is
 * remembered as the last one known.
 */
export function effectiveStatusOf(
  presence: PresenceReading,
  userId: unknown,
  fallback?: UserStatus | null,
): UserStatus {
  const id = toId(userId);
  const live = presence.getStatus(userId);
  const known = live || fallback;
  if (id !== null && known) {
    statusCache.set(id, known);
    pruneStatusCache();
  }
  const declared = known || (id === null ? undefined : statusCache.get(id));
  return resolveStatus({ declared, online: presence.isOnline(userId) });
}

function pruneStatusCache(): void {
  for (const oldest of statusCache.keys()) {
    if (statusCache.size <= STATUS_CACHE_LIMIT) {
      return;
    }
    statusCache.delete(oldest);
  }
}
