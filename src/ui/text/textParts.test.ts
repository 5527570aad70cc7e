/*
 * Checks where the beginning of a text ends, and that the parts of a huge text add up to it again.
 */
import { expect, test } from "vitest";
import { beginningOf, textParts } from "./textParts";

// The limits are 3000 characters and 80 lines. "слово " has 6 characters, so 500 of them fit. In
// the last row the cut at 3000 would fall inside the link that starts at 2991, so it moves back to
// just after the space before it.
test.each([
  ["short", "Привет\nвсем", "Привет\nвсем"],
  ["that is a long list", "Хлеб\n".repeat(60), "Хлеб\n".repeat(60)],
  ["of many lines", "а\n".repeat(100), "а\n".repeat(80)],
  ["of many words", "слово ".repeat(600), "слово ".repeat(500)],
  ["of one word", "а".repeat(4000), "а".repeat(3000)],
  ["of joined letters", `а ${"س".repeat(4000)}`, `а ${"س".repeat(300)}`],
  ["of one picture without end", "👩\u200D".repeat(900), `👩${"\u200D👩".repeat(20)}`],
  ["with a pile of accents", `é a${"\u0301".repeat(400)}`, `é a${"\u0301".repeat(40)}`],
  ["with a long link", `${"а".repeat(2990)} https://a.ru/x`, `${"а".repeat(2990)} `],
])("of a text %s one sees the beginning", (_, text, beginning) => {
  expect(beginningOf(text)).toBe(beginning);
});

test.each(["да ну ", "\n", "\r\n", "a\u0301", "👨‍👩‍👧", "http://a.ru "])(
  "a text without end, made of %j, is cut into small parts at once, and nothing is lost",
  (piece) => {
    const text = piece.repeat(900_000 / piece.length);
    const started = performance.now();
    const parts = textParts(text);
    expect(performance.now() - started).toBeLessThan(3000);
    expect(Math.max(...parts.map(({ length }) => length))).toBeLessThanOrEqual(3000);
    // Compared here and not by the matcher, so a failure prints a boolean and not texts of 900,000
    // characters.
    expect(parts.join("") === text).toBe(true);
  },
);
