import type { PresenceActivity } from "../records";

export function isSameActivity(
  a: PresenceActivity | null | undefined,
  b: PresenceActivity | null | undefined,
): boolean {
  if (!a || !b) {
    return !a && !b;
  }
  return (
    a.name === b.name &&
    a.application === b.application &&
    a.details === b.details &&
    a.startedAt === b.startedAt
  );
}
