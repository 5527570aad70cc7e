/*
 * Drives the store of recent emojis and stickers through its public actions and compares its state
 * with what localStorage holds. Stores live in a module-wide map by user, so a test that needs a
 * fresh one must come with a new user id.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { Sticker } from "../../core/records";
import { normalizeState, pickerRecentsOf } from "./pickerRecents";

let userId = 100;
const keyOf = (id: number) => `picker-recents:v1:${id}`;

// Clearing localStorage doesn't empty a store that already exists; the new id makes the next call
// create one.
beforeEach(() => {
  localStorage.clear();
  userId += 1;
});

it("what is picked comes first, without repeats, and is stored for the user", () => {
  const recents = pickerRecentsOf(userId).getState();
  for (const emoji of ["😀", "👍", " 🔥 ", "", "👍"]) recents.pushEmoji(emoji);
  recents.pushSticker(aSticker(5));
  recents.pushSticker(aSticker(6));
  // Sticker 5 moves to the front with its new fields, while 7 is dropped because its blank url
  // trims to nothing.
  recents.pushSticker({ ...aSticker(5), emoji: "🎉" });
  recents.pushSticker({ ...aSticker(7), url: " " });

  // The id as a string leads to the same key, hence to the same store.
  const { recentEmojis, recentStickers } = pickerRecentsOf(String(userId)).getState();
  expect(recentEmojis).toEqual(["👍", "🔥", "😀"]);
  expect(recentStickers.map(({ id, emoji }) => [id, emoji])).toEqual([
    [5, "🎉"],
    [6, "🙂"],
  ]);
  expect(JSON.parse(localStorage.getItem(keyOf(userId)) ?? "")).toEqual({
    emojis: recentEmojis,
    stickers: recentStickers,
  });
});

it("what another tab has added since is kept", () => {
  const recents = pickerRecentsOf(userId).getState();
  recents.pushEmoji("😀");
  localStorage.setItem(
    keyOf(userId),
    JSON.stringify({ emojis: ["🔥", "😀"], stickers: [aSticker(5)] }),
  );
  // A push reads storage before it writes. Built on its own state alone, it would store 👍 and 😀
  // and lose 🔥 and sticker 5.
  recents.pushEmoji("👍");
  const { recentEmojis, recentStickers } = pickerRecentsOf(userId).getState();
  expect(recentEmojis).toEqual(["👍", "🔥", "😀"]);
  expect(recentStickers.map(({ id }) => id)).toEqual([5]);
});

it("the oldest of more than forty emojis falls off", () => {
  const recents = pickerRecentsOf(userId);
  for (let count = 1; count <= 41; count += 1) recents.getState().pushEmoji(`e${count}`);
  expect(recents.getState().recentEmojis).toHaveLength(40);
  expect(recents.getState().recentEmojis.at(-1)).toBe("e2");
});

it("stickers that can't be sent any more are forgotten; otherwise nothing is written", () => {
  const recents = pickerRecentsOf(userId);
  recents.getState().pushSticker(aSticker(5));
  recents.getState().pushSticker(aSticker(6));
  // Spied on only now, so that the two pushes above don't count as writes.
  const written = vi.spyOn(Storage.prototype, "setItem");
  recents.getState().pruneStickers([5, 6, 7]);
  expect(written).not.toHaveBeenCalled();
  recents.getState().pruneStickers([6]);
  expect(recents.getState().recentStickers.map(({ id }) => id)).toEqual([6]);
});

it("whatever is stored is read as far as it is valid", () => {
  // Id "3" becomes the number 3, so the later sticker with "/b" is a repeat and the first one
  // stays.
  expect(
    normalizeState({
      emojis: ["😀", " 😀", 0, null, "👍"],
      stickers: [null, { id: 0, url: "/a" }, { id: "3", url: " /a " }, { id: 3, url: "/b" }, 5],
    }),
  ).toEqual({
    emojis: ["😀", "👍"],
    stickers: [
      { id: 3, name: "sticker-3", emoji: "🙂", url: "/a", packName: "Стикеры", packSlug: "" },
    ],
  });
  // Must be stored before the user's store is created, which reads it at once.
  localStorage.setItem(keyOf(userId), "{broken");
  expect(pickerRecentsOf(userId).getState().recentEmojis).toEqual([]);
});

function aSticker(id: number): Sticker {
  return { id, url: `/stickers/${id}/file` };
}
