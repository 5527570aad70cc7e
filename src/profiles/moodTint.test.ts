/*
 * Checks which tint a mood gets, by its id or by stems in its label, and the default when neither
 * matches.
 */
import { expect, test } from "vitest";
import { resolveMoodTint } from "./moodTint";

// The fourth label holds stems of two moods. The order of the tints decides, not that of the
// words, so "поплач" wins over "побеж"; the capitals show that case is ignored.
test.each([
  [null, "rgba(46, 211, 198, 0.12)"],
  [{ id: "shoot", label: "" }, "rgba(98, 187, 178, 0.18)"],
  [{ id: "custom", label: "Посплю часок" }, "rgba(92, 172, 166, 0.16)"],
  [{ id: "custom", label: "ПОБЕЖУ, потом поплачу" }, "rgba(92, 172, 166, 0.16)"],
  [{ id: "custom", label: "На связи" }, "rgba(46, 211, 198, 0.12)"],
] as const)("%j tints the card", (mood, tint) => {
  expect(resolveMoodTint(mood as Parameters<typeof resolveMoodTint>[0])).toBe(tint);
});
