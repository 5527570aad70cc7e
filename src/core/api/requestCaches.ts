import { createApiCache } from "./apiCache";
import type { ApiCache, ApiCacheOptions } from "./apiCache";

const emptyings: (() => void)[] = [];

/** For whatever a wrapper holds of the signed-in user's replies. */
export function onRequestCachesEmptied(empty: () => void): void {
  emptyings.push(empty);
}

/** A cache that lives as long as the page but never outlives the session that filled it. */
export function createSessionCache<T>(options: ApiCacheOptions): ApiCache<T> {
  const cache = createApiCache<T>(options);
  onRequestCachesEmptied(() => cache.invalidate());
  return cache;
}

/** At sign-out, so that the next user sees nothing of the last one's. */
export function emptyRequestCaches(): void {
  for (const empty of emptyings) empty();
}
