/*
 * Remembers how far people have read, in one row per user and room. A mark that moves overwrites
 * its row, and the lists for a room or for a user come from the same table. Finding the latest
 * mark therefore needs no comparing of times.
 */
import type { Id, Time } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";

/** How far a user has read in a room: a channel or a dialog. */
interface Read {
  id: Id;
  room: string;
  userId: Id;
  lastReadAt: Time;
  lastMessageId: Id;
}

const reads = defineTable<Read>("reads");

export function markRead(service: Service, room: string, userId: Id, lastMessageId: Id): Time {
  const lastReadAt = isoNow(service);
  // A second row for the same pair would leave readMarksOf with whichever comes last.
  const read = readsOf(service, room).find((row) => row.userId === userId);
  if (read) Object.assign(read, { lastReadAt, lastMessageId });
  else reads(service).insert({ room, userId, lastReadAt, lastMessageId });
  return lastReadAt;
}

export function readsOf(service: Service, room: string): Read[] {
  return reads(service).where("room", room);
}

/** The last message read in each room. */
export function readMarksOf(service: Service, userId: Id): Map<string, Id> {
  const own = reads(service).where("userId", userId);
  return new Map(own.map((row) => [row.room, row.lastMessageId]));
}

/**
 * Without userId the room is forgotten for everybody.
 */
export function forgetReads(service: Service, room: string, userId?: Id): void {
  reads(service).deleteWhere(
    (row) => row.room === room && (userId === undefined || row.userId === userId),
  );
}
