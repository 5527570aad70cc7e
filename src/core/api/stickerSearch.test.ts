/*
 * Checks the search through sticker texts and the link that shares a pack.
 */
import { expect, test } from "vitest";
import { buildStickerPackShareLink, filterStickersByQuery } from "./stickerSearch";

test("stickers are found by emoji, name and pack in any letter case", () => {
  const cat = { name: "Мурка", packName: "КОТЫ" };
  const dog = { emoji: "🐶", packName: "Псы" };
  // Query and texts are both trimmed and put in lower case, so " коты " meets "КОТЫ".
  expect(filterStickersByQuery([cat, dog], " коты ")).toEqual([cat]);
  expect(filterStickersByQuery([cat, dog], "🐶")).toEqual([dog]);
  expect(filterStickersByQuery([cat, dog], "  ")).toEqual([cat, dog]);
});

test("a share link holds the slug as one value", () => {
  expect(buildStickerPackShareLink("a&b")).toBe(
    `${window.location.origin}/dm?view=stickers&pack=a%26b`,
  );
  expect(buildStickerPackShareLink(" ")).toBe("");
});
