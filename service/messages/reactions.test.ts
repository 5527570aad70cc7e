/*
 * Checks who still gets in once a message carries its fullest set of emojis.
 */
import { expect, test } from "vitest";
import { toggled } from "./reactions";

test("a message takes so many different emojis, and any number of people for each", () => {
  const reactions = Array.from({ length: 50 }, (_, place) => ({
    emoji: String.fromCodePoint(0x1f600 + place),
    userIds: [1],
  }));
  expect(() => toggled(reactions, "🔥", 2)).toThrow("Реакций уже слишком много.");
  expect(toggled(reactions, "😀", 2)[0]).toEqual({ emoji: "😀", userIds: [1, 2] });
  // User 1 was alone with this emoji, so its entry goes: 50 - 1 = 49.
  expect(toggled(reactions, "😀", 1)).toHaveLength(49);
});
