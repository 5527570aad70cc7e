import type { GuildMember, Id, Role } from "../../core/records";

/** What the mentions in a guild's texts mean. */
export interface MentionLookup {
  mentionRegex: RegExp;
  roleById: ReadonlyMap<Id, Role>;
  /** These two by the name in lower case. */
  roleByName: ReadonlyMap<string, Role>;
  memberByName: ReadonlyMap<string, GuildMember>;
}

/** A mention that is being typed, from the "@" to the caret. */
export interface MentionState {
  start: number;
  end: number;
  query: string;
}

const MENTION_TOKEN_END_REGEX = /\s/;

/** A name that ends here is followed by the end of the text or one of these. */
const AFTER_NAME = String.raw`(?=\s|$|[.,!?;:])`;

/**
 * Finds the mentions of a text: a role by its id, everyone or those present, a role by its name, a
 * member by the user name. A name that both a role and a member bear is the role's.
 */
export function buildMentionRegex(
  roles: readonly Pick<Role, "name">[],
  members: readonly Pick<GuildMember, "user">[],
): RegExp {
  const roleNames = buildMentionPatternNames(roles, ({ name }) =>
    name === "@everyone" ? null : name,
  );
  const userNames = buildMentionPatternNames(members, ({ user }) => user?.username);
  const patterns = [
    String.raw`<@&\d+>`,
    String.raw`@everyone\b`,
    String.raw`@here\b`,
    ...[roleNames, userNames]
      .filter((names) => names.length > 0)
      .map((names) => `@(?:${names.join("|")})${AFTER_NAME}`),
  ];
  return new RegExp(patterns.join("|"), "gi");
}

/** Names as parts of a pattern, the longest first, so that none is cut short by one that begins it. */
export function buildMentionPatternNames<T>(
  items: readonly T[],
  getName: (item: T) => string | null | undefined,
): string[] {
  return items
    .map(getName)
    .filter((name): name is string => Boolean(name))
    .sort((left, right) => right.length - left.length)
    .map((name) => name.replaceAll(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`));
}

const BEFORE_MENTION = new Set("([{\"'`");

/** The mention at the caret; null when none is being typed there. */
export function getActiveMentionState(text: string, caret: number): MentionState | null {
  if (!(caret > 0 && caret <= text.length)) {
    return null;
  }
  for (let index = caret - 1; index >= 0; index -= 1) {
    const character = text.charAt(index);
    if (isSpace(character)) {
      return null;
    }
    if (character === "@") {
      const before = text.charAt(index - 1);
      const startsHere = before === "" || isSpace(before) || BEFORE_MENTION.has(before);
      return startsHere ? { start: index, end: caret, query: text.slice(index + 1, caret) } : null;
    }
  }
  return null;
}

function isSpace(character: string): boolean {
  return MENTION_TOKEN_END_REGEX.test(character);
}
