import type { Time } from "./records";

/** Something that is paid for a time, such as PRO. */
interface PaidTerm {
  readonly isActive: boolean | null | undefined;
  readonly until: Time | null | undefined;
}

/**
 * Whether more of it has been paid for, for who got no answer. That it has changed says nothing: the time may
 * have run out meanwhile. Null of one without an end: it gets no longer, paid for or not.
 */
export function isLongerTerm(now: PaidTerm, before: PaidTerm): boolean | null {
  const endOf = ({ until }: PaidTerm): number => Date.parse(until ?? "") || 0;
  if (before.isActive && !before.until) return null;
  return Boolean(now.isActive) && (!before.isActive || endOf(now) > endOf(before));
}
