interface Entry {
  delayMs: number;
  listeners: Set<() => void>;
  timerId: number;
}

const intervalRegistry = new Map<string, Entry>();

/**
 * Calls back every `delayMs`. All subscribers of a key share one timer, so a view that is mounted
 * twice leaves no second timer running. Another delay under the same key replaces the timer and
 * drops its earlier subscribers.
 */
export function subscribeSharedInterval(
  key: string,
  callback: () => void,
  delayMs: number,
  options: { /** One extra call right after subscribing. */ immediate?: boolean } = {},
): () => void {
  const name = key.trim();
  if (typeof window === "undefined" || name === "" || !Number.isFinite(delayMs) || delayMs <= 0) {
    return () => {};
  }

  let entry = intervalRegistry.get(name);
  if (entry?.delayMs !== delayMs) {
    if (entry) {
      clearEntry(name, entry);
    }
    entry = {
      delayMs,
      listeners: new Set(),
      timerId: window.setInterval(() => tick(name), delayMs),
    };
    intervalRegistry.set(name, entry);
  }
  entry.listeners.add(callback);

  if (options.immediate) {
    queueMicrotask(() => {
      if (intervalRegistry.get(name)?.listeners.has(callback)) {
        callGuarded(callback);
      }
    });
  }

  return () => {
    const current = intervalRegistry.get(name);
    if (!current) {
      return;
    }
    current.listeners.delete(callback);
    if (current.listeners.size === 0) {
      clearEntry(name, current);
    }
  };
}

function tick(key: string): void {
  // Subscribers may be added or removed during the loop. New ones are first called at the next tick.
  const entry = intervalRegistry.get(key);
  for (const listener of Array.from(entry?.listeners ?? [])) {
    if (intervalRegistry.get(key) === entry && entry?.listeners.has(listener)) {
      callGuarded(listener);
    }
  }
}

function clearEntry(key: string, entry: Entry): void {
  window.clearInterval(entry.timerId);
  intervalRegistry.delete(key);
}

function callGuarded(listener: () => void): void {
  try {
    listener();
  } catch {
    // One failing subscriber must not stop the others of its timer.
  }
}
