import type { Role } from "../../core/records";
import type { ListedMember } from "./memberOrder";

/** A line of the member list. */
export type MemberListRow = SectionRow | RoleRow | ListedMember;

interface SectionRow {
  readonly type: "section";
  readonly id: string;
  readonly label: string;
}

interface RoleRow {
  readonly type: "role";
  readonly id: string;
  readonly label: string;
  /** Null for those who stand under no role. */
  readonly role: Role | null;
}

/** Those who are here, then the others, each under the name of his role. */
export function buildMemberRows(
  ordered: readonly ListedMember[],
  /** For each of them. */
  areHere: readonly boolean[],
): MemberListRow[] {
  const here = ordered.filter((_, place) => areHere[place]);
  const away = ordered.filter((_, place) => !areHere[place]);
  return [...sectionRows("online", "Онлайн", here), ...sectionRows("offline", "Оффлайн", away)];
}

function sectionRows(
  section: "online" | "offline",
  title: string,
  people: readonly ListedMember[],
): MemberListRow[] {
  const rows: MemberListRow[] = [];
  people.forEach((person, place) => {
    const role = person.hoistRole;
    if (place === 0 || people[place - 1]!.hoistRole?.id !== role?.id) {
      const id = `${section}-${role ? `role-${role.id}` : "none"}`;
      rows.push({ type: "role", id, label: role?.name ?? "Другие", role });
    }
    rows.push(person);
  });
  if (people.length === 0) return rows;
  const label = `${title}: ${people.length}`;
  return [{ type: "section", id: `${section}-section`, label }, ...rows];
}
