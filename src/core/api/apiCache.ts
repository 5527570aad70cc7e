import { isWithin } from "../clock";
import type { Id } from "../records";

export interface ApiCacheOptions {
  /** Lifetime of an entry in milliseconds; 0: entries never expire. */
  ttlMs?: number;
  /** The most entries kept, the least recently used going first; 0: no limit. */
  maxSize?: number;
}

export interface FetchOptions {
  /** Ask the service even when a fresh entry or a request under way could answer. */
  force?: boolean;
  /** As `force`, and don't store the answer. */
  skipCache?: boolean;
}

type Key = Id | "root";

/** Keeps replies of one kind for some seconds, so that a screen opened again is drawn at once. */
export interface ApiCache<T> {
  peek(key: Key | null | undefined): T | null;
  set(key: Key | null | undefined, data: T): void;
  /** Without a key, everything. */
  invalidate(key?: Key | null): void;
  getOrFetch(key: Key, fetcher: () => T | Promise<T>, options?: FetchOptions): Promise<T>;
  size(): number;
}

export function createApiCache<T>({ ttlMs = 0, maxSize = 50 }: ApiCacheOptions = {}): ApiCache<T> {
  /** Ordered by last use, the oldest first. */
  const entries = new Map<Key, { data: T; at: number }>();
  const inFlight = new Map<Key, Promise<T>>();
  /** Requests whose answer may be stored. `invalidate` removes them, since their answer may be outdated. */
  const wanted = new Set<{ key: Key }>();

  function peek(key: Key | null | undefined): T | null {
    if (key == null) return null;
    const entry = entries.get(key);
    if (!entry) return null;
    entries.delete(key);
    if (ttlMs !== 0 && !isWithin(ttlMs, entry.at, Date.now())) return null;
    entries.set(key, entry);
    return entry.data ?? null;
  }

  function set(key: Key | null | undefined, data: T): void {
    if (key == null) return;
    entries.delete(key);
    entries.set(key, { data, at: Date.now() });
    if (maxSize === 0) return;
    for (const oldest of entries.keys()) {
      if (entries.size <= maxSize) break;
      entries.delete(oldest);
    }
  }

  function invalidate(key?: Key | null): void {
    if (key == null) {
      entries.clear();
      inFlight.clear();
      wanted.clear();
      return;
    }
    entries.delete(key);
    inFlight.delete(key);
    dropRequests(key);
  }

  function dropRequests(key: Key): void {
    for (const request of wanted) {
      if (request.key === key) wanted.delete(request);
    }
  }

  function getOrFetch(
    key: Key,
    fetcher: () => T | Promise<T>,
    { force = false, skipCache = false }: FetchOptions = {},
  ): Promise<T> {
    if (!force && !skipCache) {
      const held = peek(key);
      if (held !== null) return Promise.resolve(held);
      const shared = inFlight.get(key);
      if (shared) return shared;
    }
    // An older answer that comes later must not replace the newer one.
    if (!skipCache) dropRequests(key);
    const request = { key };
    wanted.add(request);
    const result = Promise.resolve()
      .then(fetcher)
      .then((data) => {
        if (!skipCache && wanted.has(request)) set(key, data);
        return data;
      })
      .finally(() => {
        if (wanted.delete(request)) inFlight.delete(key);
      });
    inFlight.set(key, result);
    return result;
  }

  return { peek, set, invalidate, getOrFetch, size: () => entries.size };
}
