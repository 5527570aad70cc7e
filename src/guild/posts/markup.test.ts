/*
 * Checks the insertions of markup.ts by putting them into a short text and marking the resulting
 * selection with braces; empty braces are a bare caret.
 */
import { expect, test } from "vitest";
import { linked, withInsertion, wrapped } from "./markup";

test.each([
  ["bold without a selection", wrapped("**", ""), "Ночь **{текст}**кино"],
  ["italic around what is selected", wrapped("*", "без"), "Ночь *{без}*кино"],
  [
    "a link with words of its own",
    linked(" https://a.b ", " сюда "),
    "Ночь [сюда](https://a.b){}кино",
  ],
  [
    "a link that is its own name",
    linked("https://a.b", " "),
    "Ночь [https://a.b](https://a.b){}кино",
  ],
  ["an emoji", { text: "🔥" }, "Ночь 🔥{}кино"],
])(
  "%s stands where the writer is, and what he writes next is selected",
  (_, insertion, expected) => {
    const { text, selection } = withInsertion("Ночь кино", { start: 5, end: 5 }, insertion!);
    // The caret stands at 5, before the second word. Bold adds two marks, so its five-letter
    // placeholder is selected from 5 + 2 = 7 to 12.
    const { start, end } = selection;
    expect(`${text.slice(0, start)}{${text.slice(start, end)}}${text.slice(end)}`).toBe(expected);
  },
);

test("a link without an address is none", () => {
  expect(linked("  ", "сюда")).toBeNull();
});
