import type { GuildMember, Id, Role } from "../../core/records";
import type { GuildMaps } from "../page/guildMaps";

/** A member's line in the list of members. He keeps it, and its id, in whichever section he stands. */
export interface ListedMember {
  readonly type: "member";
  /** Of the member record. */
  readonly id: Id;
  readonly userId: Id;
  readonly member: GuildMember;
  /** The most senior first, without the one that everybody has. */
  readonly roles: readonly Role[];
  /** The role under whose name he stands; null for those who stand last. */
  readonly hoistRole: Role | null;
}

/** Making one costs more than thousands of comparisons. */
const names = new Intl.Collator("ru");

/**
 * All members in the order of the list. Whether somebody is here changes his section and never the order
 * inside one: thousands are sorted once, however often people come and go.
 */
export function orderMembers({
  memberByUserId,
  memberMetaById,
}: Pick<GuildMaps, "memberByUserId" | "memberMetaById">): ListedMember[] {
  const listed = [...memberByUserId].map(([userId, member]): ListedMember => {
    const roles = memberMetaById.get(userId)?.roles ?? [];
    const hoistRole = roles.find(({ hoist }) => hoist) ?? null;
    return { type: "member", id: member.id, userId, member, roles, hoistRole };
  });
  // Roles of one rank keep their people together, in the order in which they come up.
  const hoistIds = new Set(listed.map(({ hoistRole }) => hoistRole?.id));
  const turns = new Map([...hoistIds].map((id, turn) => [id, turn]));
  const turnOf = ({ hoistRole }: ListedMember): number => turns.get(hoistRole?.id)!;
  return listed.sort(
    (left, right) =>
      rankOf(right.hoistRole, -1) - rankOf(left.hoistRole, -1) ||
      turnOf(left) - turnOf(right) ||
      rankOf(right.roles[0]) - rankOf(left.roles[0]) ||
      names.compare(left.member.user.username ?? "", right.member.user.username ?? ""),
  );
}

function rankOf(role: Role | null | undefined, without = 0): number {
  return role ? (role.position ?? 0) : without;
}
