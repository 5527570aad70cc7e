import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getFriends } from "../../core/api/friends";
import { getMyGuilds } from "../../core/api/guilds";
import { listOf, toId } from "../../core/recordFields";
import type { Guild, Id, Path, UserSummary } from "../../core/records";
import { normalizeQuickAccessItem, QUICK_ACCESS_LIMIT, storedQuickAccess } from "./quickAccessPin";
import type { QuickAccessItem, QuickAccessKind } from "./quickAccessPin";

/** A friend or a server that can be pinned. */
export interface QuickAccessCandidate {
  refId: Id;
  /** Empty when the service names none. */
  name: string;
  /** Null when the record speaks of no picture. */
  avatar: Path | null;
}

export interface QuickAccessCandidates {
  items: readonly QuickAccessCandidate[];
  loading: boolean;
  failed: boolean;
}

export interface QuickAccessState {
  pins: readonly QuickAccessItem[];
  candidates: Readonly<Record<QuickAccessKind, QuickAccessCandidates>>;
  /** Shows the pins of that user; null for nobody, which leaves the stored pins alone. */
  openFor: (userId: Id | null) => void;
  pin: (kind: QuickAccessKind, candidate: QuickAccessCandidate) => void;
  unpin: (id: string) => void;
  /** Asks the service only while none are known. */
  loadCandidates: (kind: QuickAccessKind) => Promise<void>;
}

const NOT_LOADED: QuickAccessCandidates = { items: [], loading: false, failed: false };
const NO_CANDIDATES = { friend: NOT_LOADED, guild: NOT_LOADED };

export function createQuickAccessStore(): StoreApi<QuickAccessState> {
  return createStore<QuickAccessState>((set, get) => {
    let userId: Id | null = null;

    function changePins(pins: readonly QuickAccessItem[]): void {
      set({ pins });
      storedQuickAccess(userId).write(pins);
    }

    function setCandidates(kind: QuickAccessKind, change: Partial<QuickAccessCandidates>): void {
      const { candidates } = get();
      set({ candidates: { ...candidates, [kind]: { ...candidates[kind], ...change } } });
    }

    return {
      pins: [],
      candidates: NO_CANDIDATES,

      openFor(nextUserId) {
        if (nextUserId !== userId) {
          userId = nextUserId;
          set({ candidates: NO_CANDIDATES });
        }
        if (userId === null) {
          set({ pins: [] });
        } else {
          // What could not be read is put right at once.
          changePins(storedQuickAccess(userId).read());
        }
      },

      pin(kind, { refId, name, avatar }) {
        const pin = normalizeQuickAccessItem({
          kind,
          refId,
          label: name || `ID ${refId}`,
          avatar,
        });
        const { pins } = get();
        if (pin && !pins.some(({ id }) => id === pin.id)) {
          changePins([...pins, pin].slice(0, QUICK_ACCESS_LIMIT));
        }
      },

      unpin: (pinId) => changePins(get().pins.filter(({ id }) => id !== pinId)),

      async loadCandidates(kind) {
        const { items, loading } = get().candidates[kind];
        if (items.length > 0 || loading) {
          return;
        }
        const askedFor = userId;
        setCandidates(kind, { loading: true, failed: false });
        const found = await (kind === "friend" ? loadFriends() : loadGuilds()).catch(() => null);
        if (askedFor === userId) {
          setCandidates(kind, { items: found ?? [], loading: false, failed: found === null });
        }
      },
    };
  });
}

async function loadFriends(): Promise<QuickAccessCandidate[]> {
  return toCandidates<UserSummary>(
    await getFriends(),
    ({ username }) => username,
    ({ avatar }) => avatar,
  );
}

async function loadGuilds(): Promise<QuickAccessCandidate[]> {
  return toCandidates<Guild>(
    listOf(await getMyGuilds()),
    ({ name }) => name,
    ({ image, avatar }) => image ?? avatar,
  );
}

function toCandidates<T extends { id: Id }>(
  records: readonly T[],
  nameOf: (record: T) => string | null | undefined,
  avatarOf: (record: T) => Path | null | undefined,
): QuickAccessCandidate[] {
  return records.flatMap((record) => {
    const refId = toId(record.id);
    return refId === null
      ? []
      : { refId, name: nameOf(record) || "", avatar: avatarOf(record) ?? null };
  });
}

/** The pin as its friend or server looks now, as far as that is known; storage keeps the old look. */
export function freshPin(
  pin: QuickAccessItem,
  candidates: QuickAccessState["candidates"],
): QuickAccessItem {
  const match = candidates[pin.kind].items.find(({ refId }) => refId === pin.refId);
  return match
    ? { ...pin, label: match.name || pin.label, avatar: match.avatar ?? pin.avatar }
    : pin;
}

/** Those whose name holds the search text, by name. */
export function matchingCandidates(
  candidates: readonly QuickAccessCandidate[],
  search: string,
): QuickAccessCandidate[] {
  const wanted = search.trim().toLowerCase();
  return candidates
    .filter(({ name }) => name.toLowerCase().includes(wanted))
    .toSorted((left, right) => left.name.localeCompare(right.name, "ru"));
}
