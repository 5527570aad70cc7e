import { inMemory, type Service } from "../kernel/service";
import { DAY_MS, inMinutes } from "../kernel/time";
import { rightsChanged } from "./rightsChanged";
import { members, type MemberRow } from "./rows";

type Penalty = "mutedUntil" | "deafenedUntil";

/** Timers hold no longer time, and nothing is lost by looking once a day. */
const LONGEST_WAIT_MS = DAY_MS;
const watch = inMemory(() => ({ end: () => {} }));

/** Null lifts the penalty. */
export function punish(
  service: Service,
  member: MemberRow,
  penalty: Penalty,
  minutes: number | null,
): void {
  member[penalty] = minutes === null ? null : inMinutes(service, minutes);
  rightsChanged(service, member.guildId, "member-updated", member.userId);
  watchPenalties(service);
}

/** Waits for the next penalty to run out: at that moment the member has the rights back. */
export function watchPenalties(service: Service): void {
  watch(service).end();
  const now = service.now();
  const ends: number[] = [];
  for (const member of members(service).all()) {
    for (const penalty of ["mutedUntil", "deafenedUntil"] as const) {
      const end = Date.parse(member[penalty] ?? "");
      if (end > now) ends.push(end);
      if (end <= now) {
        member[penalty] = null;
        rightsChanged(service, member.guildId, "member-updated", member.userId);
        service.changed();
      }
    }
  }
  if (!ends.length) return;
  const wait = Math.min(LONGEST_WAIT_MS, Math.min(...ends) - now);
  watch(service).end = service.after(wait, () => watchPenalties(service));
}
