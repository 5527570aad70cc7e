import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { pageClock } from "../clock";
import type { Clock } from "../clock";
import { toId } from "../recordFields";
import type { Id, PresenceActivity, Time, UserStatus } from "../records";
import { toServiceTime } from "../serviceTime";
import { isSameActivity } from "../session/sameActivity";

/** What `useOnline` gives. The functions always read the newest state, also from an older value. */
export interface OnlineContextValue {
  onlineIds: ReadonlySet<Id>;
  isOnline: (id: unknown) => boolean;
  getStatus: (id: unknown) => UserStatus | undefined;
  getActivity: (id: unknown) => PresenceActivity | null;
  /** When this page saw somebody go last. */
  getLeftAt: (id: unknown) => Time | null;
}

/**
 * Everybody's presence. Events come in bursts of hundreds, so they change the maps in place, and the
 * views hear of them once a frame: a view of one person only when this person has changed.
 */
export interface PresenceState extends OnlineContextValue {
  subscribeTo: (userId: unknown, listener: () => void) => () => void;
  replaceOnline: (userIds: readonly unknown[]) => void;
  setOnline: (userId: unknown, online: boolean) => void;
  setStatus: (userId: unknown, status: UserStatus | null | undefined) => void;
  setActivity: (userId: unknown, activity: PresenceActivity | null | undefined) => void;
}

export type PresenceStore = StoreApi<PresenceState>;

export function createPresenceStore({
  now,
  nextFrame,
}: Pick<Clock, "now" | "nextFrame"> = pageClock): PresenceStore {
  let online = new Set<Id>();
  const statuses = new Map<Id, UserStatus>();
  /** Of who is here: nobody is told what somebody has stopped playing by leaving. */
  const activities = new Map<Id, PresenceActivity>();
  const departures = new Map<Id, Time>();

  const listenersByUser = new Map<Id, Set<() => void>>();
  /** Who has changed since the views were last told. The first change schedules the next time. */
  let changed = new Set<Id>();

  /** New functions for each publication. The maps stay the same objects and would not show a change. */
  function readNow(): OnlineContextValue {
    return {
      onlineIds: online,
      isOnline: (id) => online.has(Number(id)),
      getStatus: (id) => statuses.get(Number(id)),
      getActivity: (id) => activities.get(Number(id)) ?? null,
      getLeftAt: (id) => departures.get(Number(id)) ?? null,
    };
  }

  return createStore<PresenceState>((set) => {
    function note(id: Id): void {
      if (changed.size === 0) {
        nextFrame(publish);
      }
      changed.add(id);
    }

    function publish(): void {
      if (changed.size === 0) {
        return;
      }
      const ids = changed;
      changed = new Set();
      set(readNow());
      for (const id of ids) {
        listenersByUser.get(id)?.forEach((listener) => listener());
      }
    }

    return {
      ...readNow(),
      subscribeTo(userId, listener) {
        const id = Number(userId);
        const own = listenersByUser.get(id) ?? new Set();
        listenersByUser.set(id, own.add(listener));
        return () => {
          own.delete(listener);
          if (own.size === 0 && listenersByUser.get(id) === own) {
            listenersByUser.delete(id);
          }
        };
      },
      replaceOnline(userIds) {
        const before = online;
        const next = new Set(userIds.map(toId).filter((id) => id !== null));
        const came = [...next].filter((id) => !before.has(id));
        const left = [...before].filter((id) => !next.has(id));
        if (came.length + left.length > 0) {
          online = next;
          left.forEach((id) => activities.delete(id));
          [...came, ...left].forEach(note);
        }
      },
      setOnline(userId, isOnline) {
        const id = toId(userId);
        if (id !== null && online.has(id) !== isOnline) {
          if (isOnline) {
            online.add(id);
          } else {
            online.delete(id);
            activities.delete(id);
            departures.set(id, new Date(toServiceTime(now())).toISOString());
          }
          note(id);
        }
      },
      setStatus(userId, status) {
        const id = toId(userId);
        if (id !== null && (statuses.get(id) ?? null) !== (status ?? null)) {
          put(statuses, id, status);
          note(id);
        }
      },
      setActivity(userId, activity) {
        const id = toId(userId);
        if (id !== null && !isSameActivity(activities.get(id), activity)) {
          put(activities, id, activity);
          note(id);
        }
      },
    };
  });
}

function put<T>(map: Map<Id, T>, id: Id, value: T | null | undefined): void {
  if (value === null || value === undefined) {
    map.delete(id);
  } else {
    map.set(id, value);
  }
}
