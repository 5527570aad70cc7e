/*
 * Checks which suggestions a query brings and in what order, how many of them there can be, and
 * what choosing one does to the text and the caret. The cases share one small guild, whose people
 * and roles are made by two helpers.
 */
import { expect, test } from "vitest";
import type { GuildMember, Role } from "../../core/records";
import { applySuggestion, isComplete, mentionSuggestions } from "./mentionSuggestions";
import type { MentionSources } from "./mentionSuggestions";

/**
 * Passed straight to map, so the id is the place in the array. The member's own id differs from
 * the user's by 100.
 */
const aMember = (username: string, id: number): GuildMember => ({
  id: id + 100,
  user: { id, username },
  roles: [],
});
const aRole = (name: string, id: number, mentionable = true): Role => ({
  id,
  name,
  mentionable,
  position: id,
  hoist: false,
  permissions: [],
});

const crowd: MentionSources = {
  members: ["Яна", "ян", "Марьяна", "Аня", "Борис", "Вера", "Глеб"].map(aMember),
  roles: [
    aRole("@everyone", 1),
    aRole("Тайные", 2, false),
    ..."Янтарь Маяк Рейд Чай Лес Ночь".split(" ").map((name, place) => aRole(name, place + 3)),
  ],
  canMentionEveryone: true,
  canMentionRoles: true,
};

test.each<[query: string, sources: Partial<MentionSources>, labels: string]>([
  ["", {}, "Аня Борис Вера Глеб @everyone @here @Лес @Маяк @Ночь @Рейд @Чай"],
  ["", { canMentionEveryone: false, canMentionRoles: false }, "Аня Борис Вера Глеб"],
  ["ЯН", {}, "ян Яна Марьяна @Янтарь"],
  ["her", {}, "@here"],
  ["тайн", {}, ""],
])("for %j one can choose from what fits best", (query, sources, labels) => {
  const suggestions = mentionSuggestions({ query }, { ...crowd, ...sources });
  expect(suggestions.map(({ label }) => label).join(" ")).toBe(labels);
});

// Six members and eight roles pass their own limits, which is already fourteen before the common
// cut.
test("no more than twelve are offered", () => {
  const many = (count: number) => Array.from({ length: count }, (_, place) => `е${place}`);
  const sources = {
    ...crowd,
    members: many(20).map(aMember),
    roles: many(20).map((name, id) => aRole(name, id)),
  };
  expect(mentionSuggestions({ query: "е" }, sources)).toHaveLength(12);
});

test.each([
  ["Привет, @Ян| как дела", "Привет, @Яна| как дела"],
  ["Привет, @Ян|как", "Привет, @Яна |как"],
  ["(@Ян|)", "(@Яна|)"],
  ["@|, привет", "@Яна|, привет"],
])("choosing Яна in %j gives %j", (before, after) => {
  const [suggestion] = mentionSuggestions({ query: "яна" }, crowd);
  const end = before.indexOf("|");
  // The bar marks the caret. The query may stay empty, since only start and end are used from here
  // on.
  const mention = { start: before.indexOf("@"), end, query: "" };
  const { text, caret } = applySuggestion(suggestion!, before.replace("|", ""), mention);
  expect(`${text.slice(0, caret)}|${text.slice(caret)}`).toBe(after);
  expect(isComplete(suggestion!, text, { ...mention, end: mention.start + 4 })).toBe(true);
  expect(isComplete(suggestion!, before, mention)).toBe(false);
});
