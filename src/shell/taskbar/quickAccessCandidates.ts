import { toId } from "../../core/recordFields";
import type { Guild, Id, Path, UserSummary } from "../../core/records";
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
  /** Asks the service only while none are known. */
  load: () => Promise<unknown>;
}

export function friendCandidates(friends: readonly UserSummary[]): QuickAccessCandidate[] {
  return toCandidates(
    friends,
    ({ username }) => username,
    ({ avatar }) => avatar,
  );
}

export function guildCandidates(guilds: readonly Guild[]): QuickAccessCandidate[] {
  return toCandidates(
    guilds,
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

/** The pin with the present name and picture of its friend or server, if they are known. */
export function freshPin(
  pin: QuickAccessItem,
  candidates: Readonly<Record<QuickAccessKind, QuickAccessCandidates>>,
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
