/*
 * Checks where the tooltip lands for items 50 wide and 40 high, using the default sizes.
 */
import { expect, it } from "vitest";
import { resolveCompactRailTooltipPosition } from "./compactRailTooltipPosition";

// The test window is 1024 by 768.

const item = (left: number, top: number) => ({ left, right: left + 50, top, height: 40 });

// At 960 the right side would end at 1202, past 1014, so left is 960 - 12 - 180 = 768. At 738 the
// top stops at 718 and the arrow at 28.
it.each([
  ["right of its item", item(20, 300), { left: 82, top: 300, side: "right", arrowTop: 20 }],
  ["left of an item at the edge", item(960, 300), { left: 768, top: 300, side: "left" }],
  ["inside, its arrow still at the item", item(20, 738), { top: 718, arrowTop: 28 }],
  ["nowhere without an item", null, { left: 0, top: 0, side: "right", arrowTop: 20 }],
])("places a rail's tooltip %s", (_, targetRect, position) => {
  expect(resolveCompactRailTooltipPosition({ targetRect })).toMatchObject(position);
});
