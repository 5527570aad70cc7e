import { formatDisplayName } from "../../../core/people/userTag";
import type { Id, UserSummary } from "../../../core/records";

/** Who of these people writes now, in a line; nothing when nobody does. */
export function typingLabel(
  people: readonly UserSummary[],
  typingUsers: ReadonlyMap<Id, number>,
): string {
  const names = people
    .filter(({ id }) => typingUsers.has(id))
    .map((user) => formatDisplayName(user));
  if (names.length === 0) return "";
  return `${names.join(", ")} ${names.length > 1 ? "печатают" : "печатает"}...`;
}
