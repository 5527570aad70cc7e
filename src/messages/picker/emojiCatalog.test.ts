/*
 * Checks the emoji groups, the flat catalogue built from them and the quick row that puts a user's
 * recents before it.
 */
import { expect, it } from "vitest";
import { DEFAULT_REACTION_EMOJIS, EMOJI_CATALOG, quickEmojis } from "./emojiCatalog";
import { EMOJI_GROUPS } from "./emojiGroups";

it("the catalogue has its groups in their sizes, and only signs that every system can draw", () => {
  expect(EMOJI_GROUPS.map((group) => group.length)).toEqual([
    99, 9, 45, 24, 30, 28, 19, 10, 22, 22, 24, 15,
  ]);
  const emojis = EMOJI_GROUPS.flat();
  const count = (form: RegExp) => emojis.filter((emoji) => form.test(emoji)).length;
  // The three forms exclude each other, and 301 + 35 + 11 = 347 is the sum of the group sizes, so
  // no entry has another form.
  expect(count(/^\p{Emoji_Presentation}$/u)).toBe(301);
  expect(count(/^\p{Extended_Pictographic}\uFE0F$/u)).toBe(35);
  expect(count(/^\p{Regional_Indicator}{2}$/u)).toBe(11);
});

it("the pickers offer each emoji once, where it first stands", () => {
  // Two fewer than 347: 💦 and ⭐ each stand in two groups.
  expect(EMOJI_CATALOG).toHaveLength(345);
  expect(EMOJI_CATALOG[0]).toBe("😀");
  expect(EMOJI_CATALOG.indexOf("⭐")).toBeLessThan(EMOJI_CATALOG.indexOf("🎉"));
  expect(DEFAULT_REACTION_EMOJIS.join("")).toBe("😀😂😍😎😡👍🔥🎉");
  expect(EMOJI_CATALOG).toEqual(expect.arrayContaining([...DEFAULT_REACTION_EMOJIS]));
});

it("the quick row begins with what the user took last", () => {
  // 😃 isn't repeated when the catalogue follows.
  const quick = quickEmojis(["🔥", "😃"]);
  expect(quick.slice(0, 4)).toEqual(["🔥", "😃", "😀", "😄"]);
  expect(quick).toHaveLength(32);
});
