import { createApiCache } from "./apiCache";
import type { ApiCache, ApiCacheOptions } from "./apiCache";

const emptyFunctions: (() => void)[] = [];

/** For request functions that keep replies in another way than `createSessionCache`. */
export function onRequestCachesEmptied(empty: () => void): void {
  emptyFunctions.push(empty);
}

/** A cache that is emptied at sign-out. */
export function createSessionCache<T>(options: ApiCacheOptions): ApiCache<T> {
  const cache = createApiCache<T>(options);
  onRequestCachesEmptied(() => cache.invalidate());
  return cache;
}

/** At sign-out, so that the next user sees nothing of the last one's. */
export function emptyRequestCaches(): void {
  for (const empty of emptyFunctions) empty();
}
