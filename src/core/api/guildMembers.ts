import { isWithin } from "../clock";
import type { GuildMember, Id } from "../records";
import { apiClient } from "./apiClient";
import { onRequestCachesEmptied } from "./requestCaches";

interface MemberReading {
  begunAt: number;
  members: Promise<GuildMember[]>;
}

/** For a page that opens a list as old as this will do until the newest has come. */
const JUST_READ_MS = 5000;

const lastReadings = new Map<Id, MemberReading>();
onRequestCachesEmptied(() => lastReadings.clear());

/**
 * Everything that had happened until `since` is in the answer. The members of a large guild are megabytes,
 * and the guild's page and the notices need them at the same moments: one reading does for both.
 */
export function getGuildMembers(id: Id, since: number): Promise<GuildMember[]> {
  const last = lastReadings.get(id);
  const now = Date.now();
  // One from the future is old: the computer's clock has been set back since.
  if (last && last.begunAt > since && last.begunAt <= now) return last.members;
  const reading = { begunAt: now, members: readMembers(id) };
  lastReadings.set(id, reading);
  reading.members.catch(() => {
    if (lastReadings.get(id) === reading) lastReadings.delete(id);
  });
  return reading.members;
}

/** What is there at once; null when it is too old to be shown. */
export function justReadMembers(id: Id): Promise<GuildMember[]> | null {
  const last = lastReadings.get(id);
  return last && isWithin(JUST_READ_MS, last.begunAt, Date.now()) ? last.members : null;
}

async function readMembers(id: Id): Promise<GuildMember[]> {
  return (await apiClient.get<GuildMember[]>(`/guilds/${id}/members`)).data;
}
