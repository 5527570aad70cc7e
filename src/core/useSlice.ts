import { useRef, useSyncExternalStore } from "react";

/** What a view needs of a store. */
interface Source<S> {
  getState: () => S;
  subscribe: (listener: () => void) => () => void;
}

/**
 * Draws a view again only when the part of the store that it selects has changed; without a selector,
 * at every change. A selector may gather several members into a new record or list: it counts as
 * changed when one of them has.
 */
export function useSlice<S, T = S>(store: Source<S>, selector?: (state: S) => T): T {
  const last = useRef<{ value: T } | null>(null);
  return useSyncExternalStore(store.subscribe, () => {
    const state = store.getState();
    const value = selector ? selector(state) : (state as unknown as T);
    if (last.current && haveSameMembers(last.current.value, value)) {
      return last.current.value;
    }
    last.current = { value };
    return value;
  });
}

function haveSameMembers(left: unknown, right: unknown): boolean {
  if (Object.is(left, right)) {
    return true;
  }
  // Platform objects such as media devices have no fields of their own to compare.
  if (!isPlain(left) || !isPlain(right) || Array.isArray(left) !== Array.isArray(right)) {
    return false;
  }
  const keys = Object.keys(left);
  return (
    keys.length === Object.keys(right).length &&
    keys.every((key) => Object.hasOwn(right, key) && Object.is(left[key], right[key]))
  );
}

function isPlain(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) {
    return false;
  }
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === Array.prototype || prototype === null;
}
