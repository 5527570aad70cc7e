import { toId } from "../recordFields";
import type { Id, Time } from "../records";
import { toServiceTime } from "../serviceTime";
import { storedRecord } from "../storedPreference";
import type { StoredPreference } from "../storedPreference";
import { windowEvent } from "../windowEvent";

/**
 * The service keeps no messages about calls in a dialog, nor about people who were added or left. The client
 * stores the last of them itself: calls write how they ended, the open dialog writes who was added or left,
 * and the dialog shows both between its messages.
 */
export interface CallLogEntry {
  type: "ended" | "missed" | "participant-added" | "participant-left";
  dialogId: Id;
  /**
   * Whose log it is in: several people may use one browser, and somebody else has missed nothing. What was stored
   * before anybody was named shows to all.
   */
  ownerId?: Id | null;
  /** Missing where the service sent none: `getCallLogId` then makes one. */
  id?: string | null;
  callId?: string | null;
  startedAt?: number | Time | null;
  endedAt?: number | Time | null;
  createdAt?: number | Time | null;

  /** Who began the call, and this person's name at that time. */
  fromUserId?: Id | null;
  fromUserName?: string | null;

  /** Who added or removed people. */
  actorUserId?: Id | null;
  actorUserName?: string | null;
  participants?: readonly { id: Id; username?: string | null }[] | null;
  /** Who left, by themselves or removed by the actor. */
  userId?: Id | null;
  userName?: string | null;
  kicked?: boolean | null;
}

/** How a call has ended: the open dialog and the notices hear of it. */
export const [emitCallLog, onCallLog] = windowEvent<CallLogEntry>("dm-call-log");

const CALL_LOG_LIMIT = 20;
/** Two entries about calls of one person within this time are the same call. */
const REPEAT_MS = 10_000;

function callLogOf(dialogId: Id): StoredPreference<readonly CallLogEntry[]> {
  return storedRecord<readonly CallLogEntry[]>({
    key: `dm-call-log:${dialogId}`,
    parse: (list) =>
      Array.isArray(list) ? list.filter((entry) => typeof entry === "object" && entry) : [],
  });
}

function isOf(ownerId: Id | null, entry: CallLogEntry): boolean {
  // Nobody misses his own call.
  const isForeign = entry.type === "missed" && toId(entry.fromUserId) === ownerId;
  return entry.ownerId == null ? !isForeign : entry.ownerId === ownerId;
}

/** The last entries of a dialog in somebody's log, oldest first, each once and with an id. */
export function readCallLog(dialogId: Id, ownerId: Id | null): CallLogEntry[] {
  const seen = new Set<string>();
  const entries = callLogOf(dialogId)
    .read()
    .filter((entry) => isOf(ownerId, entry))
    .map((entry) => ({ ...entry, id: getCallLogId(entry) }))
    .filter((entry) => {
      const keys = [entry.id, ...repeatKeysOf(entry)];
      const isNew = !keys.some((key) => seen.has(key));
      if (isNew) keys.forEach((key) => seen.add(key));
      return isNew;
    });
  return entries.slice(-CALL_LOG_LIMIT);
}

/** Gives the same key for calls of one person that ended within the same ten seconds. */
function repeatKeysOf(entry: CallLogEntry): string[] {
  const time = callLogTimeOf(entry);
  if (!isCall(entry) || time === null) return [];
  return [`${entry.type}:${entry.fromUserId ?? "x"}:${Math.floor(time / REPEAT_MS)}`];
}

/** May be called several times for one entry, which is stored once. */
export function storeCallLog(entry: CallLogEntry): void {
  const dialogId = toId(entry.dialogId);
  if (dialogId === null) return;
  const ownerId = toId(entry.ownerId);
  const entries = readCallLog(dialogId, ownerId);
  const next = withCallLogEntry(entries, entry);
  if (next === entries) return;
  const log = callLogOf(dialogId);
  const others = log.read().filter((other) => !isOf(ownerId, other));
  log.write([...others, ...next]);
}

/** The log with one entry more; the very same list when it knows the entry already. */
export function withCallLogEntry<Log extends readonly CallLogEntry[]>(
  entries: Log,
  given: CallLogEntry,
): Log | CallLogEntry[] {
  const hasTime = callLogTimeOf(given) !== null;
  // Dated anew each time it is read, it would wander through the conversation.
  const entry = hasTime ? given : { ...given, createdAt: toServiceTime(Date.now()) };
  const id = getCallLogId(entry);
  const isKnown = entries.some((other) => getCallLogId(other) === id || isRepeated(entry, other));
  return isKnown ? entries : [...entries, { ...entry, id }].slice(-CALL_LOG_LIMIT);
}

/** When the dialog's history is cleared. */
export function clearCallLog(dialogId: Id): void {
  callLogOf(dialogId).remove();
}

/** One event that was reported twice. The service names each change of people by an id of its own. */
function isRepeated(entry: CallLogEntry, other: CallLogEntry): boolean {
  const time = callLogTimeOf(entry);
  const otherTime = callLogTimeOf(other);
  return (
    (isCall(entry) || !entry.id) &&
    entry.type === other.type &&
    peopleIn(entry) === peopleIn(other) &&
    time !== null &&
    otherTime !== null &&
    Math.abs(time - otherTime) <= REPEAT_MS
  );
}

/** Everybody whom an entry is about. */
function peopleIn({ fromUserId, actorUserId, userId, participants }: CallLogEntry): string {
  const ids = [fromUserId, actorUserId, userId, ...(participants ?? []).map(({ id }) => id)];
  return ids.filter((id) => id != null).join(".");
}

function isCall({ type }: CallLogEntry): boolean {
  return type === "ended" || type === "missed";
}

/** In milliseconds since the epoch. */
export function callLogTimeOf({ endedAt, createdAt, startedAt }: CallLogEntry): number | null {
  const time = new Date(endedAt ?? createdAt ?? startedAt ?? 0).getTime();
  return time > 0 ? time : null;
}

/** The id of an entry, made from its fields when it has none. */
export function getCallLogId(entry: CallLogEntry): string {
  if (entry.id) return entry.id;
  const { dialogId, type } = entry;
  const occasion = entry.callId ?? entry.startedAt ?? entry.endedAt ?? entry.createdAt ?? "x";
  return `dmcall-${dialogId}-${type}-${peopleIn(entry) || "x"}-${occasion}`;
}
