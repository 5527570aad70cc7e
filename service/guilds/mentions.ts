import type { Id } from "../../src/core/records";
import { users } from "../accounts/users";
import type { Service } from "../kernel/service";
import type { Rights } from "./permissions";
import { EVERYONE, members, roles } from "./rows";

export interface Mentions {
  mentionEveryone: boolean;
  mentionHere: boolean;
  mentionUserIds: Id[];
  mentionRoleIds: Id[];
}

export const NO_MENTIONS: Mentions = {
  mentionEveryone: false,
  mentionHere: false,
  mentionUserIds: [],
  mentionRoleIds: [],
};

/** Nobody calls so many, but a text of nothing else would hold everybody up. */
const MOST_LOOKS = 10_000;

/** Whom a text calls. What its author may not mention stays plain text. */
export function mentionsIn(service: Service, guildId: Id, text: string, rights: Rights): Mentions {
  if (!text.includes("@")) return NO_MENTIONS;
  const lower = text.toLowerCase();
  const guildRoles = roles(service).filter(
    (role) => role.guildId === guildId && role.name !== EVERYONE,
  );
  const callable = guildRoles.filter((role) => role.mentionable || rights.has("mention.roles"));

  const roleAt = finderOf(guildRoles.map(({ name, id }) => [name, id]));
  const userAt = finderOf(memberNames(service, guildId));
  const roleIds = new Set([...lower.matchAll(/<@&(\d+)>/g)].map((match) => Number(match[1])));
  const userIds = new Set<Id>();
  let at = lower.indexOf("@");
  for (let looks = 0; at >= 0 && looks < MOST_LOOKS; looks += 1, at = lower.indexOf("@", at + 1)) {
    const roleId = roleAt(lower, at + 1);
    const userId = roleId === undefined ? userAt(lower, at + 1) : undefined;
    if (roleId !== undefined) roleIds.add(roleId);
    if (userId !== undefined) userIds.add(userId);
  }
  const mayCallAll = rights.has("mention.everyone");
  return {
    mentionEveryone: mayCallAll && /@everyone\b/.test(lower),
    mentionHere: mayCallAll && /@here\b/.test(lower),
    mentionUserIds: [...userIds],
    mentionRoleIds: callable.filter(({ id }) => roleIds.has(id)).map(({ id }) => id),
  };
}

function memberNames(service: Service, guildId: Id): [name: string, id: Id][] {
  return members(service)
    .where("guildId", guildId)
    .map(({ userId }) => [users(service).get(userId)?.username ?? "", userId]);
}

/**
 * Finds whose name begins at a place of a text, the longest one first. A guild may have thousands of names,
 * so they are looked up by length instead of one by one.
 */
function finderOf(
  names: [name: string, id: Id][],
): (lower: string, start: number) => Id | undefined {
  const ids = new Map(names.map(([name, id]) => [name.toLowerCase(), id]));
  const lengths = [...new Set([...ids.keys()].map((name) => name.length))]
    .filter((length) => length > 0)
    .toSorted((a, b) => b - a);
  const beginnings = new Set([...ids.keys()].map((name) => name.charAt(0)));
  return (lower, start) => {
    if (!beginnings.has(lower.charAt(start))) return undefined;
    for (const length of lengths) {
      const end = start + length;
      const isWhole = end === lower.length || /[\s.,!?;:]/.test(lower.charAt(end));
      const id = end <= lower.length && isWhole ? ids.get(lower.slice(start, end)) : undefined;
      if (id !== undefined) return id;
    }
    return undefined;
  };
}
