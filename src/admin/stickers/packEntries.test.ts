/*
 * Checks how stickers are grouped under packs, and which pack a form falls back on when the chosen
 * name isn't in the list.
 */
import { expect, test } from "vitest";
import type { Sticker } from "../../core/records";
import { chosenPack } from "../../core/stickerPacks";
import { packEntries } from "./packEntries";

const aSticker = (id: number, packName?: string): Sticker => ({ id, url: `/${id}.png`, packName });

test("every sticker is in reach, those without a pack at the end", () => {
  const stickers = [aSticker(1), aSticker(2, " Яблоки "), aSticker(3, "Ночь"), aSticker(4, "Ночь")];
  // The nameless pack is dropped, and the pack of sticker 2 is known from that sticker alone, with
  // the spaces around its name cut off.
  const entries = packEntries([{ name: "Ночь" }, { name: "Арбузы" }, { name: "" }], stickers);
  expect(entries.map((entry) => [entry.name, entry.stickers.map(({ id }) => id)])).toEqual([
    ["Арбузы", []],
    ["Ночь", [3, 4]],
    ["Яблоки", [2]],
    ["Без пака", [1]],
  ]);
});

test("while there are packs, one of them is chosen", () => {
  const packs = [{ name: "Ночь" }, { name: "День" }];
  // A name from the list is kept; the other two give way to the first pack.
  expect(["День", "", "Утро"].map((name) => chosenPack(packs, name))).toEqual([
    "День",
    "Ночь",
    "Ночь",
  ]);
  expect(chosenPack([], "День")).toBe("");
});
