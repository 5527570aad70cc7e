/*
 * Writes a display name followed by the id, as in "(#8)"; a missing or zero id is left out.
 */
import { formatDisplayName } from "../../core/people/userTag";
import type { UserSummary } from "../../core/records";

/** "—" for nobody. */
export function personWithId(user: UserSummary | null | undefined): string {
  if (!user) return "—";
  return user.id ? `${formatDisplayName(user)} (#${user.id})` : formatDisplayName(user);
}
