/*
 * Turns what is typed after "@" into a short ranked list and puts the chosen line into the text.
 * Members, broadcasts and roles are first brought to one candidate shape, then scored against the
 * query, sorted and cut group by group, and joined in that order. The functions keep no state: the
 * caller passes the text and the range of the mention each time.
 */
import { formatDisplayName } from "../../core/people/userTag";
import type { GuildMember, Role } from "../../core/records";
import { getActiveMentionState } from "../text/mentions";
import type { MentionState } from "../text/mentions";

/** A line of the menu that opens over the composer while a mention is typed. */
export interface MentionSuggestion {
  key: string;
  type: "member" | "role" | "broadcast";
  label: string;
  secondary: string;
  insertText: string;
  /**
   * In lower case and without "@", as the query is compared with it directly.
   */
  searchable: string;
  /** 0: begins with what was typed; 1: contains it; 2: neither. */
  score: number;
}

export interface MentionSources {
  members: readonly GuildMember[];
  roles: readonly Role[];
  canMentionEveryone: boolean;
  canMentionRoles: boolean;
}

type Candidate = Omit<MentionSuggestion, "score">;

const MAX_LINES = 12;
/**
 * Takes no account of case, so "ян" and "Яна" are sorted by their letters alone.
 */
const byName = new Intl.Collator("ru", { sensitivity: "base" }).compare;

export function mentionSuggestions(
  { query }: Pick<MentionState, "query">,
  { members, roles, canMentionEveryone, canMentionRoles }: MentionSources,
): MentionSuggestion[] {
  const typed = query.trim().toLowerCase();
  // Better matches come first, equal ones by name. Each group has a larger limit once something is
  // typed than for a bare "@".
  const best = (candidates: readonly Candidate[], whenTyped: number, whenEmpty: number) =>
    matching(candidates, typed)
      .sort((left, right) => left.score - right.score || byName(left.label, right.label))
      .slice(0, typed ? whenTyped : whenEmpty);
  // The groups can give 6 + 2 + 8 = 16 lines; the last cut then drops roles, as they stand at the
  // end.
  return [
    ...best(members.flatMap(memberCandidate), 6, 4),
    ...(canMentionEveryone ? matching(BROADCASTS, typed) : []),
    ...(canMentionRoles ? best(roles.flatMap(roleCandidate), 8, 5) : []),
  ].slice(0, MAX_LINES);
}

function matching(candidates: readonly Candidate[], typed: string): MentionSuggestion[] {
  // An empty query is the beginning of every string, so all candidates score 0 and only the name
  // orders them.
  return candidates
    .map((candidate) => ({ ...candidate, score: scoreOf(candidate.searchable, typed) }))
    .filter(({ score }) => score < 2);
}

function scoreOf(searchable: string, typed: string): number {
  if (searchable.startsWith(typed)) return 0;
  return searchable.includes(typed) ? 1 : 2;
}

function memberCandidate({ id, user }: GuildMember): Candidate[] {
  const name = user?.username;
  // An empty array makes flatMap leave out a member without a name, for whom there would be
  // nothing to insert.
  if (!name) return [];
  const searchable = name.toLowerCase();
  // The label is formatted for display, while the inserted text has to hold the bare username.
  return [
    {
      key: `member:${user.id ?? id ?? searchable}`,
      type: "member",
      label: formatDisplayName(user),
      secondary: "",
      insertText: `@${name}`,
      searchable,
    },
  ];
}

function roleCandidate({ id, name, mentionable }: Role): Candidate[] {
  if (!name || name === "@everyone" || !mentionable) return [];
  return [
    {
      key: `role:${id}`,
      type: "role",
      label: `@${name}`,
      secondary: "Оповестить пользователей, имеющих эту роль и право на просмотр этого канала.",
      insertText: `@${name}`,
      searchable: name.toLowerCase(),
    },
  ];
}

const BROADCASTS: readonly Candidate[] = [
  ["everyone", "Оповестить всех участников, которые видят этот канал."] as const,
  ["here", "Оповестить активных участников, которые видят этот канал."] as const,
].map(([name, secondary]) => ({
  key: `broadcast:${name}`,
  type: "broadcast",
  label: `@${name}`,
  secondary,
  insertText: `@${name}`,
  searchable: name,
}));

/** Whether the text already holds what the suggestion would put there. */
export function isComplete(
  { insertText }: MentionSuggestion,
  text: string,
  { start, end }: MentionState,
): boolean {
  return text.slice(start, end).toLowerCase() === insertText.toLowerCase();
}

/** The text with the suggestion in place of what was typed, and where the caret belongs then. */
export function applySuggestion(
  { insertText }: MentionSuggestion,
  text: string,
  { start, end }: MentionState,
): { text: string; caret: number } {
  const after = text.slice(end);
  const inserted = after && !/^[\s.,!?;:)]/.test(after) ? `${insertText} ` : insertText;
  return { text: text.slice(0, start) + inserted + after, caret: start + inserted.length };
}

/** The mention at a caret; none while text is selected. */
export function mentionAt(
  text: string,
  selection: { start: number; end: number },
): MentionState | null {
  return selection.start === selection.end ? getActiveMentionState(text, selection.start) : null;
}
