/*
 * Checks how channels are grouped and ordered, and what a drop in the tree leads to. One set of
 * groups, built by channelGroups, serves both the grouping test and the planDrop cases, so a
 * change to it shifts the expected results of both.
 */
import { describe, expect, test } from "vitest";
import type { Channel, Id } from "../../core/records";
import { aTextChannel } from "../page/aGuildPage.testing";
import { channelGroups } from "./channelGroups";
import { planDrop, reorderIds } from "./treeDrop";

const games = { id: 3, name: "Игры", position: 2 };
/**
 * Left out of the category list below and known just through channel 5, so its group has to come
 * from the channel itself.
 */
const club = { id: 4, name: "Клуб", position: 1 };
const aChannel = (id: Id, changes: Partial<Channel>) =>
  aTextChannel(id, { position: 0, ...changes });

/**
 * Channels 9 and 8 share a position and are passed in that order; the expected 8, 9 shows that the
 * lower id wins a tie. The hidden channel 1 must not appear.
 */
const groups = channelGroups(
  [games],
  [
    aChannel(9, { position: 1 }),
    aChannel(8, { position: 1 }),
    aChannel(7, { category: games, position: 2 }),
    aChannel(6, { category: games, position: 1 }),
    aChannel(5, { category: club }),
    aChannel(1, { hidden: true }),
  ],
);

test("channels stand by position under their categories, the loose ones last", () => {
  const shown = groups.map(({ category, channels }) => [category?.name, channels.map((c) => c.id)]);
  expect(shown).toEqual([
    ["Клуб", [5]],
    ["Игры", [6, 7]],
    [undefined, [8, 9]],
  ]);
});

describe("a dropped channel", () => {
  test.each([
    ["joins another category", 5, { categoryId: 3 }, { moveTo: 3 }],
    ["joins it over one of its channels too", 5, { categoryId: 3, channelId: 7 }, { moveTo: 3 }],
    ["takes a place in its own group", 6, { categoryId: 3, channelId: 7 }, { order: [7, 6] }],
    ["does so without a category", 9, { categoryId: null, channelId: 8 }, { order: [9, 8] }],
    ["stays over itself", 6, { categoryId: 3, channelId: 6 }, null],
    ["stays over its own category", 6, { categoryId: 3 }, null],
    ["can't leave all categories", 6, { categoryId: null, channelId: 8 }, null],
    ["that is gone changes nothing", 77, { categoryId: 3 }, null],
  ])("%s", (_, channelId, place, expected) => {
    expect(planDrop(groups, { channelId }, place)).toEqual(expected);
  });

  // Moving 1 onto 3: the target's index is 2, and [2, 3, 4] with 1 put in at 2 gives [2, 3, 1, 4].
  // An unknown id leaves the order as it was.
  test.each([
    [1, 3, [2, 3, 1, 4]],
    [4, 2, [1, 4, 2, 3]],
    [4, 1, [4, 1, 2, 3]],
    [1, 4, [2, 3, 4, 1]],
    [9, 1, [1, 2, 3, 4]],
  ])("of the id %i takes the place of %i", (dragged, target, expected) => {
    expect(reorderIds([1, 2, 3, 4], dragged, target)).toEqual(expected);
  });
});
