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

interface Named {
  name: string;
  roleId?: Id;
  userId?: Id;
}

/** Whom a text calls. What its author may not mention stays plain text. */
export function mentionsIn(service: Service, guildId: Id, text: string, rights: Rights): Mentions {
  if (!text.includes("@")) return NO_MENTIONS;
  const lower = text.toLowerCase();
  const guildRoles = roles(service).filter(
    (role) => role.guildId === guildId && role.name !== EVERYONE,
  );
  const callable = guildRoles.filter((role) => role.mentionable || rights.has("mention.roles"));

  const named: Named[] = [
    ...longestFirst(guildRoles.map((role) => ({ name: role.name, roleId: role.id }))),
    ...longestFirst(memberNames(service, guildId)),
  ];
  const called = [...lower.matchAll(/@/g)].map(({ index }) => {
    const rest = lower.slice(index + 1);
    return named.find(({ name }) => rest.startsWith(name) && isNameEnd(rest.slice(name.length)));
  });
  const roleIds = [
    ...[...lower.matchAll(/<@&(\d+)>/g)].map((match) => Number(match[1])),
    ...called.map((one) => one?.roleId),
  ];
  const mayCallAll = rights.has("mention.everyone");
  return {
    mentionEveryone: mayCallAll && /@everyone\b/.test(lower),
    mentionHere: mayCallAll && /@here\b/.test(lower),
    mentionUserIds: distinct(called.map((one) => one?.userId)),
    mentionRoleIds: distinct(roleIds).filter((id) => callable.some((role) => role.id === id)),
  };
}

function memberNames(service: Service, guildId: Id): Named[] {
  return members(service)
    .where("guildId", guildId)
    .map(({ userId }) => ({ name: users(service).get(userId)?.username ?? "", userId }));
}

function longestFirst(names: Named[]): Named[] {
  return names
    .filter(({ name }) => name)
    .map((one) => ({ ...one, name: one.name.toLowerCase() }))
    .toSorted((a, b) => b.name.length - a.name.length);
}

function isNameEnd(follower: string): boolean {
  return /^(?:$|[\s.,!?;:])/.test(follower);
}

function distinct(ids: (Id | undefined)[]): Id[] {
  return [...new Set(ids)].filter((id) => id !== undefined);
}
