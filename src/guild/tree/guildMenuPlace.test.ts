/*
 * Runs placeGuildMenu against stubbed window sizes, since it reads those itself and takes just the
 * button's edges.
 */
import { expect, test, vi } from "vitest";
import { placeGuildMenu } from "./guildMenuPlace";

// In the 390 wide window `left` is held at 390 - 280 - 12 = 98, and the submenu's 250 fits on
// neither side, hence "inside".
test.each([
  ["below its button", [1440, 900], [250, 60], false, { left: 260, top: 68, side: "right" }],
  ["inside on the right", [800, 900], [700, 60], false, { left: 508, top: 68, side: "left" }],
  ["inside at the bottom", [1440, 900], [250, 800], false, { left: 260, top: 568, side: "right" }],
  ["higher with the submenu", [1440, 500], [250, 60], true, { left: 260, top: 58, side: "right" }],
  ["in a low window", [1440, 300], [250, 60], false, { left: 260, top: 12, side: "right" }],
  ["with the submenu inside", [390, 844], [280, 120], true, { left: 98, top: 128, side: "inside" }],
])("the menu stands %s", (_, [width, height], [left, bottom], isSubmenuOpen, expected) => {
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  expect(placeGuildMenu({ left: left!, bottom: bottom! }, isSubmenuOpen)).toEqual(expected);
});
