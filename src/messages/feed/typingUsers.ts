/*
 * Keeps the time of the latest signal for each user who types, with a cancellable expiry beside
 * it, and hands `onChange` a fresh copy of the map after each change. A stop signal and an expiry
 * both end in `remove`.
 */
import type { Clock } from "../../core/clock";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";

const EXPIRY_MS = 2000;

interface TypingSignal {
  userId?: Id | null;
  isTyping?: boolean | null;
}

interface TypingUsers {
  note: (signal: TypingSignal | undefined) => void;
  end: () => void;
}

/** Who types in the open place; a signal that isn't renewed runs out. */
export function typingUsers(
  clock: Clock,
  ownId: () => Id | null,
  onChange: (users: ReadonlyMap<Id, number>) => void,
): TypingUsers {
  const users = new Map<Id, number>();
  const expiries = new Map<Id, () => void>();

  function remove(userId: Id): void {
    expiries.get(userId)?.();
    expiries.delete(userId);
    // Removing someone who isn't in the map reports nothing.
    if (users.delete(userId)) onChange(new Map(users));
  }

  return {
    note(signal) {
      const userId = toId(signal?.userId);
      if (userId === null || userId === ownId()) return;
      if (!signal?.isTyping) {
        remove(userId);
        return;
      }
      // Otherwise the earlier timer would still fire: after signals at 0 and 1500 ms the user
      // would go at 2000 instead of 3500.
      expiries.get(userId)?.();
      expiries.set(
        userId,
        clock.after(EXPIRY_MS, () => remove(userId)),
      );
      users.set(userId, clock.now());
      onChange(new Map(users));
    },
    end() {
      // The map keeps its entries and `onChange` isn't called.
      for (const cancel of expiries.values()) cancel();
    },
  };
}
